import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { appConfigApi } from './api'
import {
  appConfigState,
  configChangeDelays,
  dismissTestingBanner,
  loadAppConfig,
  parseAppConfig,
  refreshAppConfigSoon,
  testingBannerText,
  useTestingBanner,
} from './appConfig'
import type { AppConfig } from './records/app'
import { runResets } from './resets'

vi.mock('../platform/log')
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const switches = { lab_allowed: false, sms_verification_enabled: true, sms_share_enabled: true }
const quiet = { ...switches, testing_notice: false, testing_mode: null, testing_server: null }
const pinned = {
  ...switches,
  testing_notice: true,
  testing_mode: 'admin_pin',
  testing_server: 'gateway-7',
} as const

test.each([
  ['without tests', switches, quiet],
  ['without a switch', { ...switches, lab_allowed: undefined }, null],
  ['no record', null, null],
  ['of a pinned account', pinned, pinned],
  ['a notice that is not exactly true', { ...pinned, testing_notice: 1 }, quiet],
  ['an odd server', { ...pinned, testing_server: 'gateway-123' }, { ...pinned, testing_server: null }],
  [
    'a server without a pin',
    { ...pinned, testing_mode: 'environment' },
    { ...pinned, testing_mode: 'environment', testing_server: null },
  ],
])('parseAppConfig: a reply %s', (_, reply, expected) => {
  expect(parseAppConfig(reply)).toEqual(expected)
})

test('the banner names the server of a pinned account', () => {
  const keys = [null, pinned, { ...pinned, testing_server: null }].map(
    config => testingBannerText(config).body,
  )
  expect(keys).toEqual(['testingBanner.body', 'testingBanner.pinBodyServer', 'testingBanner.pinBodyNext'])
})

test.each([
  ['release', 0.5, [1500, 17_500]],
  ['release', 7, [3000, 19_000]],
  ['pin', 0.5, [0, 16_000]],
] as const)('after a %s with chance %d the configuration is read after %j ms', (kind, random, expected) => {
  expect(configChangeDelays(kind, random)).toEqual(expected)
})

// Store

const read = vi.spyOn(appConfigApi, 'me')

beforeEach(() => {
  vi.useFakeTimers()
  read.mockReset().mockResolvedValue(pinned)
  runResets()
})
afterEach(() => vi.useRealTimers())

test('screens share a load, and the next one waits a minute', async () => {
  await Promise.all([loadAppConfig(), loadAppConfig(Date.now(), true)])
  await vi.advanceTimersByTimeAsync(59_999)
  await loadAppConfig()
  expect(read).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  read.mockRejectedValue(new Error('down'))
  await loadAppConfig()
  expect(read).toHaveBeenCalledTimes(2)
  expect(appConfigState().config).toEqual(pinned)
})

test('a closed banner comes back when there is something new to say', async () => {
  const dismissedAfter = async (reply: AppConfig) => {
    read.mockResolvedValue(reply)
    await loadAppConfig(Date.now(), true)
    return appConfigState().testingDismissed
  }
  await loadAppConfig()
  dismissTestingBanner()
  expect(await dismissedAfter({ ...pinned, lab_allowed: true })).toBe(true)
  expect(await dismissedAfter({ ...pinned, testing_server: 'gateway-8' })).toBe(false)
})

test('nothing of an account outlives its sign-out: no late reply, no planned load', async () => {
  let arrive = (_: AppConfig) => {}
  read.mockReturnValueOnce(
    new Promise(resolve => {
      arrive = resolve
    }),
  )
  const late = loadAppConfig()
  refreshAppConfigSoon('pin')
  runResets()
  arrive(pinned)
  await late
  await vi.advanceTimersByTimeAsync(60_000)
  expect(appConfigState().config).toBeNull()
  expect(read).toHaveBeenCalledTimes(1)

  await loadAppConfig() // of the next one
  expect(appConfigState().config).toEqual(pinned)
})

const Tabs = () => (useTestingBanner(true) ? 'Test' : 'Mevrando')

test('whoever shows that this is a test asks again while the app is looked at, and on every return', async () => {
  const root = createRoot(document.body)
  const after = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
  await act(async () => root.render(<Tabs />))
  expect(document.body.textContent).toBe('Test')

  read.mockResolvedValue(switches)
  await after(60_000)
  expect(document.body.textContent).toBe('Mevrando')

  __platform.set('appState', { state: 'background' })
  await after(600_000)
  expect(read).toHaveBeenCalledTimes(2)
  __platform.set('appState', { state: 'active' })
  expect(read).toHaveBeenCalledTimes(3)

  await act(async () => root.unmount())
  await after(600_000)
  expect(read).toHaveBeenCalledTimes(3)
})
