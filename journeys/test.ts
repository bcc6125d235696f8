import { type BrowserContext, test as base, chromium, type Page } from '@playwright/test'
import type { Fault } from '../devserver/core/faults.ts'
import type { LoggedCall } from '../devserver/core/http.ts'
import { type RunningServer, startServer } from '../devserver/server.ts'
import { type Client, clientOf } from '../devserver/testServer.ts'

export interface Server extends Client {
  url: string
  /** Of the sample's people and activities, by their keys. */
  ids: Record<string, string>
  fault(fault: Fault): Promise<void>
  calls(query?: string): Promise<LoggedCall[]>
  /** The code in the link to one of `host`'s activities. */
  shareCode(activity: string): Promise<string>
}

async function freshServer({ url }: RunningServer): Promise<Server> {
  const client = clientOf(url)
  const { ids } = await client.door('POST /reset')
  return {
    ...client,
    url,
    ids,
    fault: fault => client.door('POST /faults', fault),
    calls: async (query = '') => (await client.door(`GET /calls${query}`)).calls,
    async shareCode(activity) {
      const { token } = await client.signIn('host')
      return (await client.call(`GET /intents/${ids[activity]}/qr`, undefined, token)).body.code
    },
  }
}

interface Fixtures {
  /** What the app still explains and asks for, as on a new phone; all else is behind the user. */
  askPermissions: readonly ('notifications' | 'location')[]
  server: Server
  /** Opens the app with somebody signed in, as after an earlier visit. */
  openAs(user: string, path?: string): Promise<Page>
  /** The same on another phone, beside the first. */
  openBeside(user: string, path?: string): Promise<Page>
}

const settlePermissions = (page: Page, open: Fixtures['askPermissions'] = []) => {
  const answered = (['notifications', 'location'] as const).filter(kind => !open.includes(kind))
  return page.addInitScript(
    until => {
      const known = JSON.parse(localStorage.getItem('mevra.permissionPrimer') ?? '{}')
      localStorage.setItem('mevra.permissionPrimer', JSON.stringify({ ...known, ...until }))
    },
    Object.fromEntries(answered.map(kind => [kind, Number.MAX_SAFE_INTEGER])),
  )
}

async function enter(page: Page, server: Server, user: string, path: string): Promise<Page> {
  const reply = await server.signIn(user)
  const session = {
    userId: reply.user_id,
    email: reply.email ?? '',
    token: reply.token,
    expiresAt: Date.now() + reply.expires_in * 1000,
    refreshToken: reply.refresh_token,
  }
  await page.addInitScript(text => {
    // once: what the app makes of it later, a sign-out above all, must last over a reload
    if (sessionStorage.getItem('journey-signed-in')) return
    sessionStorage.setItem('journey-signed-in', '1')
    localStorage.setItem('insecure-dev-only:mevra.auth.session', text)
  }, JSON.stringify(session))
  await page.goto(path)
  return page
}

/** Where it is eleven in the morning: whatever starts in an hour or two starts today. */
const west = new Date().getUTCHours() - 11
export const MORNING = `Etc/GMT${west < 0 ? '' : '+'}${west}`

export const test = base.extend<Fixtures, { running: RunningServer }>({
  running: [
    // biome-ignore lint/correctness/noEmptyPattern: the test tool reads the names from the pattern
    async ({}, use) => {
      const running = await startServer({ port: 0, webRoot: process.env.JOURNEY_BUILD })
      await use(running)
      await running.close()
    },
    { scope: 'worker' },
  ],
  browser: [
    // biome-ignore lint/correctness/noEmptyPattern: the test tool reads the names from the pattern
    async ({}, use) => {
      const browser = await chromium.launch({
        executablePath: process.env.JOURNEY_BROWSER,
        args: [
          '--disable-background-networking',
          '--enable-unsafe-swiftshader',
          '--use-fake-device-for-media-stream',
          '--use-fake-ui-for-media-stream',
        ],
      })
      await use(browser)
      await browser.close()
    },
    { scope: 'worker' },
  ],
  baseURL: async ({ running }, use) => use(running.url),
  locale: 'en-US',
  timezoneId: MORNING,
  // also for journeys that don't name it: what an earlier one left behind is not theirs
  server: [
    async ({ running }, use, info) => {
      const server = await freshServer(running)
      await use(server)
      if (info.status !== info.expectedStatus) {
        const calls = JSON.stringify(await server.calls(), null, 1)
        await info.attach('calls.json', { body: calls, contentType: 'application/json' })
      }
    },
    { auto: true },
  ],

  askPermissions: [[], { option: true }],
  page: async ({ page, askPermissions }, use, info) => {
    await settlePermissions(page, askPermissions)
    const lines: string[] = []
    page.on('console', message => lines.push(`${message.type()} ${message.text()}`))
    page.on('pageerror', error => lines.push(`error ${error.stack}`))
    await use(page)
    if (info.status !== info.expectedStatus) {
      await info.attach('app.log', { body: lines.join('\n'), contentType: 'text/plain' })
    }
  },
  openAs: async ({ page, server }, use) => {
    await use((user, path = '/') => enter(page, server, user, path))
  },
  openBeside: async ({ browser, server, baseURL, locale, timezoneId }, use) => {
    const phones: BrowserContext[] = []
    await use(async (user, path = '/') => {
      const phone = await browser.newContext({ baseURL, locale, timezoneId })
      phones.push(phone)
      const page = await phone.newPage()
      await settlePermissions(page)
      return enter(page, server, user, path)
    })
    await Promise.all(phones.map(phone => phone.close()))
  },
})

/** To another app and back: whatever is shown is asked for anew. */
export async function leaveAndReturn(page: Page, meanwhile?: () => Promise<unknown>): Promise<void> {
  await page.evaluate(() => __platform.set('appState', { state: 'background' }))
  await meanwhile?.()
  await page.evaluate(() => __platform.set('appState', { state: 'active' }))
}

/** Sleeps for an hour: a phone then stops its timers. The page's clock has to be installed. */
export async function sleepAndWake(page: Page, meanwhile?: () => Promise<unknown>): Promise<void> {
  const woken = (await page.evaluate(() => Date.now())) + 3_600_000
  await leaveAndReturn(page, async () => {
    await meanwhile?.()
    await page.clock.setSystemTime(woken)
  })
}

/** To whoever has asked to join: as the host, from their own phone. */
export async function answer(server: Server, host: string, activity: string, action: 'accept' | 'decline') {
  const { token } = await server.signIn(host)
  const { incoming } = (await server.call('GET /join-requests', undefined, token)).body
  const request = incoming.find(
    (one: { intent_id: string; status: string }) => one.intent_id === activity && one.status === 'pending',
  )
  await server.call(`POST /intents/${activity}/respond`, { request_id: request.id, action }, token)
}

/** The server answers the next call to such an address, but the app hears of it only when the result is run. */
export async function holdBack(page: Page, url: RegExp): Promise<() => void> {
  let release = () => {}
  const released = new Promise<void>(resolve => {
    release = resolve
  })
  await page.route(
    url,
    async route => {
      const response = await route.fetch()
      await released
      await route.fulfill({ response })
    },
    { times: 1 },
  )
  return release
}

/** For the press that confirms: sooner it would be the second half of a double tap. */
export const onceRead = { delay: 400 }

/** For the press that opens a menu, on a busy machine too: a shorter one opens the thing itself. */
export const held = { delay: 800 }

export { expect } from '@playwright/test'
