import type { Page } from '@playwright/test'
import { acceptTerms } from './signingIn.ts'
import { expect, holdBack, leaveAndReturn, onceRead, test } from './test.ts'

const nearby = (page: Page) => page.getByRole('tab', { name: 'Nearby' })

test('without the server everything is covered, and goes on where it was when the server is back', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', '/settings/ideas')
  const title = page.getByRole('heading', { name: 'Send an idea for improvement' }).first()
  const cover = page.getByRole('heading', { name: 'No connection to the server' })
  await expect(title).toBeVisible()

  await server.door('PATCH /settings', { down: 'cut' })
  await leaveAndReturn(page)
  await expect(cover).toBeVisible({ timeout: 15_000 })
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(cover).toBeVisible()

  await server.door('PATCH /settings', { down: false })
  await expect(cover).toBeHidden()
  await expect(title).toBeVisible()
})

test('a screen that cannot be drawn says so, leaves the tabs, and comes back', async ({ openAs, server }) => {
  const broken = { created: [{ id: 'x', starts_at: null }], joined: [], history: [], limits: { per_day: {} } }
  await server.fault({ on: 'GET /activities/me', times: 0, reply: { status: 200, body: broken } })
  const page = await openAs('host', '/activities')
  const failed = page.getByText('Something went wrong. Please try again.')
  await expect(failed).toBeVisible()
  await expect(nearby(page)).toBeVisible()

  const lists = { requested: null, reschedule_pending: null, suggestions_pending: null, my_suggestions: null }
  await server.door('DELETE /faults')
  await server.fault({ on: 'GET /activities/me', times: 0, add: { body: lists } })
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(page.getByRole('heading', { name: 'Hike' })).toBeVisible()
  await expect(failed).toHaveCount(0)

  await page.reload()
  const reports = async () => (await server.calls('?path=/support/crash-report')).map(({ body }) => body)
  await expect.poll(reports).toEqual([expect.objectContaining({ screen: '/activities' })])
})

test('a window that opens by itself and cannot be drawn leaves the screens alone', async ({
  openAs,
  server,
}) => {
  const decision = { intent_id: server.ids.hike } // without the plans that are in its way
  await server.fault({
    on: 'GET /activities/me',
    times: 0,
    add: { body: { reschedule_pending: [decision] } },
  })
  await server.fault({ on: 'GET /broadcasts/active', times: 0, add: { body: { broadcasts: [{ id: 'b' }] } } })
  const page = await openAs('host', '/friends')
  await page.waitForLoadState('networkidle')
  await expect(page.getByRole('button', { name: /Coffee$/ })).toBeVisible()
  await expect(nearby(page)).toBeVisible()
})

test('a version that the server no longer serves is stopped, until the next start', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest')
  await expect(nearby(page)).toBeVisible()
  const reply = { status: 426, body: { error: 'app_update_required', min_supported: '2.0.0' } }
  await server.fault({ on: 'GET /user/notifications', reply })
  await page.reload()
  await expect(page.getByText(/Update to 2\.0\.0 or newer/)).toBeVisible()
  await expect(page.getByRole('button', { name: 'Update in the store' })).toBeVisible()
  await expect(nearby(page)).toBeHidden()
  await page.reload()
  await expect(nearby(page)).toBeVisible()
})

test('a country that is not served is named, and a retry brings the app back', async ({ openAs, server }) => {
  await server.door('PATCH /settings', { region_block: 'DE' })
  const page = await openAs('guest')
  await expect(page.getByText(/We're not in Germany yet/)).toBeVisible()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(page.getByText(/We're not in Germany yet/)).toBeVisible()
  await server.door('PATCH /settings', { region_block: null })
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(nearby(page)).toBeVisible()
})

test('terms that changed while the app is in use are accepted, and work goes on', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', '/friends')
  await expect(nearby(page)).toBeVisible()
  await server.door('PATCH /users/guest', { terms_accepted: '1.4.0' })
  const reply = { status: 403, body: { error: 'terms_acceptance_required' } }
  await server.fault({ on: 'GET /broadcasts/active', reply })
  const accept = page.getByRole('button', { name: 'Accept and continue' })
  await expect(async () => {
    await leaveAndReturn(page) // soon after the start the app still has an answer at hand, and asks nothing
    await expect(accept).toBeVisible({ timeout: 500 })
  }).toPass()
  await expect(accept).toBeDisabled()
  await expect(page.getByText(/The terms were updated/)).toBeVisible()
  await page.keyboard.press('Escape')
  await page.getByRole('checkbox').first().click()
  await page.getByRole('checkbox').nth(1).click()
  await server.fault({ on: 'POST /legal/accept', cut: 'before', times: 2 })
  await accept.click()
  await expect(page.getByRole('alert')).toBeVisible()
  await accept.click()
  await expect(accept).toBeHidden()

  await expect(page).toHaveURL('/friends')
  await page.getByRole('button', { name: 'Menu and profile' }).click()
  await page.getByRole('switch', { name: 'Focus mode' }).click()
  await expect(page.getByText('On: no notifications')).toBeVisible()
})

test('terms that will change are announced once', async ({ openAs, server }) => {
  const upcoming_terms = { version: '2.0.0', effective_at: '2031-02-01T12:00:00.000Z' }
  await server.door('PATCH /settings', { upcoming_terms })
  const page = await openAs('guest')
  await expect(page.getByText(/From February 1, 2031 new versions/)).toBeVisible()
  const told = await page.evaluate(() => localStorage.getItem('mevra.tosNoticeShown'))
  expect(told).toBe('["2.0.0"]')
})

