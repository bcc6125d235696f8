import { acceptTerms, another, codeOf, signInByCode, waitForNextCode } from './signingIn.ts'
import { expect, holdBack, onceRead, test } from './test.ts'

test('a suspended user appeals, and sees at the next try that somebody is looking at it', async ({
  page,
  server,
}) => {
  await server.door('PATCH /users/guest', { suspended: { until: '2031-03-07T12:05:00Z' } })
  await page.goto('/sign-in')
  await acceptTerms(page)
  await server.fault({ on: 'GET /appeals/me', times: 2, reply: { status: 500 } })
  await signInByCode(page, server, 'guest@dev.test')

  const dialog = page.getByRole('dialog', { name: 'Your account is suspended' })
  await expect(dialog.getByText('March 7, 2031')).toBeVisible()
  await expect(dialog.getByText('No more appeals')).toBeHidden() // nobody knows yet
  const retry = dialog.getByRole('button', { name: 'Try again' })
  await retry.click()
  await expect(retry).toBeEnabled()
  for (const state of ['background', 'active'] as const) {
    await page.evaluate(state => __platform.set('appState', { state }), state) // it tries again by itself
  }
  const send = dialog.getByRole('button', { name: 'Send appeal' })
  const appeal = dialog.getByRole('textbox')
  await appeal.fill('   I did not ')
  await expect(dialog.getByText('9/1000')).toBeVisible()
  await expect(send).toBeDisabled()

  await appeal.fill('It was my brother, not me.')
  // with another text: the last one isn't told again so soon
  await server.fault({ on: 'POST /appeals', reply: { status: 429, body: { error: 'rate_limited' } } })
  await send.click()
  await expect(page.getByRole('alert')).toContainText('Too many requests')
  await expect(appeal).toHaveValue('It was my brother, not me.')
  await send.click()
  await expect(dialog.getByText("Appeal sent. We'll review it soon.")).toBeVisible()
  await expect(appeal).toBeHidden()

  const tryAgain = async () => {
    await dialog.getByRole('button', { name: 'Close', exact: true }).click()
    await page.getByRole('button', { name: 'Change email address' }).click()
    await waitForNextCode(server)
    await signInByCode(page, server, 'guest@dev.test')
  }
  await tryAgain()
  await expect(dialog.getByText('Your appeal is under review.')).toBeVisible()

  await server.fault({ on: 'GET /appeals/me', reply: { status: 401, body: { error: 'unauthorized' } } })
  await tryAgain()
  await expect(dialog.getByText('This page has expired.')).toBeVisible()
})

test('another device is signed out by a second press, and stays on the list when that fails', async ({
  openAs,
  server,
}) => {
  const other = await server.signIn('guest')
  const page = await openAs('guest', '/settings/sessions')
  const signOut = page.getByRole('button', { name: 'Sign out: Unknown device' })
  const confirm = page.getByRole('button', { name: 'Tap again to sign out: Unknown device' })

  await server.fault({ on: 'DELETE /users/me/sessions/*', reply: { status: 500 } })
  await signOut.dblclick() // asks, and confirms nothing
  await confirm.click(onceRead)
  await expect(page.getByRole('alert')).toBeVisible()
  await signOut.click()
  // only one question at a time
  await page.getByRole('button', { name: 'Sign out of all devices' }).click()
  await expect(page.getByRole('button', { name: 'Tap again to sign out everywhere' })).toBeVisible()
  await signOut.click()
  await confirm.click(onceRead)
  await expect(signOut.or(confirm)).toBeHidden()
  await expect(page.getByText('This device', { exact: true })).toBeVisible()

  expect((await server.call('GET /users/me/mfa', undefined, other.token)).status).toBe(401)
})

