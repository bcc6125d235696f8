import type { Page } from '@playwright/test'
import { acceptTerms, another, codeOf } from './signingIn.ts'
import { expect, onceRead, test } from './test.ts'

const field = (page: Page) => page.getByLabel('Verification code')
const verify = (page: Page) => page.getByRole('button', { name: 'Verify', exact: true })

test('signing out everywhere: closed, then confirmed after a wrong code', async ({
  page,
  server,
  openAs,
}) => {
  await openAs('guest', '/settings/sessions')
  const leave = page.getByRole('button', { name: 'Sign out of all devices' })
  const signOutEverywhere = async () => {
    await leave.click()
    await page.getByRole('button', { name: 'Tap again to sign out everywhere' }).click(onceRead)
  }
  await signOutEverywhere()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect(field(page)).toBeHidden()
  await expect(leave).toBeEnabled()
  await expect(page.getByRole('alert')).toBeHidden()

  await signOutEverywhere() // too soon for another code, and the first one still holds
  await expect(page.getByText(/^New code available in/)).toBeVisible()
  const code = await codeOf(server, 'guest', 'step_up')
  await field(page).fill(another(code))
  await verify(page).click()
  await expect(page.getByText('That code is incorrect.')).toBeVisible()
  await expect(page.getByText('Incorrect code. 4 attempts remaining.')).toBeVisible()
  await expect(field(page)).toHaveValue('')

  await field(page).fill(`${code.slice(0, 3)}-${code.slice(3)}`)
  await field(page).press('Enter')
  await expect(page.getByRole('button', { name: 'Get started' })).toBeVisible()
})

test('a code that was not sent or has expired is replaced, and five wrong ones lock the question', async ({
  page,
  server,
  openAs,
}) => {
  await openAs('guest', '/settings')
  await server.fault({ on: 'POST /users/me/step-up/request', reply: { status: 500 } })
  await page.getByRole('button', { name: 'Delete account' }).click()
  await page.getByRole('button', { name: 'Yes, delete my account' }).click()
  await expect(page.getByText('Something went wrong. Please try again.')).toBeVisible()
  await page.getByRole('button', { name: 'Send a new code' }).click()
  await expect(page.getByText(/^New code available in/)).toBeVisible()
  await server.door('POST /clock', { advance_ms: 601_000 })
  await field(page).fill(await codeOf(server, 'guest', 'step_up'))
  await verify(page).click()
  await expect(page.getByText('This code has expired.')).toBeVisible()
  await page.getByRole('button', { name: 'Send a new code' }).click()
  await expect(page.getByText('We sent you a new code.')).toBeVisible()

  for (let attempt = 0; attempt < 5; attempt++) {
    await field(page).fill(another(await codeOf(server, 'guest', 'step_up')))
    await verify(page).click()
    await expect(field(page)).toHaveValue('')
  }
  await expect(page.getByText(/^Too many incorrect attempts. Try again in/)).toBeVisible()
  await expect(field(page)).not.toBeEditable()
})

test('only an authenticator is opened, whatever link the server sends', async ({ openAs, server }) => {
  const page = await openAs('guest', '/settings/two-step')
  const setUp = async (otpauth_url: string) => {
    const body = { secret: 'JBSWY3DPEHPK3PXP', otpauth_url }
    await server.fault({ on: 'POST /users/me/mfa/totp/begin', reply: { status: 200, body } })
    await page.getByRole('button', { name: 'Set up an authenticator app' }).click()
    await expect(page.getByText('JBSW Y3DP EHPK 3PXP')).toBeVisible()
  }
  const open = page.getByRole('button', { name: 'Open in the authenticator app' })
  await setUp('otpauth://totp/Mevrando:guest?secret=JBSWY3DPEHPK3PXP')
  await expect(open).toBeVisible()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await setUp('https://example.org/prize')
  await expect(open).toHaveCount(0)
})

test('who is too young confirms the deletion too, while the account is still being set up', async ({
  page,
  server,
}) => {
  await page.addInitScript(() => {
    globalThis.__platformPreset = {
      build: { lacks: [] },
      googleSignIn: { answer: { type: 'success', idToken: 'dev:young@dev.test' } },
    }
  })
  await server.fault({ on: 'POST /profiles', reply: { status: 400, body: { error: 'age_not_eligible' } } })
  await page.goto('/sign-in')
  await acceptTerms(page)
  await page.getByRole('button', { name: 'Continue with Google' }).click()
  for (const name of ['Day', 'Month', 'Year']) await page.getByRole('slider', { name }).click()
  await page.getByRole('radio', { name: 'Female', exact: true }).click()
  await page.getByRole('button', { name: 'Finish' }).click()

  await page.getByRole('button', { name: 'Sign out and delete the account' }).click()
  await expect(page.getByText(/^New code available in/)).toBeVisible()
  await field(page).fill(await codeOf(server, 'young@dev.test', 'step_up'))
  await verify(page).click()
  await expect(page.getByText('Your account will be permanently deleted on')).toBeVisible()
})