test('the question about interests comes when it is due, and waits for an open window', async ({
  page,
  openAs,
  server,
}) => {
  await server.fault({ on: 'GET /profiles/me', times: 0, add: { body: { activity_check_in_due: true } } })
  const answer = await holdBack(page, /\/profiles\/me$/)
  await openAs('guest')
  await page.getByRole('button', { name: 'Menu and profile' }).click()
  const focusMode = page.getByRole('switch', { name: 'Focus mode' })
  await expect(focusMode).toBeVisible()
  const answered = page.waitForResponse(/\/profiles\/me$/)
  answer()
  await answered
  await focusMode.click()
  await expect(page.getByRole('dialog')).toContainText('On: no notifications')
  await expect(page).toHaveURL('/')
  await page.keyboard.press('Escape')
  await expect(page.getByText('What are you into this week?')).toBeVisible()
})

const moved = (custom_title: string) => ({
  intent_id: custom_title,
  custom_title,
  activity_type: 'custom',
  starts_at: '2031-02-01T12:00:00.000Z',
  conflicts: [],
})

test('the question about a new time waits for an open window, and takes no press that was meant for what it covers', async ({
  page,
  openAs,
  server,
}) => {
  await page.clock.install()
  await openAs('guest')
  await page.getByRole('button', { name: 'Menu and profile' }).click()
  await expect(page.getByText('Off', { exact: true })).toBeVisible()
  const reschedule_pending = [moved('Tea')]
  await server.fault({ on: 'GET /activities/me', times: 0, add: { body: { reschedule_pending } } })
  const answered = page.waitForResponse(/\/activities\/me$/)
  await leaveAndReturn(page)
  await answered
  await page.getByRole('switch', { name: 'Focus mode' }).click()
  await expect(page.getByRole('dialog')).toContainText('On: no notifications')

  await page.clock.pauseAt(Date.now() + 5000)
  await page.keyboard.press('Escape')
  await page.clock.runFor(700)
  const question = page.getByRole('dialog', { name: 'New time: still coming?' })
  const yes = (await question.getByRole('button', { name: /^Yes/ }).boundingBox())!
  await page.mouse.click(yes.x + 20, yes.y + 20)
  await page.clock.resume()
  await question.getByRole('button', { name: 'Later' }).click()
  await expect(question).toBeHidden()
  expect(await server.calls('?path=/intents/Tea/reschedule/respond')).toEqual([])
})

test('an activity that the host moved asks once a start whether one still comes, and gives way to no other', async ({
  openAs,
  server,
}) => {
  const haveMoved = async (...titles: string[]) => {
    const reschedule_pending = titles.map(moved)
    await server.door('DELETE /faults')
    await server.fault({ on: 'GET /activities/me', times: 0, add: { body: { reschedule_pending } } })
  }
  const asked = async () => (await server.calls('?path=/activities/me')).length
  await haveMoved('Tea', 'Walk')
  const page = await openAs('guest')
  const question = page.getByRole('dialog', { name: 'New time: still coming?' })
  await expect(question.getByText(/Tea/)).toBeVisible()
  const before = await asked()
  await leaveAndReturn(page, () => haveMoved('Chess', 'Tea', 'Walk'))
  await expect.poll(asked).toBeGreaterThan(before)
  await page.waitForLoadState('networkidle')
  await expect(question.getByText(/Tea/)).toBeVisible()
  await question.getByRole('button', { name: 'Later' }).click()
  await expect(question).toBeHidden()

  await leaveAndReturn(page)
  await expect(question.getByText(/Chess/)).toBeVisible()
  await question.getByRole('button', { name: 'Later' }).click()
  await expect(question).toBeHidden()
  await page.getByRole('tab', { name: 'Chats' }).click()
  await expect(page).toHaveURL('/friends')
  await page.reload()
  await expect(question).toBeVisible()
})

test('a gate comes above a window that is already open', async ({ openAs, server }) => {
  await server.fault({ on: 'GET /user/notifications', reply: { status: 500 } })
  const page = await openAs('guest')
  await expect.poll(async () => (await server.calls('?path=/user/notifications'))[0]?.status).toBe(500)
  await page.getByRole('button', { name: 'Menu and profile' }).click()
  await expect(page.getByText('Off', { exact: true })).toBeVisible()
  await server.door('PATCH /users/guest', { terms_accepted: '1.4.0' })
  await page.getByRole('switch', { name: 'Focus mode' }).click()
  await acceptTerms(page)
  await page.getByRole('switch', { name: 'Focus mode' }).click()
  await expect(page.getByRole('dialog')).toContainText('On: no notifications')
})

test('a window goes with its screen when another one opens above, and is back with it', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest')
  await page.getByRole('button', { name: 'Ask to join' }).first().click()
  await page.getByRole('button', { name: 'Got it' }).click(onceRead)
  const question = page.getByRole('dialog', { name: 'How will you get there?' })
  await question.getByRole('radio', { name: 'Cycling' }).click()

  const push = { id: 'push', data: { type: 'content_removed' } }
  await page.evaluate(tap => __platform.emit('notifications', 'tap', tap), push)
  await expect(question).toBeHidden()
  await page.keyboard.press('Escape')
  await server.fault({ on: 'POST /support/app-report', reply: { status: 500 } })
  await page.getByRole('button', { name: 'Send to the support team' }).click()
  await expect(page.getByRole('alert')).toBeVisible()

  await page.goBack()
  await question.getByRole('alert').getByRole('button', { name: 'Close message' }).click()
  await expect(question.getByRole('radio', { name: 'Cycling' })).toBeChecked()
})
