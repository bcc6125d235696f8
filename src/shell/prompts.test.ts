import { router } from 'expo-router'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { loadStoredAppLock, releaseAppLock, saveAppLockPrefs } from '../account/appLock'
import { initI18n } from '../i18n/i18n'
import { stopWish } from '../nearby/wishes/myWishes'
import { ask } from '../platform/alert'
import { activitiesApi, api } from '../services/api'
import { ApiError } from '../services/client'
import type { HostOffer } from '../services/records/joining'
import { runResets } from '../services/resets'
import { setAuthSession } from '../services/tokens'
import { subscribePopups } from '../ui/popups'
import { checkHostOffers, promptHostOffer } from './hostOffers'
import { type AppBanner, subscribeInAppBanners } from './notifications/banners'
import { promptWishMatched } from './wishMatched'

vi.mock('expo-router', () => ({ router: { navigate: vi.fn(), dismissTo: vi.fn() } }))
vi.mock('../platform/alert')
vi.mock('../nearby/wishes/myWishes')

beforeAll(initI18n)
beforeEach(() => {
  vi.mocked(ask).mockReset()
  vi.mocked(stopWish).mockReset()
})

const offer = (intent_id: string, minutesLeft = 10): HostOffer => ({
  intent_id,
  deadline: new Date(Date.now() + minutesLeft * 60_000).toISOString(),
  custom_title: null,
  activity_type: 'coffee',
  from_name: 'Noa',
})
const answers = (...given: (string | null)[]) => {
  for (const answer of given) vi.mocked(ask).mockResolvedValueOnce(answer as never)
}

test('a yes that did not reach the server is said so, and asked for again at the next check', async () => {
  const waiting = offer('a')
  const popups: unknown[] = []
  const stop = subscribePopups(popup => popups.push(popup?.message))
  vi.spyOn(api, 'myHostOffers').mockResolvedValue({ offers: [waiting] })
  vi.spyOn(activitiesApi, 'mine').mockRejectedValueOnce(new ApiError(0, 'network_error'))
  const respond = vi.spyOn(api, 'respondHostOffer').mockRejectedValueOnce(new ApiError(0, 'network_error'))
  answers('confirm')
  await checkHostOffers(waiting)
  expect(ask).toHaveBeenCalledTimes(1)
  expect(popups).toEqual(["Can't reach the server. Check your connection."])
  stop()

  respond.mockResolvedValue({ outcome: 'transferred' })
  answers('confirm')
  await checkHostOffers()
  await checkHostOffers()
  expect(ask).toHaveBeenCalledTimes(2)
  expect(respond.mock.calls).toEqual([
    ['a', true],
    ['a', true],
  ])
})

test.each([
  [
    'somebody else is being asked',
    'intent_not_found',
    'joined',
    "We've asked somebody else by now. You're still in the activity.",
  ],
  ['it is over', 'intent_not_found', 'history', 'This activity no longer exists (expired or cancelled).'],
  ['the server has heard it', 'network_error', 'created', "You're the organizer now"],
])('a yes that fails: %s', async (name, code, list, told) => {
  const mine = { created: [], joined: [], history: [], limits: { per_day: {} }, [list]: [{ id: name }] }
  vi.spyOn(activitiesApi, 'mine').mockResolvedValueOnce(mine)
  vi.spyOn(api, 'respondHostOffer').mockRejectedValueOnce(new ApiError(404, code))
  const read: (string | undefined)[] = []
  const stops = [
    subscribePopups(popup => read.push(popup?.message)),
    subscribeInAppBanners(banner => read.push(banner.title)),
  ]
  answers('confirm')
  await promptHostOffer(offer(name))
  expect(read).toEqual([told])
  for (const stop of stops) stop()
})

test('once its time is over, an offer is asked about no more, and tapped away without an answer', async () => {
  const respond = vi.spyOn(api, 'respondHostOffer').mockReset()
  const turns: unknown[] = []
  vi.mocked(ask).mockImplementationOnce(async (_title, _message, _buttons, _dismissable, mayShow) => {
    turns.push(await mayShow?.())
    vi.setSystemTime(Date.now() + 11 * 60_000)
    turns.push(await mayShow?.())
    return null
  })
  await promptHostOffer(offer('open for long'))
  vi.useRealTimers()
  expect(turns).toEqual([true, false])
  expect(respond).not.toHaveBeenCalled()
})

