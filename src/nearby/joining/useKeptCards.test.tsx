import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { activityQrApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { Intent, IntentPreview } from '../../services/records/activities'
import { useKeptCards } from './useKeptCards'

const live = vi.hoisted(() => ({ outgoingFor: () => null, refresh: vi.fn() }))
vi.mock('../../shell/realtime/realtime', () => ({ useRealtime: () => live }))
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const NOW = Date.UTC(2026, 5, 10, 12)
const refetch = () => {}
let kept: ReturnType<typeof useKeptCards>
function Cards({ intents, look }: { intents: Intent[]; look: number }) {
  kept = useKeptCards(intents, { intents, look }, { category: null, userId: 'me', now: NOW }, refetch)
  return null
}

const activity = (id: string, spots_left: number, part: Partial<Intent> = {}) =>
  ({ id, spots_left, expires_at: '2040-01-01', ...part }) as Intent
const previewOf = (part: Partial<IntentPreview>) => ({
  activity: { id: 'tea', spots_left: 0, owner: { id: 'host' }, ...part } as IntentPreview,
})

test('a card on which somebody has asked to join has the newest record, until they look anew', async () => {
  const preview = vi.spyOn(activityQrApi, 'preview')
  const root = createRoot(document.createElement('div'))
  const answer = (look: number, ...intents: Intent[]) =>
    act(async () => root.render(<Cards intents={intents} look={look} />))
  const cards = () => kept.cards.map(({ id, spots_left }) => `${id} ${kept.isGone(id) ? 'gone' : spots_left}`)

  await answer(1, activity('tea', 2), activity('walk', 1))
  let end = () => {}
  await act(async () => {
    end = kept.keep('tea')
  })
  preview.mockResolvedValueOnce(previewOf({}))
  await answer(1, activity('walk', 1))
  expect(cards()).toEqual(['tea 0', 'walk 1'])
  preview.mockRejectedValueOnce(new ApiError(0, 'network_error'))
  await answer(2, activity('walk', 1)) // it may not go while its windows are open
  expect(cards()).toEqual(['tea 0', 'walk 1'])

  await act(async () => end())
  preview.mockRejectedValueOnce(new ApiError(404, 'intent_not_found'))
  await answer(2, activity('walk', 1))
  expect(cards()).toEqual(['tea gone', 'walk 1'])
  await answer(3, activity('walk', 1))
  expect(cards()).toEqual(['walk 1'])
})

test('an activity that is moved to tomorrow lasts until tomorrow, and so does the request', async () => {
  const root = createRoot(document.createElement('div'))
  const answer = (...intents: Intent[]) => act(async () => root.render(<Cards intents={intents} look={1} />))
  const [starts_at, expires_at] = ['2026-06-10T11:00:00.000Z', '2026-06-10T11:40:00.000Z']
  await answer(activity('tea', 2, { starts_at, expires_at }))
  await act(async () => kept.keep('tea')())
  vi.spyOn(activityQrApi, 'preview').mockResolvedValue(previewOf({ starts_at: '2026-06-11T11:00:00.000Z' }))
  await answer()
  expect(kept.cards.map(card => card.expires_at)).toEqual(['2026-06-11T11:40:00.000Z'])
  expect(live.refresh).toHaveBeenCalledTimes(1)
  await answer()
  expect(live.refresh).toHaveBeenCalledTimes(1)
})
