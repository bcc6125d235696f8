import type { Page } from '@playwright/test'
import { testServer } from '../devserver/testServer.ts'
import { codeOf } from './signingIn.ts'
import { expect, holdBack, onceRead, type Server, test } from './test.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const radio = (page: Page, name: string) => page.getByRole('radio', { name })
const puts = async (server: Server, path: string) =>
  (await server.calls(`?path=${path}`)).filter(({ on }) => on.startsWith('PUT')).map(({ body }) => body)

async function confirmByCode(page: Page, server: Server, user: string): Promise<void> {
  await page.getByLabel('Verification code').fill(await codeOf(server, user, 'step_up'))
  await page.getByRole('button', { name: 'Verify', exact: true }).click()
}

test('to Hebrew and back, each time in the settings again', async ({ openAs }) => {
  const page = await openAs('guest', '/settings')
  await page.getByRole('button', { name: /^Language: / }).click()
  await radio(page, 'עברית').click()
  await expect(page.getByRole('heading', { name: 'הגדרות' }).first()).toBeVisible()
  await expect(page).toHaveURL(/\/settings/)
  await page.getByRole('button', { name: /^שפה: / }).click()
  await radio(page, 'English').click()
  await expect(page.getByRole('heading', { name: 'Settings' }).first()).toBeVisible()
  await expect(page).toHaveURL(/\/settings/)
})

test('the language row names the choice that was made last', async ({ openAs }) => {
  const page = await openAs('guest', '/settings')
  const row = (value: string) => page.getByRole('button', { name: `Language: ${value}`, exact: true })
  await row('Phone language · English').click()
  await radio(page, 'English').click()
  await row('English').click()
  await radio(page, 'English').click() // nothing changes, and the list closes all the same
  await expect(radio(page, 'English')).toBeHidden()
  await row('English').click()
  await radio(page, 'Phone language').click()
  await expect(row('Phone language · English')).toBeVisible()
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 } })

  test('a double tap opens a menu, and then a screen, and does nothing in them', async ({
    openAs,
    server,
  }) => {
    const page = await openAs('guest')
    const doubleTap = (name: string) =>
      button(page, name).evaluate(async (opener: HTMLElement) => {
        const { x, y, width, height } = opener.getBoundingClientRect()
        const second = performance.now() + 250
        opener.click()
        for (;;) {
          await new Promise(requestAnimationFrame)
          if (performance.now() > second) return
          const hit = document.elementFromPoint(x + width / 2, y + height / 2)
          const below = hit?.closest<HTMLElement>('[role=button], [role=switch]')
          if (below && below !== opener) return below.click()
        }
      })
    await doubleTap('Menu and profile')
    await page.getByRole('menuitem', { name: 'Settings' }).click()
    await button(page, 'Notification settings').click()
    await page.waitForURL('**/settings/notifications') // else there is no way back from it yet
    await page.goBack() // the next time it is there at once
    await doubleTap('Notification settings')
    await page.getByRole('switch', { name: 'Chat messages' }).click()
    await expect.poll(() => puts(server, '/user/notifications')).toEqual([{ chat_messages: false }])
  })

  test('with arrows one hour stands below the other, and neither is torn', async ({
    page,
    openAs,
    server,
  }) => {
    await page.addInitScript(() => localStorage.setItem('mevra.a11y', '{"showNavArrows":true}'))
    const { token } = await server.signIn('guest')
    await server.call('PUT /user/notifications', { active_hours_enabled: true }, token)
    await openAs('guest', '/settings/notifications')
    const [from, until] = ['From: 09:00', 'Until: 21:00'].map(name => page.getByRole('group', { name }))
    await from!.scrollIntoViewIfNeeded()
    const [above, below] = [(await from!.boundingBox())!, (await until!.boundingBox())!]
    expect(below.y).toBeGreaterThanOrEqual(above.y + above.height)
    expect((await from!.getByText('09:00').boundingBox())!.height).toBeLessThan(40) // one line
  })
})

