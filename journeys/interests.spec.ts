import { handOver } from './signingIn.ts'
import { expect, holdBack, leaveAndReturn, type Server, test } from './test.ts'

type Tag = { label: string; activity_type: string | null }

const INTERESTS = 'PUT /profiles/me/interests'

/** The activities as the app has saved them last. */
async function saved(server: Server): Promise<Tag[] | undefined> {
  const calls = await server.calls()
  const bodies = calls.filter(({ on }) => on === INTERESTS).map(({ body }) => body)
  return (bodies as { kind: string; interests: Tag[] }[]).findLast(({ kind }) => kind === 'activity')
    ?.interests
}

test('several interests typed at once become tags with their types, in either language', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', '/settings/activities')
  const line = page.getByLabel('Add an activity')
  await line.pressSequentially('running; coffee and salsa!')
  await expect(line).toHaveValue('running coffee and salsa') // what no tag may hold is never shown
  await line.fill('running, coffee and salsa')
  await line.press('Enter')
  await expect(line).toHaveValue('')
  await expect(line).toBeFocused() // ready for the next
  await page.getByRole('button', { name: 'Remove coffee' }).click()
  await line.fill('שחמט, בירה או טיול בטבע')
  await page.getByRole('button', { name: 'Save' }).click() // which takes along what nobody has added yet

  await expect(page).toHaveURL('/')
  expect(await saved(server)).toEqual([
    { label: 'running', activity_type: 'running' },
    { label: 'salsa', activity_type: 'dancing' },
    { label: 'שחמט', activity_type: null },
    { label: 'בירה', activity_type: 'beer' },
    { label: 'טיול בטבע', activity_type: 'hike' },
  ])
})

