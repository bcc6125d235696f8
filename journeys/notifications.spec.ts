import type { Page } from '@playwright/test'
import { plainPng } from '../devserver/core/picture.ts'
import type { Broadcast } from '../src/services/records/app.ts'
import { signInAs } from './signingIn.ts'
import { answer, expect, test } from './test.ts'

test.use({ askPermissions: ['notifications'] })

const CHAT = '0b5e8a52-6a3c-4a3e-9a58-2f6f1a0c7d11'

/** Home, with the question for notifications answered. */
async function settled(page: Page) {
  await page.getByRole('button', { name: 'Allow' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

/** From the welcome screen. */
async function signIn(page: Page, user: string) {
  await page.getByRole('button', { name: 'Get started' }).click()
  await signInAs(page, user)
}

const push = (page: Page, data: object) =>
  page.evaluate(data => __platform.emit('notifications', 'push', data), data)
const arrived = (page: Page) =>
  page.evaluate(() =>
    __platform.calls.filter(({ op }) => op === 'shown' || op === 'hidden').map(({ op }) => op),
  )

test('after a yes the server knows where to send pushes, also for the next user', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest')
  await settled(page)
  const registered = async (user: string) => {
    const calls = await server.calls(`?user=${user}&path=/users/me/push-token`)
    return calls.filter(({ on }) => on.startsWith('POST')).map(({ body }) => body)
  }
  await expect.poll(() => registered('guest')).toEqual([{ push_token: 'test-push-token' }])

  await server.door('POST /sockets/close', { user: 'guest', revoke: true })
  await signIn(page, 'host')
  await expect.poll(() => registered('host')).toEqual([{ push_token: 'test-push-token' }])
})

test('a banner and a push about one thing are one', async ({ openAs, server }) => {
  const page = await openAs('guest')
  await settled(page)
  const from = { id: CHAT, display_name: 'Shira' }
  const banner = page.getByRole('button', { name: /Shira/ })
  await expect(async () => {
    await server.door('POST /events', { to: 'guest', event: 'friend:request', payload: { from } })
    await expect(banner).toBeVisible({ timeout: 500 })
  }).toPass()
  await push(page, { type: 'friend:request', user_id: from.id })
  await push(page, { type: 'friend:accepted', user_id: from.id })
  expect(await arrived(page)).toEqual(['hidden', 'shown'])

  await banner.click()
  await expect(page).toHaveURL('/friends')
  await expect(banner).toHaveCount(0)
})

test.describe('where no push arrives', () => {
  test.use({ askPermissions: [] })

  test('who looks at an activity reads there that they are in, and no banner says it again', async ({
    openAs,
    server,
  }) => {
    const seed = { key: 'walk', host: 'host', start_minutes: 300, pending: ['guest'] }
    const { walk } = (await server.door('POST /seed', { activities: [seed] })).ids
    const page = await openAs('guest', `/activity/${walk}`)
    await expect(page.getByText('Your request is waiting for the host.')).toBeVisible()
    await page.waitForLoadState('networkidle')
    await answer(server, 'host', walk!, 'accept')
    await expect(page.getByRole('button', { name: 'Chat', exact: true })).toBeVisible()
    await page.waitForLoadState('networkidle')
    expect(await page.getByText("You're in ✓").count()).toBe(1)
  })
})

test('a tap on a push leads to its screen', async ({ openAs }) => {
  const page = await openAs('guest')
  await settled(page)
  const tap = (id: string, data: object) =>
    page.evaluate(tap => __platform.emit('notifications', 'tap', tap), { id, data })
  await tap('n1', { type: 'chat:message', room_id: CHAT })
  await expect(page).toHaveURL(`/chat/${CHAT}`)
  const arrival = page.evaluate(() => {
    const { go } = history
    history.go = steps => setTimeout(() => go.call(history, steps), 300) // a busy browser
    return new Promise<void>(arrived => window.addEventListener('popstate', () => setTimeout(arrived, 300)))
  })
  await tap('n2', { type: 'intent:reminder' })
  await arrival
  await expect(page).toHaveURL('/activities')
  await expect(page.getByRole('tab', { name: 'Friends' })).toHaveCount(1)
  await tap('n3', { type: 'waitlist:seat_open', intent_id: CHAT })
  await expect(page).toHaveURL(`/activity/${CHAT}`)
  await tap('n4', { type: 'join_request:new' })
  await expect(page).toHaveURL('/activities')
})

test('a tap that starts the app leads to its screen, once', async ({ page, openAs }) => {
  await page.addInitScript(
    launchTap => {
      globalThis.__platformPreset = { notifications: { launchTap } } as never
    },
    { id: 'n1', data: { type: 'security:new_sign_in' } },
  )
  await openAs('guest')
  await expect(page).toHaveURL('/settings/sessions')
  await page.goto('/')
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await expect.poll(() => page.evaluate(() => __platform.get('notifications').launchTap)).toBeNull()
  await expect(page).toHaveURL('/')
})

test('a shared link, opened signed out, leads to its activity after signing in', async ({ page, server }) => {
  const code = await server.shareCode('coffee')
  await page.goto(`/a/${code.toLowerCase()}`)
  await expect(page.getByText("You're invited").first()).toBeVisible()
  await signIn(page, 'guest')
  await expect(page).toHaveURL(`/activity/${server.ids.coffee}`)
})

test.describe('a newcomer', () => {
  test.use({ askPermissions: ['notifications', 'location'] })

  test('sees the activity that they were invited to before any question', async ({ page, server }) => {
    await page.goto(`/a/${await server.shareCode('hike')}`)
    await signIn(page, 'guest')
    await expect(page.getByRole('heading', { name: 'Hike' })).toBeVisible()
    await page.waitForLoadState('networkidle')
    const question = page.getByRole('dialog')
    await expect(question).toHaveCount(0)

    await page.getByRole('link', { name: 'Back' }).click()
    await expect(question.getByText("Don't miss a thing")).toBeVisible({ timeout: 2000 })
  })

  test('answers one question after the other, also with a double tap', async ({ openAs }) => {
    const page = await openAs('guest')
    await expect(page.getByText("Don't miss a thing")).toBeVisible()
    await page.waitForLoadState('networkidle') // the second one waits by now
    await page.getByRole('button', { name: 'Not now' }).dblclick()
    await expect(page.getByRole('dialog', { name: 'Find activities near you' })).toBeVisible()
  })

  test('is asked what the first screen needs while the invitation hangs', async ({ openAs, server }) => {
    await server.fault({ on: 'POST /activity-qr/scan', cut: 'within' })
    const page = await openAs('guest', `/a/${await server.shareCode('hike')}`)
    await expect(page.getByRole('dialog').getByText("Don't miss a thing")).toBeVisible()
  })
})

for (const [name, fault] of [
  ['is lost', { cut: 'before' }],
  ['meets a busy server', { reply: { status: 503, body: { error: 'service_busy' } } }],
] as const) {
  test(`an invitation whose call ${name} opens all the same, while the user waits for it`, async ({
    openAs,
    server,
  }) => {
    const code = await server.shareCode('coffee')
    await server.fault({ on: 'POST /activity-qr/scan', ...fault })
    const page = await openAs('guest', `/a/${code}`)
    await expect(page).toHaveURL(`/activity/${server.ids.coffee}`)
  })
}

test('a chat takes its own banner away, which would cover the way back', async ({ openAs, server }) => {
  const page = await openAs('host', '/friends')
  await settled(page)
  await expect(page.getByText('Coffee').first()).toBeVisible()
  const notice = { room_id: server.ids.coffee, sender_name: 'Daniel', body: 'On my way', silent: false }
  const banner = page.getByRole('button', { name: 'Daniel: On my way' })
  await expect(async () => {
    await server.door('POST /events', { to: 'host', event: 'chat:notify', payload: notice })
    await expect(banner).toBeVisible({ timeout: 500 })
  }).toPass()
  await page.getByRole('button', { name: /^Daniel, .*Coffee$/ }).click()
  await expect(page).toHaveURL(`/chat/${server.ids.coffee}`)
  await expect(banner).toHaveCount(0, { timeout: 1000 }) // by itself it would stay for five seconds
})

test('a banner that comes just as somebody goes back does not take the press', async ({
  page,
  openAs,
  server,
}) => {
  await page.setViewportSize({ width: 390, height: 844 }) // the banner is as wide, and lies on the way back
  await page.clock.install()
  await openAs('host', '/friends')
  await settled(page)
  await page.getByRole('button', { name: /^Daniel, .*Coffee$/ }).click()
  const notice = { room_id: server.ids.hike, sender_name: 'Daniel', body: 'On my way', silent: false }
  const banner = page.getByRole('button', { name: 'Daniel: On my way' })
  await expect(page.getByLabel('Write a message…')).toBeVisible()
  await page.clock.pauseAt(Date.now() + 2000) // the moment lasts for as long as the test needs
  await server.door('POST /events', { to: 'host', event: 'chat:notify', payload: notice })
  await expect(banner).toBeVisible()
  await page.getByRole('link', { name: 'Back' }).click()
  await page.clock.resume()
  await expect(page).toHaveURL('/friends')
})

test('a banner that takes the place of another does not take its press', async ({ page, openAs, server }) => {
  await page.clock.install()
  await openAs('host', '/friends')
  await settled(page)
  const tell = async (room_id: string | undefined, body: string) => {
    const payload = { room_id, sender_name: 'Daniel', body, silent: false }
    await server.door('POST /events', { to: 'host', event: 'chat:notify', payload })
    const banner = page.getByRole('button', { name: `Daniel: ${body}` })
    await expect(banner).toBeVisible()
    return banner
  }
  const place = (await (await tell(server.ids.coffee, 'On my way')).boundingBox())!
  await page.clock.runFor(400)
  await page.clock.pauseAt(Date.now() + 2000)
  await tell(server.ids.hike, 'Which shoes?')
  await page.mouse.click(place.x + 60, place.y + 20)
  await page.clock.resume()
  await page.getByRole('button', { name: 'Dismiss notification' }).click()
  await expect(page).toHaveURL('/friends')
})

test('who follows banners from chat to chat has each of them open once, and loses nothing', async ({
  openAs,
  server,
}) => {
  const { token } = await server.signIn('host')
  const { body } = await server.call('POST /dms', { friend_id: server.ids.guest }, token)
  const [group, pair] = [server.ids.coffee, body.room_id]
  const page = await openAs('host', '/friends')
  await settled(page)
  let count = 0
  const follow = async (room_id: string) => {
    count += 1
    const news = `News ${count}`
    const notice = { room_id, message_id: news, sender_name: 'Daniel', body: news, silent: false }
    await expect(async () => {
      await server.door('POST /events', { to: 'host', event: 'chat:notify', payload: notice })
      await page.getByRole('button', { name: `Daniel: ${news}` }).click({ timeout: 2000 })
    }).toPass()
    await expect(page).toHaveURL(`/chat/${room_id}`)
  }
  await page.getByRole('button', { name: /^Daniel, .*Coffee$/ }).click()
  await page.getByLabel('Write a message…').fill('Half writ')
  for (const room of [pair, group, pair, group]) await follow(room)
  await expect(page.getByLabel('Write a message…')).toHaveValue('Half writ')
  const back = () => page.getByRole('link', { name: 'Back' }).click()
  await back()
  await expect(page).toHaveURL('/friends')

  await page.getByRole('button', { name: /^Daniel, .*Coffee$/ }).click()
  await follow(pair)
  await server.fault({ on: 'POST /chats/*/media', reply: { status: 500 } })
  await page.getByRole('button', { name: 'Take a photo or video' }).click()
  await page.getByRole('button', { name: 'Gallery' }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'All photos' }).first().click()
  const buffer = plainPng(40, 30, [60, 160, 190])
  await (await chooser).setFiles({ name: 'beach.png', mimeType: 'image/png', buffer })
  await expect(page.getByText(/Tap to retry/)).toBeVisible()
  await follow(group)
  await follow(pair)
  await expect(page.getByText(/Tap to retry/)).toBeVisible()
})

test('a link that was opened offline leads to its activity as soon as the server is back', async ({
  openAs,
  server,
}) => {
  const code = await server.shareCode('coffee')
  await server.door('PATCH /settings', { down: 'cut' })
  const page = await openAs('guest', `/a/${code}`)
  await expect(page.getByText('No connection to the server')).toBeVisible()
  await server.door('PATCH /settings', { down: false })
  await expect(page).toHaveURL(`/activity/${server.ids.coffee}`)
})

test('a link waits while the server is away, and says when its activity is gone', async ({
  openAs,
  server,
}) => {
  const code = await server.shareCode('coffee')
  await server.fault({ on: 'POST /activity-qr/scan', reply: { status: 503 } })
  const page = await openAs('guest', `/a/${code}`)
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await expect
    .poll(async () => (await server.calls('?path=/activity-qr/scan')).map(({ status }) => status))
    .toEqual([503])
  await expect.poll(() => page.evaluate(() => localStorage.getItem('mevra.pendingInvite'))).not.toBeNull()
  await page.goto('/')
  await expect(page).toHaveURL(`/activity/${server.ids.coffee}`)

  await page.goto('/invite/ABCDEFGHJKMN')
  const gone = page.getByText("The activity in this link isn't available")
  await expect(gone).toBeVisible()
  await expect(gone).toHaveCount(0) // a banner leaves by itself
})

function storm(): Broadcast {
  const hour = 3_600_000
  return {
    id: 'storm',
    severity: 'critical',
    title: 'Storm tonight',
    body: 'Meet indoors.',
    starts_at: new Date(Date.now() - hour).toISOString(),
    ends_at: new Date(Date.now() + hour).toISOString(),
    buttons: [{ label: 'My activities', action: { kind: 'open_screen', screen: '/activities' } }],
  }
}

test.describe('what the operators tell everybody', () => {
  test.use({ askPermissions: [] }) // else that question may come to lie above it

  test('a double press closes one broadcast, and not the next one unread', async ({ openAs, server }) => {
    const page = await openAs('guest')
    await page.getByRole('button', { name: 'Menu and profile' }).click()
    await page.getByRole('menuitem', { name: 'Settings' }).click()
    await server.door('PATCH /settings', { broadcasts: [storm(), { ...storm(), id: 'flood' }] })
    await page.getByRole('button', { name: 'My activities' }).dblclick()
    await expect(page).toHaveURL('/activities')
    await page.getByRole('button', { name: 'My activities' }).click()
    await expect(page.getByText('Storm tonight')).toHaveCount(0)
  })

  test('a broadcast waits for a form, and the next one for the screen that it leads to', async ({
    openAs,
    server,
  }) => {
    const page = await openAs('guest')
    await page.getByRole('button', { name: 'Menu and profile' }).click()
    await page.getByRole('menuitem', { name: 'Settings' }).click()
    await page.getByText('Send an idea for improvement').click()
    await page.getByLabel('Your idea').fill('Show the way on foot')
    await page.getByLabel('Your idea').blur()
    const action = { kind: 'open_screen', screen: '/settings/notifications' } as const
    const leading = { ...storm(), buttons: [{ label: 'Notifications', action }] }
    await server.door('PATCH /settings', {
      broadcasts: [leading, { ...storm(), id: 'flood', title: 'Flood' }],
    })
    await expect.poll(async () => (await server.calls('?path=/broadcasts/active')).length).toBeGreaterThan(1)
    await page.waitForTimeout(1000)
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await page.goBack()
    await page.getByRole('dialog', { name: /Storm/ }).getByRole('button').click()
    await expect(page).toHaveURL('/settings/notifications')
    await expect(page.getByRole('dialog', { name: /Flood/ })).toBeVisible()
  })

  test('a broadcast is seen once', async ({ openAs, server }) => {
    const broadcast = storm()
    const later = { ...broadcast, id: 'later', severity: 'general', title: 'New groups', buttons: [] }
    await server.door('PATCH /settings', { broadcasts: [later, broadcast] })
    const page = await openAs('guest')
    await page
      .getByRole('dialog', { name: 'Important notice: Storm tonight' })
      .getByRole('button', { name: 'My activities' })
      .click()
    await expect(page).toHaveURL('/activities')
    await expect(page.getByRole('dialog', { name: 'A message from Mevrando: New groups' })).toBeVisible()

    await page.goto('/')
    await page
      .getByRole('dialog', { name: /New groups/ })
      .getByRole('button', { name: 'Close' })
      .click()
    await page.reload()
    await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
    await expect.poll(async () => (await server.calls('?path=/broadcasts/active')).length).toBe(3)
    await expect(page.getByText(/Storm tonight|New groups/)).toHaveCount(0)
  })
})

test('a holiday greets once, and a test says that it is one', async ({ openAs, server }) => {
  const holiday = {
    key: 'purim',
    name: 'Purim',
    greeting: 'Happy Purim!',
    icon: 'drama-masks',
    color: '#AA00FF',
  }
  await server.door('PATCH /settings', { holiday })
  const page = await openAs('guest')
  await settled(page)
  await expect(page.getByText('Happy Purim!')).toBeVisible()
  await page.getByRole('button', { name: 'Close the greeting' }).click()
  const app_config = { lab_allowed: false, sms_verification_enabled: true, sms_share_enabled: true }
  await server.door('PATCH /settings', {
    app_config: { ...app_config, testing_notice: true, testing_mode: 'environment' },
  })
  await page.reload()
  await expect(page.getByRole('button', { name: /Purim/ })).toBeVisible() // the menu still knows of it
  await expect(page.getByText('Happy Purim!')).toHaveCount(0)

  const notice = page.getByRole('alert').filter({ hasText: 'You are connected to a test version' })
  await expect(notice).toBeVisible()
  await notice.getByRole('button', { name: 'Close this notice' }).click()
  await expect(notice).toHaveCount(0)
  await expect(page.getByLabel('Test mode')).toBeVisible()
})

test("crashes of earlier runs are reported, the app's own first", async ({ page, openAs, server }) => {
  const at = Date.now() - 60_000
  await page.addInitScript(at => {
    const crash = { name: 'TypeError', message: 'x is undefined', stack: null, screen: '/chat/:id' }
    localStorage.setItem('mevra.pendingCrash', JSON.stringify({ ...crash, at: new Date(at).toISOString() }))
    const crashes = [{ kind: 'anr', at, message: 'Input dispatching timed out', stack: 'main' }]
    globalThis.__platformPreset = { build: { lacks: [] }, ownModules: { crashes } } as never
  }, at)
  await openAs('guest')
  const reports = async () => {
    const calls = await server.calls('?path=/support/crash-report')
    return calls.map(({ body, status }) => ({ ...(body as object), status }))
  }
  const common = { details: expect.objectContaining({ os: 'android' }), status: 204 }
  const occurred_at = new Date(at).toISOString()
  await expect.poll(reports).toEqual([
    {
      ...common,
      occurred_at,
      error: { name: 'TypeError', message: 'x is undefined', fatal: true },
      screen: '/chat/:id',
    },
    {
      ...common,
      occurred_at,
      error: { name: 'AndroidANR', message: 'Input dispatching timed out', stack: 'main', fatal: true },
    },
  ])
})
