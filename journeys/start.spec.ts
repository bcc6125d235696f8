import { expect, test } from './test.ts'

test('signed out, signed in, and the five tabs', async ({ page, server }) => {
  await server.calls()
  await page.goto('/')
  await expect(page.getByText('Welcome to Mevrando')).toBeVisible()

  await page.goto('/sign-in')
  await page.getByRole('checkbox').first().click()
  await page.getByRole('checkbox').nth(1).click()
  await page.getByRole('button', { name: 'Accept and continue' }).click()
  await page.getByRole('button', { name: 'guest' }).click()
  for (const tab of ['Nearby', 'I want to…', 'Activities', 'Chats', 'Friends']) {
    await expect(page.getByRole('tab', { name: tab })).toBeVisible()
  }
})
