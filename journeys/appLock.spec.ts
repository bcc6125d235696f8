import type { Page } from '@playwright/test'
import { expect, leaveAndReturn, test } from './test.ts'

const LOCKED = 'Mevrando is locked'

/** What the phone's owner answers, one prompt after the other. */
const answer = (page: Page, ...answers: string[]) =>
  page.evaluate(next => __platform.set('localAuth', { answers: next }), answers)

/** Whatever lies at the middle of the screen belongs to the lock. */
const isHidden = (page: Page) =>
  page.evaluate(
    text =>
      document.elementFromPoint(195, 300)?.closest('[role=dialog]')?.getAttribute('aria-label') === text,
    LOCKED,
  )

test('the lock covers an open window too, and stays over a restart until the owner is there', async ({
  page,
  openAs,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await openAs('guest', '/settings/app-lock')
  await page.getByRole('switch', { name: 'Require Face ID / fingerprint to open Mevrando' }).click()
  await page.getByRole('radio', { name: 'Immediately' }).click()
  await expect(page.getByRole('radio', { name: 'Immediately' })).toBeChecked()

  await page.goto('/settings')
  await page.getByRole('button', { name: 'Delete account' }).click()
  await page.getByRole('button', { name: 'Yes, delete my account' }).click()
  const code = page.getByLabel('Verification code')
  await code.pressSequentially('123')
  await answer(page, 'user_cancel')
  await leaveAndReturn(page)
  await expect(page.getByText(LOCKED).last()).toBeVisible()
  expect(await isHidden(page)).toBe(true)
  await page.keyboard.press('Escape')
  await expect(code).toBeVisible()
  await page.getByRole('button', { name: 'Unlock' }).last().click()
  await expect(page.getByText(LOCKED)).toHaveCount(0)
  await expect(code).toHaveValue('123')

  await answer(page, 'user_cancel')
  await page.reload()
  await expect(page.getByText(LOCKED)).toBeVisible()
  await page.getByRole('button', { name: 'Unlock' }).click()
  await expect(page.getByText(LOCKED)).toBeHidden()
  await expect(page.getByRole('button', { name: 'Delete account' })).toBeVisible()
})

test('after three failures one can sign out, and the lock is still on for the next to sign in', async ({
  page,
  openAs,
}) => {
  await page.addInitScript(() => {
    const failed = 'user_cancel'
    globalThis.__platformPreset = { localAuth: { answers: [failed, 'system_cancel', failed, failed] } }
    localStorage.setItem('insecure-dev-only:mevra.appLock', '{"enabled":true,"lockAfterSeconds":60}')
  })
  await openAs('guest')
  const unlock = page.getByRole('button', { name: 'Unlock' })
  for (let attempt = 0; attempt < 3; attempt++) {
    await expect(page.getByText('You can sign out')).toBeHidden()
    await unlock.click()
  }
  await page.getByRole('button', { name: 'Sign out' }).click()
  await expect(page.getByRole('button', { name: 'Get started' })).toBeVisible()
  expect(await page.evaluate(() => localStorage.getItem('insecure-dev-only:mevra.appLock'))).toContain('true')
})
