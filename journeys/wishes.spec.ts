import type { Page } from '@playwright/test'
import { expect, test } from './test.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const radio = (page: Page, name: string) => page.getByRole('radio', { name, exact: true })

test('who wants more of what is open tells one group, and stops looking', async ({ openAs, server }) => {
  await server.door('POST /seed', {
    groups: [{ key: 'crew', owner: 'guest', name: 'Beach crew', members: ['host'] }],
  })
  const page = await openAs('guest', '/create')
  await page.getByRole('tab', { name: 'Join something' }).click()
  await radio(page, 'Indoor').click()
  await radio(page, 'Coffee, 1 open').click()
  await expect(page.getByRole('heading', { name: 'Coffee', exact: true })).toBeVisible()
  await radio(page, 'Beach crew').click()
  await expect(page.getByText("Only the group's members see it, never where you are.")).toBeVisible()

  await server.fault({ on: 'POST /wishes', reply: { status: 409, body: { error: 'wish_limit' } } })
  await button(page, 'Let me know').click()
  await expect(page.getByText('Stop looking for one first.', { exact: false })).toBeVisible()
  await expect(radio(page, 'Beach crew')).toBeChecked() // for another try
  await button(page, 'Let me know').click()
  await expect(page).toHaveURL('/')
  await expect(
    page.getByText(/^Looking for Coffee for you · until \d\d:\d\d · Group Beach crew knows$/),
  ).toBeVisible()

  await page.mouse.wheel(0, 900)
  const until = page.getByText(/^Looking for Coffee/)
  await expect(until).not.toBeInViewport()
  await page.getByRole('tab', { name: 'I want to…' }).click()
  await page.getByRole('tab', { name: 'Join something' }).click()
  await radio(page, 'Indoor').click()
  await radio(page, 'Coffee, 1 open').click()
  await radio(page, '2 hours').click()
  await button(page, 'Let me know').click()
  await expect(page).toHaveURL('/')
  await expect(until).toBeInViewport() // or nothing would say that it has worked

  await button(page, 'Stop looking for Coffee').click()
  await expect(page.getByText('Looking for Coffee')).toHaveCount(0)
  await page.reload()
  await expect(page.getByRole('heading', { name: 'Happening near you' })).toBeVisible()
  await expect(page.getByText('Looking for Coffee')).toHaveCount(0)
})
