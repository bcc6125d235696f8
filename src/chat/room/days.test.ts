import { afterEach, expect, test, vi } from 'vitest'
import { lookAtDay } from '../../i18n/today'
import type { ChatRow } from '../session/rows'
import { withDays } from './days'

const flyTo = (zone: string) => {
  vi.stubEnv('TZ', zone)
  lookAtDay()
}
afterEach(() => void vi.unstubAllEnvs())

test('in another time zone the days of a chat begin elsewhere', () => {
  const rows = ['2026-05-01T20:00:00.000Z', '2026-05-01T23:00:00.000Z', '2026-05-02T06:00:00.000Z'].map(
    created_at => ({ created_at }) as ChatRow,
  )
  flyTo('Europe/London')
  const before = withDays(rows, [])
  expect(before.map(({ startsDay }) => startsDay)).toEqual([true, true, false])
  flyTo('America/New_York')
  expect(withDays(rows, before).map(({ startsDay }) => startsDay)).toEqual([true, false, true])
})