test('waiting offers are asked about one by one, then the one that was announced', async () => {
  vi.spyOn(api, 'myHostOffers').mockResolvedValue({ offers: [offer('b'), offer('too late', -1)] })
  const respond = vi.spyOn(api, 'respondHostOffer').mockReset().mockResolvedValue({ outcome: 'declined' })
  answers(null, 'cancel')
  await checkHostOffers(offer('c'))
  expect(respond.mock.calls).toEqual([
    ['b', false],
    ['c', false],
  ])
})

test('whoever signs out under the question is asked again, and the next user hears nothing of it', async () => {
  const signIn = (userId: string) => setAuthSession({ userId, token: 't', refreshToken: null, expiresAt: 0 })
  const banners: AppBanner[] = []
  const stop = subscribeInAppBanners(banner => banners.push(banner))
  const respond = vi.spyOn(api, 'respondHostOffer').mockReset()
  const waiting = offer('d')
  vi.mocked(ask).mockImplementationOnce(async () => {
    signIn('next')
    return 'confirm' as never
  })
  await promptHostOffer(waiting)
  expect(respond).not.toHaveBeenCalled()

  answers('confirm')
  respond.mockImplementationOnce(async () => {
    signIn('another')
    return { outcome: 'transferred' }
  })
  await promptHostOffer(waiting)
  expect(respond).toHaveBeenCalledOnce()
  expect(banners).toEqual([])
  stop()
})

const ID = '0b5e8a52-6a3c-4a3e-9a58-2f6f1a0c7d11'

test.each([
  ['opened for this wish', { direct: true, distance_m: 5 }, 'Noa opened Coffee for you.'],
  ['somewhere', { distance_m: null }, 'Noa opened Coffee for you.'],
  ['near', { distance_m: 999 }, 'Noa opened Coffee, 999 m away.'],
  ['further away', { distance_m: 1250 }, 'Noa opened Coffee, 1.3 km away.'],
])('a wish came true, %s', async (name, about, body) => {
  const match = {
    intent_id: name,
    activity_type: 'coffee' as const,
    host_name: 'Noa',
    direct: false,
    ...about,
  }
  answers('stop')
  await promptWishMatched(match)
  await promptWishMatched(match)
  expect(ask).toHaveBeenCalledOnce()
  expect(vi.mocked(ask).mock.calls[0]!.slice(0, 2)).toEqual(['Coffee is open!', body])
  expect(stopWish).toHaveBeenCalledExactlyOnceWith('coffee')
})

test('a wish of the next user is not stopped by an answer of the last one', async () => {
  vi.mocked(ask).mockImplementationOnce(async () => {
    setAuthSession(null)
    return 'stop' as never
  })
  const match = { activity_type: 'coffee' as const, host_name: null, direct: true, distance_m: null }
  await promptWishMatched({ ...match, intent_id: 'late' })
  expect(stopWish).not.toHaveBeenCalled()

  runResets()
  await promptWishMatched({ ...match, intent_id: 'late' })
  expect(ask).toHaveBeenCalledTimes(2) // it fits a wish of theirs as well
})

test('nobody but the owner answers while the app is locked', async () => {
  const match = { activity_type: 'coffee' as const, host_name: null, direct: true, distance_m: null }
  await saveAppLockPrefs({ enabled: true })
  await loadStoredAppLock() // an app that starts is locked
  const asked = promptWishMatched({ ...match, intent_id: 'locked' })
  await new Promise(later => setTimeout(later))
  expect(ask).not.toHaveBeenCalled()

  vi.mocked(ask).mockImplementationOnce(async () => {
    await loadStoredAppLock()
    setTimeout(releaseAppLock)
    return 'stop' as never // by somebody else
  })
  answers('keep')
  releaseAppLock()
  await asked
  expect(ask).toHaveBeenCalledTimes(2)
  expect(stopWish).not.toHaveBeenCalled()
})

test('a wish that came true leads to the activity, and nowhere else', async () => {
  const match = { activity_type: 'coffee' as const, host_name: null, direct: true, distance_m: null }
  answers('join', 'join')
  await promptWishMatched({ ...match, intent_id: '../settings/lab' })
  await promptWishMatched({ ...match, intent_id: ID })
  expect(vi.mocked(router.navigate).mock.calls).toEqual([
    [{ pathname: '/activity/[id]', params: { id: ID } }],
  ])
})
