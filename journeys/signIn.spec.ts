import { acceptTerms, another, askForCode, codeOf, signInByCode, waitForNextCode } from './signingIn.ts'
import { expect, holdBack, test } from './test.ts'

test('a new user accepts the terms, mistypes the code once, and comes to the profile', async ({
  page,
  server,
}) => {
  const email = 'noa@dev.test'
  await page.goto('/sign-in')
  const isAdult = page.getByRole('checkbox', { name: 'I declare that I am 18 or older' })
  await isAdult.click()
  await page.getByRole('link', { name: 'Privacy Policy' }).press('Enter')
  await expect(page.getByRole('heading', { name: 'Privacy Policy' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(isAdult).toBeChecked()
  await page.keyboard.press('Escape') // only consent closes the terms
  await isAdult.click()
  await acceptTerms(page)
  await askForCode(page, email)
  const code = await codeOf(server, email, 'sign_in')
  const field = page.getByLabel('Verification code')

  await field.fill(another(code))
  await expect(page.getByText('Incorrect code. 4 attempts remaining.')).toBeVisible()
  await expect(field).toHaveValue('')
  await expect(field).toBeFocused()

  await field.pressSequentially(`${code.slice(0, 3)} ${code.slice(3)}`)
  await expect(page.getByText('Create your profile')).toBeVisible()
})

test('a link to the code screen agrees to nothing in the name of whoever opens it', async ({
  page,
  server,
}) => {
  await page.goto('/verify?email=noa%40dev.test&tos=1&resendIn=30')
  await expect(page.getByRole('button', { name: 'Accept and continue' })).toBeVisible()
  expect(await server.calls('?path=/auth/email/verify-otp')).toEqual([])
})

test('an address that is corrected while its code is on the way leads to no code for the old one', async ({
  page,
  server,
}) => {
  await page.goto('/sign-in')
  await acceptTerms(page)
  await server.fault({ on: 'POST /auth/email/request-otp', delay_ms: 1000 })
  const email = page.getByLabel('Email address')
  const send = page.getByRole('button', { name: 'Send code' })
  await email.fill('gust@dev.test')
  await send.click()
  await email.fill('guest@dev.test')
  await send.click()
  await expect(page).toHaveURL(/verify\?email=guest/)
})

test('a returning user signs in although the network failed once, and is still there after a restart', async ({
  page,
  server,
}) => {
  await page.goto('/sign-in')
  await acceptTerms(page)
  await server.fault({ on: 'POST /auth/email/verify-otp', cut: 'before' })
  await signInByCode(page, server, 'guest@dev.test')
  await expect(page.getByText("Can't reach the server.")).toBeVisible()
  await page.getByRole('button', { name: 'Verify' }).click() // the code is still there
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await page.reload()
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
})

test('a sign-in that is answered late takes the place of nobody who has signed in meanwhile', async ({
  page,
  server,
}) => {
  await page.goto('/sign-in')
  await acceptTerms(page)
  const release = await holdBack(page, /verify-otp/)
  await signInByCode(page, server, 'guest@dev.test')
  await page.getByRole('button', { name: 'Change email' }).click()
  await page.getByRole('button', { name: 'stranger', exact: true }).click()
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  const answer = page.waitForResponse(/verify-otp/)
  release()
  await answer
  await page.getByRole('button', { name: 'Menu and profile' }).click()
  await page.getByRole('menuitem', { name: 'Profile' }).click()
  await expect(page.getByText('stranger@dev.test')).toBeVisible()
})

test('an address that is new on a phone accepts the terms first, and Google is not asked twice', async ({
  page,
}) => {
  await page.addInitScript(() => {
    localStorage.setItem('mevra.device.consent', JSON.stringify({ somebody: '1.5.0' }))
    globalThis.__platformPreset = {
      build: { lacks: [] },
      googleSignIn: { answer: { type: 'success', idToken: 'dev:guest@dev.test' } },
    }
  })
  await page.goto('/sign-in')
  await page.getByRole('button', { name: 'Continue with Google' }).click()
  await acceptTerms(page)
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  const asked = await page.evaluate(
    () => __platform.calls.filter(({ facility }) => facility === 'googleSignIn').length,
  )
  expect(asked).toBe(1)
})

test('the second factor: a wrong code, back, and in with a recovery code', async ({ page, server }) => {
  const email = 'guest@dev.test'
  await server.door('PATCH /users/guest', { totp_secret: 'JBSWY3DPEHPK3PXP' })
  const right = await codeOf(server, 'guest', 'mfa')
  const { token } = await server.signIn('guest')
  const { body } = await server.call('POST /users/me/mfa/recovery-codes', { code: right }, token)
  const [recovery] = body.recovery_codes as string[]

  await page.goto('/sign-in')
  await acceptTerms(page)
  await signInByCode(page, server, email)
  const code = page.getByLabel('Code', { exact: true })
  await code.fill(another(right))
  await page.getByRole('button', { name: 'Verify' }).last().click()
  await expect(page.getByText('Incorrect code. 4 attempts left.')).toBeVisible()
  await page.getByRole('button', { name: 'Back' }).last().click()

  // the first code is used up, and the screen must let one ask for another
  await expect(page.getByLabel('Verification code')).toBeEditable()
  await page.getByRole('button', { name: 'Change email address' }).click()
  await waitForNextCode(server)
  await signInByCode(page, server, email)
  await code.fill(recovery!.toLowerCase())
  await page.getByRole('button', { name: 'Verify' }).last().click()
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
})

test('a deletion that is kept, also after a second factor, and then called off', async ({
  page,
  server,
  timezoneId,
}) => {
  const email = 'guest@dev.test'
  const { now } = await server.door<{ now: string }>('GET /clock')
  const date = new Date(Date.parse(now) + 5 * 86_400_000)
  await server.door('PATCH /users/guest', { deletion_at: date.toISOString() })

  await page.goto('/sign-in')
  await acceptTerms(page)
  await signInByCode(page, server, email)
  await page.getByRole('button', { name: 'No, keep the deletion' }).click()
  const day = date.toLocaleDateString('en', {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
    timeZone: timezoneId,
  })
  const notice = page.getByText(`permanently deleted on ${day}`)
  await expect(notice).toBeVisible()

  await server.door('PATCH /users/guest', { totp_secret: 'JBSWY3DPEHPK3PXP' })
  const signInByBoth = async () => {
    await waitForNextCode(server)
    await signInByCode(page, server, email)
    await page.getByLabel('Code', { exact: true }).fill(await codeOf(server, 'guest', 'mfa'))
    await page.getByRole('button', { name: 'Verify' }).last().click()
  }
  await signInByBoth()
  await page.getByRole('button', { name: 'No, keep the deletion' }).click()
  await expect(notice).toBeVisible()

  await signInByBoth()
  await page.getByRole('button', { name: 'Yes, cancel the deletion' }).click()
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
})
