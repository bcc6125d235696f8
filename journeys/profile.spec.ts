import { createHash } from 'node:crypto'
import type { Page } from '@playwright/test'
import { inspectPicture, plainPng } from '../devserver/core/picture.ts'
import { expect, type Server, test } from './test.ts'

/** Signs in with an account of Google's that the app has never seen. */
async function signUp(page: Page, email = 'maria+magdalena.long@dev.test'): Promise<void> {
  await page.addInitScript(idToken => {
    globalThis.__platformPreset = {
      ...globalThis.__platformPreset,
      build: { lacks: [] },
      googleSignIn: { answer: { type: 'success', idToken } },
    }
  }, `dev:${email}`)
  await page.goto('/sign-in')
  await page.getByRole('checkbox', { name: 'I declare that I am 18 or older' }).click()
  await page.getByRole('checkbox', { name: 'I accept the Terms of Service' }).click()
  await page.getByRole('button', { name: 'Accept and continue' }).click()
  await page.getByRole('button', { name: 'Continue with Google' }).click()
  await expect(page.getByText('Create your profile')).toBeVisible()
}

async function turnWheel(page: Page, name: string, rows: number): Promise<void> {
  await page.getByRole('slider', { name }).hover()
  await page.mouse.wheel(0, rows * 56)
}

async function fillIn(page: Page, yearsBack = 0): Promise<void> {
  await turnWheel(page, 'Day', 6)
  await page.getByText('Feb', { exact: true }).click()
  if (yearsBack) await turnWheel(page, 'Year', yearsBack)
  else await page.getByRole('slider', { name: 'Year' }).click()
  await page.getByRole('radio', { name: 'Female', exact: true }).click()
}

async function pickPhoto(page: Page, width: number, height: number): Promise<void> {
  const button = page.getByRole('button', { name: /^(Add|Change) photo$/ })
  await button.first().click()
  const chooser = page.waitForEvent('filechooser')
  await button.last().click()
  const buffer = plainPng(width, height, [40, 120, 90])
  await (await chooser).setFiles({ name: 'me.png', mimeType: 'image/png', buffer })
}

/** The profile of somebody whom the app has nothing left to ask. */
async function editProfile(page: Page, openAs: (user: string, path: string) => Promise<Page>): Promise<void> {
  await page.addInitScript(() => {
    const permission = { granted: true, canAskAgain: true, answer: true }
    globalThis.__platformPreset = { notifications: { permission } }
  })
  await openAs('guest', '/profile-edit')
  await expect(page.getByLabel('Display name')).toHaveValue('Daniel')
}

async function sent(server: Server, call: string): Promise<unknown[]> {
  return (await server.calls()).filter(({ on }) => on === call).map(({ body }) => body)
}

test('a new account: the name is cleaned, and what is missing is named until it is there', async ({
  page,
  server,
}) => {
  await signUp(page)
  await expect(page.getByLabel('Display name')).toHaveValue('Mariamagdale')
  const finish = page.getByRole('button', { name: 'Finish' })
  await expect(page.getByText('To finish, add: birth date, gender')).toBeVisible()
  await expect(finish).toBeDisabled()

  await turnWheel(page, 'Day', 6)
  await page.getByText('Feb', { exact: true }).click()
  await expect(page.getByText('Scroll or tap a day, month and year')).toBeVisible()
  await page.getByRole('slider', { name: 'Year' }).click() // where it stands is right
  await expect(page.getByText('To finish, add: gender')).toBeVisible()
  await page.getByRole('radio', { name: 'Female', exact: true }).click()

  await page.getByLabel('Phone number (optional)').fill('052-1')
  await finish.click()
  await expect(page.getByText('Invalid phone number').first()).toBeVisible()
  await page.getByLabel('Phone number (optional)').fill('052-1234567')
  await expect(page.getByText('+972521234567')).toBeVisible()
  await finish.click()
  await expect(page.getByText('What do you like to do?')).toBeVisible()

  expect(await sent(server, 'POST /profiles')).toEqual([
    {
      display_name: 'Mariamagdale',
      last_name: 'Google',
      phone: '052-1234567',
      birth_date: `${new Date().getFullYear() - 40}-02-07`,
      gender: 'female',
      languages: ['en'],
    },
  ])
  expect(await sent(server, 'POST /profiles/me/avatar/google')).toHaveLength(1)
})

