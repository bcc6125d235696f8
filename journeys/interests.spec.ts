import type { Page } from '@playwright/test'
import type { SignInReply } from '../src/services/records/account.ts'
import type { ActivityQr } from '../src/services/records/activities.ts'
import { expect, type Server, test } from './test.ts'

type Tag = { label: string; activity_type: string | null }

const INTERESTS = 'PUT /profiles/me/interests'

test.beforeEach(async ({ page }) => {
  // "Don't miss a thing" has been answered, and covers nothing
  const snoozed = JSON.stringify({ notifications: Number.MAX_SAFE_INTEGER })
  await page.addInitScript(text => localStorage.setItem('mevra.permissionPrimer', text), snoozed)
})

/** What the app has saved, the last list of each kind. */
async function saved(server: Server, user: string): Promise<Record<string, Tag[]>> {
  const calls = await server.calls(`?user=${user}`)
  const bodies = calls.filter(({ on }) => on === INTERESTS).map(({ body }) => body)
  return Object.fromEntries(
    (bodies as { kind: string; interests: Tag[] }[]).map(({ kind, interests }) => [kind, interests]),
  )
}

async function signUp(page: Page): Promise<void> {
  await page.getByRole('checkbox', { name: 'I declare that I am 18 or older' }).click()
  await page.getByRole('checkbox', { name: 'I accept the Terms of Service' }).click()
  await page.getByRole('button', { name: 'Accept and continue' }).click()
  await page.getByRole('button', { name: 'newcomer' }).click()

  await page.getByLabel('Display name').fill('Noa')
  for (const wheel of ['Day', 'Month', 'Year']) await page.getByRole('slider', { name: wheel }).click()
  await page.getByRole('radio', { name: 'Female' }).click()
  await page.getByRole('button', { name: 'Finish' }).click()
}

test('a new user picks three activities and a topic, and comes to the tabs', async ({ page, server }) => {
  await page.goto('/sign-in')
  await signUp(page)

  await expect(page.getByText('Step 3 of 4')).toBeVisible()
  const goOn = page.getByRole('button', { name: 'Continue' })
  await page.getByRole('button', { name: 'Add Hot chocolate' }).click()
  await page.getByLabel('Add an activity').fill('chess')
  await page.getByLabel('Add an activity').press('Enter')
  await expect(page.getByText('Pick at least 3 to continue (2/3)')).toBeVisible()
  await expect(goOn).toBeDisabled()
  await page.getByRole('button', { name: 'Add Beer' }).click()
  await goOn.click()

  await expect(page.getByText('Step 4 of 4')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Finish' })).toBeDisabled()
  await page.getByLabel('Add a topic to avoid').fill('politics')
  await page.getByLabel('Add a topic to avoid').press('Enter')
  await page.getByRole('button', { name: 'Finish' }).click()

  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await expect(page).toHaveURL('/')
  expect(await saved(server, 'newcomer')).toEqual({
    activity: [
      { label: 'Hot chocolate', activity_type: 'hot_chocolate' },
      { label: 'chess', activity_type: null },
      { label: 'Beer', activity_type: 'beer' },
    ],
    topic_avoid: [{ label: 'politics', activity_type: null }],
  })
})

test('whoever comes through an invitation reads what it is to, and needs no steps', async ({
  page,
  server,
}) => {
  const { ids } = await server.door<{ ids: Record<string, string> }>('POST', '/reset', {})
  const host = await server.door<SignInReply>('POST', '/sign-in', { user: 'host' })
  const reply = await fetch(`${server.url}/api/v1/intents/${ids.hike}/qr`, {
    headers: { Authorization: `Bearer ${host.token}` },
  })
  const { code } = (await reply.json()) as ActivityQr

  await page.goto(`/a/${code}`)
  await expect(page.getByText('Hike')).toBeVisible()
  await expect(page.getByText('Sign in to join')).toBeVisible()
  await page.getByRole('button', { name: 'Get started' }).click()
  await signUp(page)
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
})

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
  await line.fill('שחמט, בירה או טיול בטבע')
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await page.getByRole('button', { name: 'Remove coffee' }).click()
  await page.getByRole('button', { name: 'Save' }).click()

  await expect(page).toHaveURL('/')
  expect((await saved(server, 'guest')).activity).toEqual([
    { label: 'running', activity_type: 'running' },
    { label: 'salsa', activity_type: 'dancing' },
    { label: 'שחמט', activity_type: null },
    { label: 'בירה', activity_type: 'beer' },
    { label: 'טיול בטבע', activity_type: 'hike' },
  ])
})

test.describe('the lists on the profile', () => {
  const labels = async (server: Server) => (await saved(server, 'guest')).activity?.map(({ label }) => label)

  test.beforeEach(async ({ server }) => {
    await server.door('PATCH', '/users/guest', { interests: { activity: ['chess', 'coffee'] } })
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

    await expect(page.getByText('chess')).toBeHidden()
    await page.getByRole('button', { name: 'Add Walks' }).click()
    await expect.poll(() => labels(server)).toEqual(['coffee', 'Walks'])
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

  test('the weekly check-in confirms a list that has not changed', async ({ openAs, server }) => {
    const page = await openAs('guest', '/check-in')
    await page.getByRole('button', { name: 'Nothing changed' }).click()
    await expect(page).toHaveURL('/')
    expect(await labels(server)).toEqual(['chess', 'coffee'])
  })
})
