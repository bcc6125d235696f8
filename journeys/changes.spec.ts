import { expect, holdBack, type Server, test } from './test.ts'

test('a suggestion that was answered on another phone says so, and goes', async ({ openAs, server }) => {
  const [host, guest] = await Promise.all(['host', 'guest'].map(user => server.signIn(user)))
  const coffee = `/activities/${server.ids.coffee}`
  await server.call(`POST ${coffee}/suggest-change`, { destination: null }, guest!.token)
  const page = await openAs('host', '/activities')
  await expect(page.getByText('Pending suggestions')).toBeVisible()

  const { body } = await server.call('GET /activities/me', undefined, host!.token)
  const [{ id }] = body.suggestions_pending
  // else a list that happens to be read again now would take it away
  const broken = { on: 'GET /activities/me', user: 'host', times: 0, delay_ms: 1000, reply: { status: 500 } }
  await server.fault(broken)
  await server.call(`POST ${coffee}/suggestions/${id}/respond`, { action: 'reject' }, host!.token)
  await page.getByRole('button', { name: 'Approve' }).click()
  await expect(page.getByText('This suggestion was already handled.')).toBeVisible()
  await expect(page.getByText('Pending suggestions')).toBeHidden()
})

for (const way of ['by its host', 'as a member has suggested']) {
  test(`who has asked to join still waits when the old time is over, after a move ${way}`, async ({
    page,
    openAs,
    server,
  }) => {
    const { coffee, hike } = server.ids
    const [guest, stranger] = await Promise.all(['guest', 'stranger'].map(user => server.signIn(user)))
    await server.call(`POST /intents/${coffee}/join`, {}, stranger!.token)
    const tomorrow = { scheduled_at: new Date(Date.now() + 22 * 3_600_000).toISOString(), ttl_minutes: 60 }
    await server.call(`POST /activities/${coffee}/suggest-change`, tomorrow, guest!.token)
    await openAs('host', '/activities')
    await expect(page.getByText('1 join request')).toBeVisible()
    if (way === 'by its host') {
      await page.getByRole('button', { name: 'Actions for Coffee' }).click()
      await page.getByRole('menuitem', { name: 'Edit activity' }).click()
      const today = page.getByRole('slider').filter({ has: page.getByText('Today', { exact: true }) })
      await today.last().press('ArrowRight')
      await page.getByRole('button', { name: 'Save changes' }).click()
      await expect(page).toHaveURL('/activities')
    } else {
      await page.getByRole('button', { name: 'Approve' }).click()
      await expect(page.getByText('The activity was updated.')).toBeVisible()
    }

    await page.clock.setFixedTime(Date.now() + 3 * 3_600_000)
    await server.call(`POST /intents/${hike}/join`, {}, guest!.token) // what is news draws the list anew
    await expect(page.getByText('2 join requests')).toBeVisible()
  })
}

test('a double tap answers one new time, and not that of the next activity', async ({ openAs, server }) => {
  const reschedule_pending = ['Tea', 'Walk'].map(custom_title => ({
    intent_id: custom_title,
    custom_title,
    activity_type: 'custom',
    starts_at: '2031-02-01T12:00:00.000Z',
    conflicts: [],
  }))
  await server.fault({ on: 'GET /activities/me', times: 0, add: { body: { reschedule_pending } } })
  await server.fault({ on: 'POST /intents/*/reschedule/respond', times: 0, reply: { status: 200 } })
  const page = await openAs('guest', '/activities')
  await page.getByRole('dialog').getByRole('button', { name: 'Later' }).click()
  const yes = page.getByRole('button', { name: "Yes, I'm coming at the new time" })
  await expect(yes).toHaveCount(2)
  await yes.first().evaluate(async (button: HTMLElement) => {
    const { x, y } = button.getBoundingClientRect()
    button.click()
    while (button.isConnected) await new Promise(requestAnimationFrame)
    const next = document.elementFromPoint(x + 10, y + 10) as HTMLElement
    next.click()
  })
  await page.waitForLoadState('networkidle')
  expect(await server.calls('?path=/intents/*/reschedule/respond')).toHaveLength(1)
})

test('what is being saved can’t be changed any more', async ({ page, openAs, server }) => {
  await openAs('host', `/activity-edit/${server.ids.coffee}`)
  const day = page.getByRole('slider').filter({ has: page.getByText('Today', { exact: true }) })
  const next = (await day.last().elementHandle())!
  await next.press('ArrowRight')
  const tomorrow = page.getByText('Tomorrow', { exact: true })
  await expect(tomorrow).toBeVisible()
  const answer = await holdBack(page, /\/intents\/[^/]+$/)
  await page.getByRole('button', { name: 'Save changes' }).click()
  await next.press('ArrowRight')
  answer()
  await expect(page.getByText('Changes saved')).toBeVisible()
  await expect(tomorrow).toBeVisible()
})