test('a photo that is refused is told on the next screen, and Back leads to another try', async ({
  page,
  server,
}) => {
  await signUp(page)
  await pickPhoto(page, 100, 100)
  await fillIn(page)
  await page.getByRole('button', { name: 'Finish' }).click()
  await expect(page.getByText('What do you like to do?')).toBeVisible()
  await expect(page.getByText('The image is too small (at least 128×128).')).toBeVisible()

  await page.goBack()
  await page.getByRole('button', { name: 'Change photo' }).first().click()
  await page.getByRole('button', { name: 'Remove photo' }).click()
  await page.getByRole('button', { name: 'Finish' }).click()
  await expect(page.getByText('What do you like to do?')).toBeVisible()
  expect(await sent(server, 'DELETE /profiles/me/avatar')).toHaveLength(1)
})

test('too young: an account that could not be deleted is not left as if it were', async ({
  page,
  server,
}) => {
  await signUp(page)
  await fillIn(page, -30)
  await page.getByRole('button', { name: 'Finish' }).click()
  await expect(page.getByText('Mevrando is for people 18 and over')).toBeVisible()

  const erase = page.getByRole('button', { name: 'Sign out and delete the account' })
  await server.fault({ on: 'DELETE /users/me', reply: { status: 500 } })
  await erase.click()
  await expect(page.getByRole('alert')).toContainText('Something went wrong')
  const scheduled_deletion_at = new Date(Date.now() + 30 * 86_400_000).toISOString()
  await server.fault({ on: 'DELETE /users/me', reply: { status: 200, body: { scheduled_deletion_at } } })
  await erase.click()
  await expect(page.getByText('Sign in to Mevrando')).toBeVisible()
})

test('an edited profile sends what changed, and nothing else', async ({ page, openAs, server }) => {
  await editProfile(page, openAs)
  const save = page.getByRole('button', { name: 'Save' })
  await expect(save).toBeDisabled()
  await page.getByLabel('Last name (optional)').fill('')
  await page.getByRole('radio', { name: 'Married' }).click()
  for (const [i, age] of ['3', '1a2'].entries()) {
    await page.getByRole('button', { name: '+ Add a child' }).click()
    await page.getByLabel(`Child ${i + 1} age`).fill(age)
  }
  await save.click()
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  expect(await sent(server, 'PATCH /profiles/me')).toEqual([{ last_name: null, marital_status: 'married' }])
  expect(await sent(server, 'PUT /profiles/me/children')).toEqual([{ children: [{ age: 3 }, { age: 12 }] }])
})

test('a photo is cut to a square of 512 and saved at once', async ({ page, openAs, server }) => {
  await editProfile(page, openAs)
  await pickPhoto(page, 1000, 600)
  await expect
    .poll(async () => (await server.calls('?path=/profiles/me/avatar')).map(({ status }) => status))
    .toEqual([200])
  await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled()
  const src = await page.locator('img[src*="/media/photos/"]').first().getAttribute('src')
  const photo = await fetch(new URL(src!, server.url))
  const data = Buffer.from(await photo.arrayBuffer())
  expect(inspectPicture(data)).toMatchObject({ type: 'image/jpeg', width: 512, height: 512 })
})

test('only hashes of the address book leave the phone, and nothing of a contact with markup', async ({
  page,
  server,
}) => {
  await page.addInitScript(() => {
    globalThis.__platformPreset = {
      contacts: {
        permission: { granted: false, canAskAgain: true, answer: true },
        people: [
          { name: 'Noa', phones: [{ number: '050-123 4567' }], emails: [{ email: 'Host@dev.test' }] },
          { name: 'Noa at work', phones: [{ number: '+972 50 1234567' }], emails: [] },
          { name: '<b>Prize</b>', phones: [{ number: '052-7654321' }], emails: [{ email: 'x@dev.test' }] },
        ],
      },
    }
  })
  await server.fault({ on: 'GET /friends/phone', reply: { status: 200, body: { is_phone_verified: true } } })
  await signUp(page)
  await fillIn(page)
  await page.getByRole('button', { name: 'Finish' }).click()
  await page.getByRole('button', { name: 'Allow and find friends' }).click()
  await expect(page.getByText('What do you like to do?')).toBeVisible()

  const hash = (text: string) => createHash('sha256').update(text).digest('hex')
  expect(await sent(server, 'POST /contacts/sync')).toEqual([
    { phone_hashes: [hash('+972501234567')], email_hashes: [hash('host@dev.test')] },
  ])
})
