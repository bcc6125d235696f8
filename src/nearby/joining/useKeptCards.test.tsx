import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { activityQrApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { Intent, IntentPreview } from '../../services/records/activities'
import { useKeptCards } from './useKeptCards'

vi.mock('../../shell/realtime/realtime', () => {
  const live = { outgoingFor: () => null }
  return { useRealtime: () => live }
})
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const refetch = () => {}
let kept: ReturnType<typeof useKeptCards>
function Cards({ intents, look }: { intents: Intent[]; look: number }) {
  kept = useKeptCards(intents, { intents, look }, { category: null, now: 0 }, refetch)
  return null
}

const activity = (id: string, spots_left: number) => ({ id, spots_left, expires_at: '2040-01-01' }) as Intent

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
  preview.mockResolvedValueOnce({ activity: { id: 'tea', spots_left: 0 } as IntentPreview })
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