test('an authenticator is set up, shows its recovery codes once, and goes again with one of them', async ({
  openAs,
  server,
}) => {
  await server.fault({ on: 'GET /users/me/mfa', reply: { status: 500 } })
  const page = await openAs('guest', '/settings/two-step')
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.getByRole('button', { name: 'Set up an authenticator app' }).click()
  await page.getByLabel('Verification code').waitFor()
  await page.getByLabel('Verification code').fill(await codeOf(server, 'guest', 'step_up'))
  await page.getByRole('button', { name: 'Verify' }).click()

  const code = page.getByLabel('Enter the 6-digit code the app shows')
  const turnOn = page.getByRole('button', { name: 'Turn on' })
  const right = await codeOf(server, 'guest', 'mfa')
  await code.fill(right.slice(0, 5))
  await expect(turnOn).toBeDisabled()
  await code.fill(another(right))
  await turnOn.click()
  await expect(page.getByText(/^Incorrect code\. \d attempts left\.$/)).toBeVisible()
  await expect(code).toHaveValue('')
  await expect(code).toBeFocused()
  await code.fill(right)
  await turnOn.click()

  const codes = page.getByText(/^([A-Z\d]{5}-[A-Z\d]{5}\s*){10}$/)
  const [recovery] = (await codes.innerText()).split('\n')
  await page.getByRole('button', { name: 'Done' }).click()
  await expect(codes).toBeHidden()
  await expect(page.getByText('Authenticator app: on (10 recovery codes left)')).toBeVisible()

  await page.getByRole('button', { name: 'Turn off the authenticator app' }).click()
  const any = page.getByLabel('Enter a code from the app or a recovery code')
  await any.pressSequentially(recovery!.toLowerCase())
  await expect(any).toHaveValue(recovery!)
  await server.fault({ on: 'POST /users/me/mfa/totp/disable', cut: 'after' })
  await page.getByRole('button', { name: 'Turn off the authenticator app' }).click()
  await expect(page.getByText('Authenticator app: off')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Set up an authenticator app' })).toBeVisible()
})

test('a reply that shows a user at risk offers the help of the country they are in, once a day', async ({
  openAs,
  server,
}) => {
  const ip_location = { lat: 52.5, lng: 13.4, city: 'Berlin', country: 'DE' }
  await server.door('PATCH /settings', { ip_location })
  await server.fault({ on: 'GET /users/me/sessions', times: 0, add: { body: { wellbeing: true } } })
  const page = await openAs('guest', '/settings/sessions')

  const sheet = page.getByRole('dialog', { name: "You're not alone" })
  await expect(sheet.getByRole('link', { name: 'In immediate danger: 112' })).toBeVisible()
  await sheet.getByRole('link', { name: 'Call the crisis line: 0800 111 0 111' }).click()
  const opened = () => __platform.calls.filter(({ facility }) => facility === 'links').map(({ args }) => args)
  expect(await page.evaluate(opened)).toEqual([['tel:08001110111']])
  await sheet.getByRole('button', { name: 'Close' }).click()
  await expect(sheet).toBeHidden()

  await page.reload()
  await expect(page.getByText('This device', { exact: true })).toBeVisible()
  await expect(sheet).toBeHidden()
})

test('an activity that was refused is sent for a second look', async ({ openAs, server }) => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'refused', host: 'guest' }],
  })
  await server.door('PATCH /activities/refused', {
    moderation: 'rejected',
    reason_label: 'A phone number in the description',
  })
  const page = await openAs('guest', `/review-request/${ids.refused}`)
  await expect(page.getByText('A phone number in the description')).toBeVisible()
  await page.getByRole('textbox').fill(' I took the number out. ')
  await page.getByRole('button', { name: 'Request another review' }).click()
  const sent = page.getByText("Request sent. We'll look again and let you know.")
  await expect(sent).toBeVisible()
  const calls = await server.calls('?path=/support/review-request')
  expect(calls.at(-1)?.body).toMatchObject({
    intent_id: ids.refused,
    message: 'I took the number out.',
    details: { version: '1.0.0', os: 'android', model: 'google Pixel 8', dev: false },
  })
  await page.reload()
  await expect(sent).toBeVisible()
})

test('whom the user has blocked is not read in a group, and nothing tells that they write', async ({
  openAs,
  openBeside,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'walk', host: 'host', start_minutes: 300, members: ['guest', 'stranger'] }],
    chats: [
      {
        room: 'walk',
        messages: [
          { from: 'stranger', body: 'You again', minutes_ago: 5 },
          { from: 'host', body: 'Welcome', minutes_ago: 4 },
        ],
      },
    ],
  })
  const page = await openAs('guest', `/chat/${ids.walk}`)
  const maya = await openBeside('stranger', `/chat/${ids.walk}`)
  await expect(page.getByText('You again')).toBeVisible()
  await page.getByRole('heading', { name: 'Coffee' }).click()
  for (const name of ['Block: Maya', 'Submit', 'Done']) {
    await page.getByRole('button', { name }).last().click()
  }
  await expect(page.getByText('You again')).toBeHidden()

  await page.goto('/friends')
  await expect(page.getByRole('button', { name: /Coffee/ })).toHaveCount(2)
  await maya.getByLabel('Write a message…').fill('Where are you?')
  await maya.getByRole('button', { name: 'Send' }).click()
  await expect(maya.getByText('Where are you?')).toBeVisible()
  await expect(page.getByText('Where are you?')).toHaveCount(0)
  await server.fault({ on: 'GET /friends/blocked', reply: { status: 500 } })
  await page.goto(`/chat/${ids.walk}`)
  await expect(page.getByText('Welcome')).toBeVisible()
  await expect(page.getByText(/You again|Where are you/)).toHaveCount(0)
})

test('a block that fails is told to whoever has closed its window, and one that works closes the card', async ({
  openAs,
  server,
}) => {
  const page = await openAs('host', '/activities')
  await page.getByRole('button', { name: "Daniel's card" }).click()
  const block = async () => {
    await page.getByRole('button', { name: 'Block or report' }).click()
    for (const name of ['Block Daniel', 'Report Daniel']) await page.getByRole('checkbox', { name }).click()
    await page.getByRole('button', { name: 'Submit' }).click()
  }
  const window = page.getByRole('dialog', { name: 'Block or report Daniel' })
  await server.fault({ on: 'POST /friends/*/block', reply: { status: 500 } })
  const answer = await holdBack(page, /\/block$/)
  await block()
  await expect(window).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(window).toBeHidden()
  answer()
  await expect(page.getByRole('alert')).toContainText('Something went wrong')

  await block()
  await page.getByRole('button', { name: 'Done' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('two who are alone in an activity have no chat any more once one has blocked the other', async ({
  openAs,
  openBeside,
  server,
}) => {
  const page = await openAs('host', `/chat/${server.ids.coffee}`)
  const daniel = await openBeside('guest', `/chat/${server.ids.coffee}`)
  await expect(daniel.getByLabel('Write a message…')).toBeVisible()
  await page.getByRole('heading', { name: 'Coffee' }).click()
  for (const name of ['Block: Daniel', 'Submit']) await page.getByRole('button', { name }).last().click()
  await expect(page.getByText('Daniel is blocked.')).toBeVisible()
  await page.getByRole('button', { name: 'Done' }).click()
  for (const phone of [page, daniel]) {
    await expect(phone.getByText(/^This chat has closed/)).toBeVisible()
    await expect(phone.getByLabel('Write a message…')).toHaveCount(0)
    await phone.goto('/friends')
    await expect(phone.getByText('No active chats right now.')).toBeVisible()
  }
})
