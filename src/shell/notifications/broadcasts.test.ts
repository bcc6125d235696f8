import { expect, test } from 'vitest'
import type { Broadcast } from '../../services/records/app'
import { type BroadcastAction, buttonStep, unseen, withArrivals } from './broadcasts'

test.each<[string, BroadcastAction, object]>([
  [
    'a screen',
    { kind: 'open_screen', screen: '/settings/about' },
    { kind: 'screen', screen: '/settings/about' },
  ],
  ['a screen that is not for this', { kind: 'open_screen', screen: '/settings/privacy' }, { kind: 'close' }],
  ['a page', { kind: 'open_url', url: 'https://example.org' }, { kind: 'url', url: 'https://example.org/' }],
  ['an open connection', { kind: 'open_url', url: 'http://example.org' }, { kind: 'close' }],
  [
    'a name in the address',
    { kind: 'open_url', url: 'https://bank.example@evil.example' },
    { kind: 'close' },
  ],
  ['a script', { kind: 'open_url', url: 'javascript:alert(1)' }, { kind: 'close' }],
  ['no address', { kind: 'open_url', url: 'example' }, { kind: 'close' }],
  ['close', { kind: 'dismiss' }, { kind: 'close' }],
])('buttonStep: %s', (_, action, step) => {
  expect(buttonStep(action)).toEqual(step)
})

const broadcast = (id: string, change: Partial<Broadcast> = {}): Broadcast => ({
  id,
  severity: 'general',
  title: id,
  body: '',
  starts_at: '2025-06-01T10:00:00Z',
  ends_at: '2025-06-02T10:00:00Z',
  buttons: [],
  ...change,
})

test('what is seen or over is left out', () => {
  const over = broadcast('over', { ends_at: '2025-06-01T12:00:00Z' })
  const left = unseen([broadcast('seen'), over, broadcast('new')], ['seen'], Date.parse(over.ends_at))
  expect(left.map(({ id }) => id)).toEqual(['new'])
})

test('critical ones come first, but nobody jumps the queue', () => {
  const early = broadcast('early', { starts_at: '2025-06-01T09:00:00Z' })
  const critical = broadcast('critical', { severity: 'critical' })
  const first = withArrivals([], [broadcast('late'), early, critical])
  expect(first.map(({ id }) => id)).toEqual(['critical', 'early', 'late'])
  const urgent = broadcast('urgent', { severity: 'critical' })
  expect(withArrivals(first, [urgent, critical]).map(({ id }) => id)).toEqual([
    'critical',
    'early',
    'late',
    'urgent',
  ])
})
