import type { Page } from '@playwright/test'
import { expect, type Server } from './test.ts'

type Kind = 'sign_in' | 'mfa' | 'step_up'

/** The last one that was sent, or what an authenticator shows now. */
export async function codeOf(server: Server, user: string, kind: Kind): Promise<string> {
  const call = `GET /codes?user=${encodeURIComponent(user)}`
  let code: string | undefined
  await expect(async () => {
    const { codes } = await server.door<{ codes: { kind: Kind; code: string }[] }>(call)
    code = codes.find(sent => sent.kind === kind)?.code
    expect(code, `a ${kind} code for ${user}`).toBeDefined() // it may still be on its way
  }).toPass()
  return code!
}

export const another = (code: string) => (code === '111111' ? '222222' : '111111')

export async function acceptTerms(page: Page): Promise<void> {
  const accept = page.getByRole('button', { name: 'Accept and continue' })
  await page.getByRole('checkbox', { name: 'I declare that I am 18 or older' }).click()
  await expect(accept).toBeDisabled()
  await page.getByRole('checkbox', { name: 'I accept the Terms of Service' }).click()
  await accept.click()
  await expect(accept).toBeHidden() // as it goes, its window takes the focus back
}

export async function askForCode(page: Page, email: string): Promise<void> {
  await expect(page.getByText('Enter the code')).toBeHidden() // one may just be coming back from there
  await page.getByLabel('Email address').fill(email)
  await page.getByRole('button', { name: 'Send code' }).click()
  await expect(page.getByText('Enter the code')).toBeVisible()
}

export async function signInByCode(page: Page, server: Server, email: string): Promise<void> {
  await askForCode(page, email)
  await page.getByLabel('Verification code').fill(await codeOf(server, email, 'sign_in'))
}

/** With one of the sample people that the sign-in screen offers. */
export async function signInAs(page: Page, user: string): Promise<void> {
  await acceptTerms(page)
  await page.getByRole('button', { name: user, exact: true }).click()
}

/** The server ends the session of the one, and the other signs in on the same phone. */
export async function handOver(page: Page, server: Server, from: string, to: string): Promise<void> {
  await server.door('POST /sockets/close', { user: from, revoke: true })
  await page.getByRole('button', { name: 'Get started' }).click()
  await signInAs(page, to)
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
}

/** The server sends nobody two codes in a row. */
export const waitForNextCode = (server: Server) => server.door('POST /clock', { advance_ms: 31_000 })
