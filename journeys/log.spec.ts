import type { Page } from '@playwright/test'
import { acceptTerms, codeOf, signInByCode } from './signingIn.ts'
import { test as base, expect } from './test.ts'

// The app under test logs all it can. Whatever it and its server tell each other is searched for in that log.

const HARMLESS = [
  /^[a-z]+([_:-][a-z\d]+)*$/, // the words of the protocol
  /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/,
  /^\d{4}-\d\d-\d\dT[\d:.]+Z$/,
  /^\d+\.\d+\.\d+$/, // a version
  /^\d{1,3}$/, // how many to answer
  /^(google Pixel 8|Israel)$/, // the phone, and the country of a device
]

/** Every text and every broken number in a message, as coordinates are. */
function valuesOf(message: unknown): string[] {
  if (typeof message === 'number') return Number.isInteger(message) ? [] : [String(message)]
  if (typeof message === 'string') return HARMLESS.some(form => form.test(message)) ? [] : [message]
  return message && typeof message === 'object' ? Object.values(message).flatMap(valuesOf) : []
}

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? '')
  } catch {
    return null
  }
}

/** All that went between the page and its server, tokens and the values in addresses too. */
function listen(page: Page): Promise<unknown>[] {
  const heard: Promise<unknown>[] = []
  const hear = (message: unknown) => heard.push(Promise.resolve(message))
  page.on('request', request => {
    const url = new URL(request.url())
    if (!url.pathname.startsWith('/api/')) return
    const { authorization, 'x-install-id': installId } = request.headers()
    hear([authorization?.replace('Bearer ', ''), installId, ...url.searchParams.values()])
    hear(parse(request.postData()))
  })
  page.on('response', response => {
    if (response.url().includes('/api/')) heard.push(response.json().catch(() => null))
  })
  page.on('websocket', socket => {
    const hearFrame = ({ payload }: { payload: string | Buffer }) =>
      hear(parse(String(payload).replace(/^4\d+(?=\[)/, ''))) // events alone, not the greetings
    socket.on('framesent', hearFrame)
    socket.on('framereceived', hearFrame)
  })
  return heard
}

const test = base.extend<{ searchedLog: undefined }>({
  searchedLog: [
    async ({ page }, use) => {
      const log: string[] = []
      await page.exposeFunction('keepLine', (line: string) => log.push(line))
      await page.addInitScript(() => {
        const { keepLine } = globalThis as unknown as { keepLine(line: string): void }
        const asText = (part: unknown) =>
          part instanceof Error ? String(part.stack) : typeof part === 'string' ? part : JSON.stringify(part)
        for (const level of ['debug', 'log', 'info', 'warn', 'error'] as const) {
          console[level] = (...parts: unknown[]) => keepLine(parts.map(asText).join(' '))
        }
      })
      const heard = listen(page)
      await use(undefined)
      const values = new Set(valuesOf(await Promise.all(heard)))
      const text = log.map(line => line.replace(/^\[[^\]]*\]/, '')).join('\n') // seconds look like a coordinate
      // of a long text the log would hold the beginning
      const isLogged = (value: string) => value.length > 2 && text.includes(value.slice(0, 40))
      expect([...values].filter(isLogged)).toEqual([])
      expect(text).toContain('TRACE [api] → GET /api/v1/')
    },
    { auto: true },
  ],
})

test('signing up through an invitation, with a name, a phone number and interests', async ({
  page,
  server,
}) => {
  await page.goto(`/a/${await server.shareCode('hike')}`)
  await page.getByRole('button', { name: 'Get started' }).click()
  await acceptTerms(page)
  await signInByCode(page, server, 'tamar.levi@dev.test')

  await page.getByLabel('Display name').fill('Tamar')
  await page.getByLabel('Last name (optional)').fill('Levi')
  await page.getByLabel('Phone number (optional)').fill('052-1234567')
  for (const wheel of ['Day', 'Month', 'Year']) await page.getByRole('slider', { name: wheel }).click()
  await page.getByRole('radio', { name: 'Female' }).click()
  await page.getByRole('button', { name: 'Finish' }).click()
  await expect(page).toHaveURL(/\/activity\//)

  await page.goto('/settings/activities')
  await page.getByLabel('Add an activity').fill('Chess with Rivka')
  await page.getByLabel('Add an activity').press('Enter')
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
})

test('an authenticator, recovery codes and the devices', async ({ openAs, server }) => {
  const page = await openAs('guest', '/settings/two-step')
  await page.getByRole('button', { name: 'Set up an authenticator app' }).click()
  await expect(page.getByText(/^New code available in/)).toBeVisible()
  await page.getByLabel('Verification code').fill(await codeOf(server, 'guest', 'step_up'))
  await page.getByRole('button', { name: 'Verify' }).click()
  const code = page.getByLabel('Enter the 6-digit code the app shows')
  await code.waitFor()
  await code.fill(await codeOf(server, 'guest', 'mfa'))
  await page.getByRole('button', { name: 'Turn on' }).click()
  await page.getByRole('button', { name: 'Done' }).click()
  await page.goto('/settings/sessions')
  await expect(page.getByText('This device', { exact: true })).toBeVisible()
})

test('what other people do and write, and where they are', async ({ openAs, server }) => {
  const { ids } = server
  const page = await openAs('guest')
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  const room_id = ids.coffee
  const events = {
    'location:updated': { room_id, user_id: ids.host, lat: 32.0853, lng: 34.7818 },
    'chat:notify': {
      room_id,
      message_id: ids.hike,
      sender_name: 'Noa',
      body: 'I am at the Port',
      silent: false,
    },
  }
  await expect(async () => {
    for (const [event, payload] of Object.entries(events)) {
      await server.door('POST /events', { to: 'guest', event, payload }) // lost until the app is connected
    }
    await expect(page.getByText('I am at the Port')).toBeVisible({ timeout: 500 })
  }).toPass()
})

test('an appeal', async ({ page, server }) => {
  await server.door('PATCH /users/guest', { suspended: {} })
  await page.goto('/sign-in')
  await acceptTerms(page)
  await signInByCode(page, server, 'guest@dev.test')
  await page.getByRole('dialog').getByRole('textbox').fill('It was my brother, not me.')
  await page.getByRole('button', { name: 'Send appeal' }).click()
  await expect(page.getByText("Appeal sent. We'll review it soon.")).toBeVisible()
})

test('a request for a second look', async ({ openAs, server }) => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'refused', host: 'guest' }],
  })
  await server.door('PATCH /activities/refused', { moderation: 'rejected', reason_label: 'spam' })
  const page = await openAs('guest', `/review-request/${ids.refused}`)
  await page.getByRole('textbox').fill('I took the Number out.')
  await page.getByRole('button', { name: 'Request another review' }).click()
  await expect(page.getByText("Request sent. We'll look again and let you know.")).toBeVisible()
})