test('in large letters on a small phone the chosen language stands whole below its label', async ({
  page,
  openAs,
}) => {
  await page.setViewportSize({ width: 320, height: 640 })
  await page.addInitScript(() => localStorage.setItem('mevra.a11y', '{"textScale":2}'))
  await openAs('guest', '/settings')
  const row = page.getByRole('button', { name: /^Language: / })
  const [label, value] = [row.getByText('Language', { exact: true }), row.getByText(/^Phone language/)]
  const [above, below] = [(await label.boundingBox())!, (await value.boundingBox())!]
  expect(below.y).toBeGreaterThanOrEqual(above.y + above.height)
  expect(await value.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
})

test('hours moved in quick steps go out once, and at once when one leaves', async ({ openAs, server }) => {
  const page = await openAs('guest', '/settings')
  await button(page, 'Notification settings').click()
  await page.getByRole('switch', { name: 'Active hours' }).click()
  const from = page.getByRole('slider', { name: 'From: 09:00' })
  await from.focus()
  for (let step = 0; step < 5; step++) await page.keyboard.press('ArrowRight')
  await expect(page.getByText('Smart recommendations arrive between 14:00 and 21:00.')).toBeVisible()
  const first = { active_hours_start: 14, active_hours_end: 21 }
  await expect
    .poll(() => puts(server, '/user/notifications'))
    .toEqual([{ active_hours_enabled: true }, first])

  await page.keyboard.press('ArrowLeft')
  await page.goBack()
  await expect
    .poll(() => puts(server, '/user/notifications'))
    .toEqual([{ active_hours_enabled: true }, first, { ...first, active_hours_start: 13 }])
})

test('a refused switch goes back alone, and a list that never came is no empty list', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', '/settings/privacy')
  const receipts = page.getByRole('switch', { name: 'Read receipts' })
  const birthday = page.getByRole('switch', { name: 'Share my birthday with friends' })
  await server.fault({ on: 'PUT /user/privacy', delay_ms: 300, reply: { status: 500 } })
  await receipts.click()
  await birthday.click()
  await expect(page.getByRole('alert')).toBeVisible()
  await expect(receipts).toBeChecked()
  await expect(birthday).toBeChecked()

  const { ids } = server
  const { token } = await server.signIn('guest')
  await server.call(`POST /friends/${ids.stranger}/block`, {}, token)
  await server.fault({ on: 'GET /friends/blocked', reply: { status: 500 } })
  await page.goto('/settings/blocked')
  await button(page, 'Try again').click()
  await button(page, 'Unblock: Maya').click()
  await expect(page.getByText("You haven't blocked anyone.")).toBeVisible()
})

test('a refusal that closes its window is told below it', async ({ openAs, server }) => {
  await server.door('POST /seed', {
    groups: [{ key: 'chess', owner: 'guest', name: 'Chess', members: ['host'] }],
  })
  const page = await openAs('guest', '/settings/friend-groups')
  await button(page, 'Make internal').click()
  await server.fault({ on: 'POST /friends/groups/*/share', reply: { status: 500 } })
  await button(page, 'Confirm and make internal').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(page.getByRole('alert')).toBeVisible()
})

