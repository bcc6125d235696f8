import { createHash } from 'node:crypto'
import type { Page } from '@playwright/test'
import { inspectPicture, plainPng } from '../devserver/core/picture.ts'
import { acceptTerms, handOver } from './signingIn.ts'
import { expect, holdBack, leaveAndReturn, type Server, test } from './test.ts'

test.use({ timezoneId: 'Asia/Jerusalem' }) // tells the country of a phone number that names none

/** Signs in with an account of Google's that the app has never seen. */
async function signUp(page: Page, path = '/'): Promise<void> {
  await page.addInitScript(() => {
    globalThis.__platformPreset = {
      ...globalThis.__platformPreset,
      build: { lacks: [] },
      googleSignIn: { answer: { type: 'success', idToken: 'dev:maria+magdalena.long@dev.test' } },
    }
  })
  await page.goto(path)
  await page.getByRole('button', { name: 'Get started' }).dblclick() // opens one screen all the same
  await acceptTerms(page)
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
  await expect(page.getByRole('button', { name: 'Done' })).toBeVisible() // it pushes down what is below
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

/** Whether the phone still keeps a file of the app's. */
async function isThere(page: Page, file: string): Promise<boolean> {
  return page.evaluate(
    uri =>
      fetch(uri).then(
        () => true,
        () => false,
      ),
    file,
  )
}

async function sent(server: Server, call: string): Promise<unknown[]> {
  return (await server.calls()).filter(({ on }) => on === call).map(({ body }) => body)
}

test('a new account: from the welcome screen to the tabs', async ({ page, server }) => {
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

  await expect(page.getByText('Step 3 of 4')).toBeVisible()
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

  const goOn = page.getByRole('button', { name: 'Continue' })
  await page.getByRole('button', { name: 'Add Hot chocolate' }).click()
  await page.getByLabel('Add an activity').fill('chess')
  await page.getByLabel('Add an activity').press('Enter')
  await expect(page.getByText('Pick at least 3 to continue (2/3)')).toBeVisible()
  await expect(goOn).toBeDisabled()
  await page.getByRole('button', { name: 'Add Beer' }).click()
  await goOn.click()

  await expect(page.getByText('Step 4 of 4')).toBeVisible()
  await expect(finish).toBeDisabled()
  await page.getByLabel('Add a topic to avoid').fill('politics')
  await finish.click() // typed is enough
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await expect(page).toHaveURL('/')
  expect(await sent(server, 'PUT /profiles/me/interests')).toEqual([
    {
      kind: 'activity',
      interests: [
        { label: 'Hot chocolate', activity_type: 'hot_chocolate' },
        { label: 'chess', activity_type: null },
        { label: 'Beer', activity_type: 'beer' },
      ],
    },
    { kind: 'topic_avoid', interests: [{ label: 'politics', activity_type: null }] },
  ])
})

test('a birth date can be set with the keyboard, in as many steps as there are wheels', async ({ page }) => {
  await signUp(page)
  await page.getByLabel('Phone number (optional)').focus()
  for (const [wheel, key] of [
    ['Day', 'ArrowDown'],
    ['Month', 'ArrowDown'],
    ['Year', 'ArrowUp'],
  ] as const) {
    await page.keyboard.press('Tab')
    await expect(page.getByRole('slider', { name: wheel })).toBeFocused()
    await page.keyboard.press(key)
  }
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Done' })).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(page.getByText(`2 · Feb · ${new Date().getFullYear() - 39}`)).toBeVisible()
})

test('a new account that comes through an invitation needs no steps', async ({ page, server }) => {
  await signUp(page, `/a/${await server.shareCode('hike')}`)
  await fillIn(page)
  await page.getByRole('button', { name: 'Finish' }).click()
  await expect(page).toHaveURL(`/activity/${server.ids.hike}`)
  expect(await sent(server, 'PUT /profiles/me/interests')).toEqual([{ kind: 'activity', interests: [] }])
})

test('who goes back while something is being saved is left there', async ({ page, server }) => {
  await signUp(page)
  await fillIn(page)
  await server.fault({ on: 'POST /profiles/me/avatar/google', delay_ms: 1000 })
  const photo = page.waitForResponse(/avatar\/google/)
  await page.getByRole('button', { name: 'Finish' }).click()
  await page.goBack()
  await photo
  await page.getByRole('button', { name: 'Get started' }).click()

  await fillIn(page)
  await page.getByRole('button', { name: 'Finish' }).click()
  for (const idea of ['Coffee', 'Beer', 'Hike']) {
    await page.getByRole('button', { name: `Add ${idea}` }).click()
  }
  await server.fault({ on: 'PUT /profiles/me/interests', delay_ms: 1000 })
  const interests = page.waitForResponse(/me\/interests/)
  await page.getByRole('button', { name: 'Continue' }).click()
  await expect(page.getByRole('button', { name: 'Add Running' })).toBeDisabled() // it would not be saved
  await page.goBack()
  await interests
  await page.getByLabel('Display name').fill('Maria')
  await page.getByRole('button', { name: 'Finish' }).click()
  await expect(page.getByText('Step 3 of 4')).toBeVisible()
})

test('a photo that is refused is told on the next screen, and Back leads to another try', async ({
  page,
  server,
}) => {
  await signUp(page)
  await pickPhoto(page, 100, 100)
  const file = await page.locator('img[src^="blob:"]').getAttribute('src')
  await fillIn(page)
  await page.getByRole('button', { name: 'Finish' }).click()
  await expect(page.getByText('What do you like to do?')).toBeVisible()
  await expect(page.getByText('Add photo: The image is too small (at least 128×128).')).toBeVisible()

  await page.goBack()
  expect(await isThere(page, file!)).toBe(true)
  await page.getByRole('button', { name: 'Change photo' }).first().click()
  await page.getByRole('button', { name: 'Remove photo' }).click()
  expect(await isThere(page, file!)).toBe(false)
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

test('an edited profile sends what changed, and nothing else', async ({ openAs, server }) => {
  const page = await openAs('guest', '/profile-edit')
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

test('a profile whose reply gets lost is saved, and the form closes', async ({ openAs, server }) => {
  const page = await openAs('guest', '/profile-edit')
  await page.getByLabel('Last name (optional)').fill('Levy')
  await server.fault({ on: 'PATCH /profiles/me', cut: 'after' })
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await expect(page.getByRole('alert')).toHaveCount(0)
})

test('what is being saved stays as it was sent, opens again after a failure, and is shown once it is there', async ({
  openAs,
  server,
}) => {
  await server.door('PATCH /users/guest', { profile: { marital_status: 'married' } })
  const page = await openAs('guest', '/profile')
  await page.getByRole('button', { name: 'Edit profile' }).click()
  await page.getByLabel('Display name').fill('Dan')
  await page.getByRole('button', { name: '+ Add a child' }).click()
  await page.getByLabel('Child 1 age').fill('3')
  await server.fault({ on: 'PATCH /profiles/me', delay_ms: 1500, reply: { status: 500 } })
  const save = page.getByRole('button', { name: 'Save' })
  await save.click()
  await expect(page.getByLabel('Display name')).not.toBeEditable()
  await expect(page.getByLabel('Child 1 age')).not.toBeEditable()
  for (const name of ['+ Add a child', 'Remove child 1', 'Add photo']) {
    await expect(page.getByRole('button', { name }).first()).toBeDisabled()
  }
  await expect(page.getByRole('radio', { name: 'Single' })).toBeDisabled()
  await expect(page.getByRole('alert')).toBeVisible()
  await expect(page.getByRole('radio', { name: 'Single' })).toBeEnabled()

  await page.getByLabel('Display name').fill('Danny')
  await server.fault({ on: 'PATCH /profiles/me', delay_ms: 1500 })
  await save.click()
  await page.goBack()
  await expect(page.getByText('Daniel').first()).toBeVisible()
  await expect(page.getByText('Danny').first()).toBeVisible()
})

test('what was typed is still there after another screen, beside what another phone has changed', async ({
  openAs,
  server,
}) => {
  await server.door('PATCH /users/guest', { profile: { marital_status: 'married' } })
  const page = await openAs('guest', '/profile-edit')
  await page.getByLabel('Last name (optional)').fill('Levy')
  await page.getByRole('button', { name: '+ Add a child' }).click()
  await page.getByLabel('Child 1 age').fill('3')
  await page.evaluate(() =>
    __platform.emit('notifications', 'tap', { id: 't', data: { type: 'policy:warning' } }),
  )
  await expect(page).toHaveURL('/legal/terms')
  await server.door('PATCH /users/guest', { profile: { display_name: 'Dan' } })
  await page.goBack()
  await leaveAndReturn(page) // what was read a moment ago counts no more
  await expect(page.getByLabel('Display name')).toHaveValue('Dan')
  await expect(page.getByLabel('Last name (optional)')).toHaveValue('Levy')
  await expect(page.getByLabel('Child 1 age')).toHaveValue('3')
})

test('the children of one user are never saved for the next', async ({ openAs, server }) => {
  const page = await openAs('guest', '/profile-edit')
  await page.getByLabel('Last name (optional)').fill('Levy')
  await page.getByRole('radio', { name: 'Married' }).click()
  await page.getByRole('button', { name: '+ Add a child' }).click()
  await page.getByLabel('Child 1 age').fill('3')
  const release = await holdBack(page, /profiles\/me$/)
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.poll(() => sent(server, 'PATCH /profiles/me')).toHaveLength(1)
  await handOver(page, server, 'guest', 'host')
  const late = page.waitForResponse(/profiles\/me$/)
  release()
  await late
  await page.getByRole('button', { name: 'Menu and profile' }).click()
  await page.getByRole('menuitem', { name: 'Profile' }).click()
  await expect(page.getByRole('button', { name: /^My activities: / })).toBeVisible()
  expect(await sent(server, 'PUT /profiles/me/children')).toEqual([])
})

test('a profile that could not be read can be edited after another try', async ({ openAs, server }) => {
  await server.door('PATCH /users/guest', { profile: { marital_status: 'married' } })
  for (const on of ['GET /profiles/me', 'GET /profiles/me/children']) {
    await server.fault({ on, reply: { status: 500 }, times: 0 })
  }
  const page = await openAs('guest', '/profile-edit')
  const retry = page.getByRole('button', { name: 'Try again' })
  await expect(retry).toBeVisible()
  await server.door('DELETE /faults')
  await retry.click()
  await expect(page.getByLabel('Display name')).toHaveValue('Daniel')
  await expect(page.getByRole('button', { name: '+ Add a child' })).toBeEnabled()
})

test('a photo is cut to a square of 512, saved at once, and not kept', async ({ page, openAs, server }) => {
  await page.addInitScript(() => {
    const create = URL.createObjectURL.bind(URL)
    URL.createObjectURL = file => {
      const uri = create(file)
      Object.assign(globalThis, { newestFile: uri })
      return uri
    }
  })
  await openAs('guest', '/profile-edit')
  await pickPhoto(page, 1000, 600)
  await expect
    .poll(async () => (await server.calls('?path=/profiles/me/avatar')).map(({ status }) => status))
    .toEqual([200])
  await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled()
  const src = await page.locator('img[src*="/media/photos/"]').first().getAttribute('src')
  const photo = await fetch(new URL(src!, server.url))
  const data = Buffer.from(await photo.arrayBuffer())
  expect(inspectPicture(data)).toMatchObject({ type: 'image/jpeg', width: 512, height: 512 })
  const file = await page.evaluate(() => String(Reflect.get(globalThis, 'newestFile')))
  expect(file).toMatch(/^blob:/)
  expect(await isThere(page, file)).toBe(false)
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
