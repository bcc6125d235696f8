import { expect, test } from 'vitest'
import type { NetworkState } from '../../platform/network'
import { regained } from './networkWatch'

const wifi: NetworkState = { connected: true, internetReachable: true, type: 'WIFI' }
const mobile = { ...wifi, type: 'CELLULAR' }
const none = { connected: false, internetReachable: false, type: 'NONE' }

test.each([
  ['back', none, wifi, true],
  ['the first that is heard', null, wifi, true],
  ['mobile data takes over', wifi, mobile, true],
  ['nothing new', wifi, wifi, false],
  ['lost', wifi, none, false],
  ['another network without internet', wifi, { ...mobile, internetReachable: false }, false],
  ['internet unknown', none, { ...wifi, internetReachable: null }, true],
  ['a kind of network that the phone can’t name', wifi, { ...wifi, type: 'UNKNOWN' }, false],
])('regained: %s', (_, previous, next, expected) => {
  expect(regained(previous, next)).toBe(expected)
})
