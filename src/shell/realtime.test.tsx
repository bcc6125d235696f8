import { createRoot, type Root } from 'react-dom/client'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type TestServer, testServer } from '../../devserver/testServer'
import { initI18n } from '../i18n/i18n'
import { setServerOverride } from '../services/baseUrl'
import { withoutNulls } from '../services/parseJson'
import type { SignInReply } from '../services/records/account'
import { setAuthSession } from '../services/tokens'
import { useComebacks } from '../ui/comeback'
import { checkHostOffers } from './hostOffers'
import { type AppBanner, subscribeInAppBanners } from './notifications/banners'
import { type ActiveIntentContext, ActiveIntentProvider, useActiveIntent } from './realtime/activeIntent'
import { type Realtime, RealtimeProvider, useRealtime } from './realtime/realtime'
import { listenToEvents } from './realtimeEvents'

// The provider against the development server, over real connections.

vi.setConfig({ testTimeout: 60_000 })
vi.mock('../platform/log')
vi.mock('expo-router', () => ({ router: {} }))

let server: TestServer
let root: Root
let live: Realtime
let comebacks: number
let own: ActiveIntentContext
let ids: Record<string, string>

/** The machine may be busy with other tests. */
const soon = (check: () => void) => vi.waitFor(check, { timeout: 10_000, interval: 2 })

function Watcher() {
  live = useRealtime()
  comebacks = useComebacks()
  own = useActiveIntent()
  return null
}

function open({ user_id: userId, token, refresh_token: refreshToken, expires_in }: SignInReply): void {
  setAuthSession({ userId, token, refreshToken, expiresAt: Date.now() + expires_in * 1000 })
  root.render(
    <RealtimeProvider
      key={userId}
      token={token}
      userId={userId}
      listen={listenToEvents}
      onCatchUp={checkHostOffers}
    >
      <ActiveIntentProvider userId={userId}>
        <Watcher />
      </ActiveIntentProvider>
    </RealtimeProvider>,
  )
}

async function signIn(user: string): Promise<SignInReply> {
  const reply = await server.signIn(user)
  open(reply)
  await soon(() => expect(live.connected).toBe(true))
  return reply
}

beforeAll(async () => {
  await initI18n()
  server = await testServer()
  setServerOverride(server.url, null)
})
afterAll(() => server.close())

beforeEach(async () => {
  ids = (await server.door('POST /reset', {})).ids
  root = createRoot(document.createElement('div'))
})
afterEach(() => root.unmount())

const asGuest = (user: SignInReply, what: 'join' | 'leave') =>
  server.call(`POST /intents/${ids.hike}/${what}`, {}, user.token)

test('two people ask to join within a moment: two rows, one banner', async () => {
  const banners: AppBanner[] = []
  const stop = subscribeInAppBanners(banner => banners.push(banner))
  await signIn('host')
  await soon(() => expect(live.incoming).toHaveLength(1))
  await asGuest(await server.signIn('guest'), 'join')
  await asGuest(await server.signIn('stranger'), 'join')
  const rows = () => live.incoming.map(({ requester, status }) => `${requester.display_name} ${status}`)
  await soon(() => expect(rows()).toEqual(['Maya pending', 'Daniel pending', 'Daniel accepted']))
  expect(banners).toMatchObject([{ body: 'Daniel wants to join', href: '/activities' }])
  stop()

  await live.respond(live.incoming[0]!, 'accept')
  await soon(() =>
    expect(live.rooms.map(room => room.intentId).sort()).toEqual([ids.coffee, ids.hike].sort()),
  )
})

test('the user’s own activity goes when the server cancels it', async () => {
  const { token } = await signIn('host')
  const { body: hike } = await server.call(`GET /intents/${ids.hike}`, undefined, token)
  await own.setFromCreated({ ...hike, id: ids.hike })
  await soon(() => expect(own.activeIntent?.id).toBe(ids.hike))
  await server.call(`DELETE /intents/${ids.hike}`, undefined, token)
  const payload = { intent_id: ids.hike }
  await server.door('POST /events', { to: 'host', event: 'intent:auto_cancelled', payload })
  await soon(() => expect(own.activeIntent).toBeNull())
  expect(live.autoCancelled).toEqual(payload)
})

/** Cuts the line. The user then looks at the app, which doesn't wait for its next attempt. */
async function reconnect(meanwhile: () => Promise<unknown>) {
  await server.door('PATCH /settings', { down: '503' })
  await soon(() => expect(live.connected).toBe(false))
  await server.door('PATCH /settings', { down: false })
  await meanwhile()
  globalThis.__platform.set('appState', { state: 'background' })
  globalThis.__platform.set('appState', { state: 'active' })
  await soon(() => expect(live.connected).toBe(true))
}

test('an app that was opened without a connection has its screens ask again once it is there', async () => {
  const user = await server.signIn('host')
  await server.door('PATCH /settings', { down: '503' })
  const lastLive = live
  const before = comebacks
  open(user)
  await soon(() => expect(live).not.toBe(lastLive))
  await live.refresh() // as the first tab does
  await server.door('PATCH /settings', { down: false })
  await soon(() => expect(comebacks).toBe(before + 1))
  await soon(() => expect(live.incoming).not.toEqual([]))
})

const timers = () => process.getActiveResourcesInfo().filter(kind => kind === 'Timeout').length

test('a hundred reconnections: no event counts twice, the lists agree with the server, nothing is left behind', async () => {
  const before = timers()
  const host = await signIn('host')
  const guest = await server.signIn('guest')
  const { socket } = live
  const seen = comebacks
  for (let round = 1; round <= 100; round += 1) {
    await reconnect(() => asGuest(guest, round % 2 ? 'join' : 'leave'))
    await server.door('POST /events', {
      to: 'host',
      event: 'friend:request',
      payload: { from: { id: ids.stranger, display_name: 'Maya' } },
    })
    await soon(() => expect(live.friendsVersion).toBe(round))
  }
  const { body: lists } = await server.call('GET /join-requests', undefined, host.token)
  expect(lists.incoming).toHaveLength(51)
  await soon(() => expect(live.incoming).toEqual(withoutNulls(lists.incoming)))
  expect(live.friendsVersion).toBe(100)
  expect(comebacks).toBeGreaterThan(seen) // nobody has told of changes while the line was down
  expect(live.socket).toBe(socket)

  root.unmount()
  await soon(() => expect(socket!.listeners('friend:request')).toEqual([]))
  expect(timers()).toBeLessThan(before + 10) // one for each round would be a hundred
})