test.describe('the lists on the profile', () => {
  const labels = async (server: Server) => (await saved(server))?.map(({ label }) => label)

  test.beforeEach(async ({ server }) => {
    await server.door('PATCH /users/guest', { interests: { activity: ['chess', 'coffee'] } })
  })

  test('a deleted tag stays away, also when the user leaves before the server answers', async ({
    openAs,
    server,
  }) => {
    const page = await openAs('guest', '/profile')
    await page.getByRole('button', { name: 'My activities: Edit' }).click()
    await server.fault({ on: INTERESTS, delay_ms: 1500 })
    await page.getByRole('button', { name: 'Remove chess' }).click()
    await page.getByRole('button', { name: 'Save' }).click()
    await page.goBack()

    await page.getByRole('button', { name: 'Add Walks' }).click() // while the profile still shows the old list
    await expect.poll(() => labels(server)).toEqual(['coffee', 'Walks'])
    await expect(page.getByText('chess')).toBeHidden()
  })

  test('a save that fails is told, also when its screen has been left', async ({ openAs, server }) => {
    const page = await openAs('guest', '/profile')
    await page.getByRole('button', { name: 'My activities: Edit' }).click()
    await server.fault({ on: INTERESTS, delay_ms: 1000, reply: { status: 500 } })
    await page.getByLabel('Add an activity').fill('poetry')
    await page.getByRole('button', { name: 'Save' }).click()
    await page.goBack()
    await expect(page.getByRole('alert')).toBeVisible()
  })

  test('what failed is over once it has worked', async ({ openAs, server }) => {
    const page = await openAs('guest', '/settings/activities')
    await server.fault({ on: INTERESTS, reply: { status: 500 } })
    await page.getByRole('button', { name: 'Remove chess' }).click()
    await page.getByRole('button', { name: 'Save' }).click()
    const failure = page.getByText('Something went wrong')
    await expect(failure).toBeVisible()
    await page.getByRole('button', { name: 'Save' }).click()
    await expect(page).toHaveURL('/')
    await expect(failure).toBeHidden({ timeout: 2000 }) // before it goes by itself
  })

  test('a list that is late takes nothing away that was added meanwhile', async ({ openAs, server }) => {
    const page = await openAs('guest', '/profile')
    await page.getByRole('button', { name: 'Topics I love to talk about: + Add' }).click()
    await page.getByRole('button', { name: 'Add Music' }).click()
    await expect(page.getByRole('button', { name: 'Remove Music' })).toBeVisible()
    const late = page.waitForResponse(/interests\?kind=activity/)
    await page.route(
      /interests\?kind=activity/,
      async route => {
        const asAsked = await route.fetch()
        await new Promise(resolve => setTimeout(resolve, 1500))
        await route.fulfill({ response: asAsked })
      },
      { times: 1 },
    )
    await page.goBack()
    await page.getByRole('button', { name: 'Add Walks' }).click()
    await late
    await expect(page.getByRole('button', { name: 'Add Walks' })).toBeHidden()
    await page.getByRole('button', { name: 'Add Running' }).click()
    await expect.poll(() => labels(server)).toEqual(['chess', 'coffee', 'Walks', 'Running'])
  })

  test('"none yet" is said only after an answer, and a list that failed comes by itself', async ({
    openAs,
    server,
  }) => {
    await server.fault({ on: 'GET /profiles/me/interests', reply: { status: 500 }, times: 0 })
    const page = await openAs('guest', '/profile')
    await expect.poll(() => server.calls('?path=/profiles/me/interests')).toHaveLength(2)
    await expect(page.getByText('Daniel').first()).toBeVisible()
    await expect(page.getByText(/^No activities yet/)).toHaveCount(0)

    await page.getByRole('button', { name: 'My activities: Edit' }).click()
    await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible()
    await server.door('DELETE /faults')
    await leaveAndReturn(page)
    await expect(page.getByRole('button', { name: 'Remove chess' })).toBeVisible()
    await page.goBack()
    await expect(page.getByText('chess')).toBeVisible()
  })

  test('what another phone has added meanwhile is there, and outlives a save', async ({ openAs, server }) => {
    const page = await openAs('guest', '/settings/activities')
    await page.getByRole('button', { name: 'Remove chess' }).click()
    await page.getByLabel('Add an activity').fill('poetry')
    await page.getByRole('button', { name: 'Add', exact: true }).click()
    await leaveAndReturn(page, () =>
      server.door('PATCH /users/guest', { interests: { activity: ['chess', 'coffee', 'salsa'] } }),
    )
    await expect(page.getByRole('button', { name: 'Remove salsa' })).toBeVisible()
    await page.getByRole('button', { name: 'Save' }).click()
    await expect.poll(() => labels(server)).toEqual(['coffee', 'salsa', 'poetry'])
  })

  test('a tag that waits for an earlier save never reaches the next user', async ({ openAs, server }) => {
    const page = await openAs('guest', '/profile')
    await page.getByRole('button', { name: 'My activities: Edit' }).click()
    const release = await holdBack(page, /me\/interests$/)
    await page.getByRole('button', { name: 'Remove chess' }).click()
    await page.getByRole('button', { name: 'Save' }).click()
    await page.goBack()
    await page.getByRole('button', { name: 'Add Walks' }).click()
    await handOver(page, server, 'guest', 'host')
    const late = page.waitForResponse(/me\/interests$/)
    release()
    await late

    await page.getByRole('button', { name: 'Menu and profile' }).click()
    await page.getByRole('menuitem', { name: 'Profile' }).click()
    await page.getByRole('button', { name: /^My activities: / }).click()
    await page.getByLabel('Add an activity').fill('poetry')
    await page.getByRole('button', { name: 'Add', exact: true }).click()
    await page.getByRole('button', { name: 'Save' }).click() // and this one waits for nobody
    await expect.poll(() => labels(server)).toContain('poetry')
    const ofHost = await server.calls('?user=host&path=/profiles/me/interests')
    expect(ofHost.filter(({ on }) => on === INTERESTS)).toHaveLength(1)
  })

  test('the weekly check-in confirms a list that has not changed', async ({ openAs, server }) => {
    const page = await openAs('guest', '/check-in')
    await page.getByRole('button', { name: 'Nothing changed' }).click()
    await expect(page).toHaveURL('/')
    expect(await labels(server)).toEqual(['chess', 'coffee'])
  })
})