test('a copy of one’s data: confirmed, sent, and its password nowhere in the log', async ({
  openAs,
  server,
  context,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const page = await openAs('guest', '/settings')
  const lines: string[] = []
  page.on('console', message => lines.push(message.text()))
  await button(page, 'Download my data').click()
  await button(page, 'Email me my data').click()
  await confirmByCode(page, server, 'guest')
  await expect(page.getByText('Your data is on its way')).toBeVisible()
  await button(page, 'Close').click()
  await server.door('POST /clock', { advance_ms: 3_600_000 })

  await page.reload()
  await button(page, 'Download my data').click()
  await button(page, 'Copy password').click()
  await expect(button(page, 'Copied')).toBeVisible()
  const password = await page.evaluate(() => navigator.clipboard.readText())
  expect(password.length).toBeGreaterThan(8)
  await expect(page.getByText(password)).toBeVisible()
  expect(lines.join('\n')).not.toContain(password)
})

test('an account is deleted after a second thought and a code', async ({ openAs, server }) => {
  const page = await openAs('guest', '/settings')
  await button(page, 'Delete account').click()
  await button(page, 'Cancel').click()
  await button(page, 'Delete account').click()
  await button(page, 'Yes, delete my account').click()
  await confirmByCode(page, server, 'guest')
  await button(page, 'Get started').click()
  await expect(page.getByText('Your account will be permanently deleted on')).toBeVisible()
})

test('only what weakens the lock asks for the owner', async ({ page, openAs }) => {
  await openAs('guest', '/settings/app-lock')
  const asked = () =>
    page.evaluate(() => __platform.calls.filter(({ op }) => op === 'authenticate').map(({ args }) => args[0]))
  await page.getByRole('switch').click()
  await radio(page, 'Immediately').click()
  await expect(radio(page, 'Immediately')).toBeChecked()
  expect(await asked()).toHaveLength(1)

  await page.evaluate(() => __platform.set('localAuth', { answers: ['user_cancel'] }))
  await radio(page, '15 minutes').click()
  await expect(page.getByText("We couldn't confirm it's you. Nothing was changed.")).toBeVisible()
  await expect(radio(page, 'Immediately')).toBeChecked()
  await radio(page, '15 minutes').click()
  await expect(radio(page, '15 minutes')).toBeChecked()
  expect(await asked()).toHaveLength(3)
})

test('an idea, partly spoken; what is typed while it is sent is another one', async ({ openAs, server }) => {
  const page = await openAs('guest', '/settings/ideas')
  const field = page.getByLabel('Your idea')
  await field.fill('Show the way')
  await button(page, 'Dictate').click()
  await page.evaluate(() => __platform.emit('speech', 'result', 'on foot', true))
  await expect(field).toHaveValue('Show the way on foot')

  await server.fault({ on: 'POST /feedback/ideas', reply: { status: 500 } })
  await button(page, 'Send the idea').click()
  await expect(page.getByRole('alert')).toBeVisible()
  const arrive = await holdBack(page, /feedback\/ideas/)
  await button(page, 'Send the idea').click()
  await field.fill('And by bike')
  arrive()
  await button(page, 'Send another idea').click()
  await expect(field).toHaveValue('And by bike')
})

test('the app moves to another server: signed out here, and in again there', async ({ openAs, server }) => {
  const other = await testServer()
  try {
    const page = await openAs('guest', '/settings/lab')
    await expect(page.getByText('Current version')).toBeVisible()
    await page.getByLabel('API server URL').fill(`${other.url}?x`)
    await expect(page.getByText(/^Invalid URL/)).toBeVisible()
    await page.getByLabel('API server URL').fill(other.url)
    await button(page, 'Test server connection').click()
    await expect(page.getByText(/^Connected · /)).toHaveCount(2)
    await button(page, 'Save and apply').click()
    await button(page, 'Tap again to confirm').click(onceRead)
    await expect(page.getByText('Saved and signed out. Sign in again on the new server.')).toBeVisible()
    expect(await server.calls('?path=/users/me/logout')).toHaveLength(1)

    const { refresh_token } = await other.signIn('stranger')
    await page.getByLabel('Test session (refresh token)').fill(refresh_token!)
    await button(page, 'Sign in with the test session').click()
    await expect(page.getByText("The server I'm connected to")).toBeVisible()
    await expect(page.getByText(`API: ${other.url}`)).toBeVisible()
  } finally {
    await other.close()
  }
})

test('the licences of what the app is built with', async ({ openAs }) => {
  const page = await openAs('guest', '/settings/about')
  await button(page, 'Open-source licenses').click()
  await page.getByLabel('Search a package or license').fill('socket.io-client')
  await page.getByRole('button', { name: /^socket\.io-client / }).click()
  await expect(page.getByText('Permission is hereby granted')).toBeVisible()

  await page.getByLabel('Search a package or license').fill('rubik') // the typeface, not only the code around it
  await page.getByRole('button', { name: /fonts\/rubik / }).click()
  await expect(page.getByText('SIL OPEN FONT LICENSE')).toBeVisible()
})