test('a place that was typed but not picked doesn’t take the old one away', async ({ openAs, server }) => {
  const page = await openAs('host', `/activity-edit/${server.ids.coffee}`)
  await page.getByRole('button', { name: 'Remove destination' }).click()
  const where = page.getByLabel('Where to? (optional)')
  const save = page.getByRole('button', { name: 'Save changes' })
  await expect(save).toBeEnabled()
  await where.fill('Lake')
  await expect(page.getByText('Choose a place from the list, or clear the field.')).toBeVisible()
  await expect(save).toBeDisabled()
  await server.fault({ on: 'GET /places/search', times: 0, reply: { status: 500 } })
  await where.fill('Harbour')
  await expect(page.getByText('To go on without a destination, clear the field.')).toBeVisible()
  await expect(page.getByText('Choose a place from the list', { exact: false })).toBeHidden()
  await expect(save).toBeDisabled()
  await where.fill('')
  await expect(save).toBeEnabled()
})

/** The guest goes to a film, and for a walk later: what the film's host can do to that. */
async function twoPlans(server: Server) {
  const { ids } = await server.door('POST /seed', {
    activities: [
      { key: 'film', host: 'host', start_minutes: 120, members: ['guest'] },
      { key: 'walk', host: 'stranger', start_minutes: 300, members: ['guest'] },
    ],
  })
  const { token } = await server.signIn('host')
  const scheduled_at = new Date(Date.now() + 300 * 60_000).toISOString()
  return {
    moveOntoWalk: () => server.call(`PATCH /intents/${ids.film}`, { scheduled_at, ttl_minutes: 60 }, token),
    cancel: () => server.call(`DELETE /intents/${ids.film}`, undefined, token),
  }
}

test('a new time that hits other plans is no question any more when the activity is cancelled', async ({
  openAs,
  server,
}) => {
  const film = await twoPlans(server)
  const page = await openAs('guest', `/chat/${server.ids.coffee}`)
  await film.moveOntoWalk()
  const question = page.getByRole('dialog', { name: 'New time: still coming?' })
  await expect(question).toBeVisible()
  await film.cancel()
  await expect(question).toBeHidden()
})

test('whoever is writing is not asked about a new time: their next key would answer it', async ({
  openAs,
  server,
}) => {
  const film = await twoPlans(server)
  const page = await openAs('guest', `/chat/${server.ids.coffee}`)
  const field = page.getByLabel('Write a message…')
  await field.pressSequentially('I')
  const read = page.waitForResponse(/\/activities\/me$/)
  await film.moveOntoWalk()
  await read
  await page.keyboard.type(' am on my way', { delay: 100 })
  await expect(field).toHaveValue('I am on my way')
  await field.blur()
  await expect(page.getByRole('dialog', { name: 'New time: still coming?' })).toBeVisible()
  expect(await server.calls('?path=/intents/*/reschedule/respond')).toEqual([])
})

test('on a screen that was opened in the evening, tomorrow is the next day after midnight too', async ({
  page,
  openAs,
  server,
  timezoneId,
}) => {
  const here = new Date(new Date().toLocaleString('en-US', { timeZone: timezoneId }))
  const untilMidnight = new Date(here).setHours(24, 0, 0, 0) - here.getTime()
  const midnight = Math.round((Date.now() + untilMidnight) / 60_000) * 60_000
  const late = midnight - 120_000
  await server.door('POST /clock', { now: new Date(late).toISOString() })
  await page.clock.install({ time: late })
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'tea', host: 'host', start_minutes: 20 * 60 }],
  })
  await openAs('host', `/activity-edit/${ids.tea}`)
  await expect(page.getByText('Tomorrow', { exact: true })).toBeVisible()
  await server.door('POST /clock', { advance_ms: 180_000 })
  await page.clock.fastForward(180_000)
  const today = page.getByText('Today', { exact: true })
  await expect(today).toBeVisible()
  await expect(page.getByRole('button', { name: 'Nothing to save' })).toBeDisabled()

  await page.getByRole('slider').filter({ has: today }).last().press('ArrowRight')
  await expect(page.getByText('Tomorrow', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: 'Save changes' }).click()
  await expect(page.getByText('Changes saved')).toBeVisible()
  const edits = await server.calls(`?path=/intents/${ids.tea}`)
  const atTen = new Date(midnight + 34 * 3_600_000).toISOString()
  expect(edits.at(-1)?.body).toMatchObject({ scheduled_at: atTen })
})
