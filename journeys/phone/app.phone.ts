import { totp } from '../../devserver/core/totp.ts'
import { en } from '../../src/i18n/locales/en.ts'
import { OPEN_ROUTES, type Route, SIGNED_IN_ROUTES } from '../../src/shell/routes.ts'
import { oneLine } from '../../src/ui/oneLine.ts'
import { codeOf } from '../signingIn.ts'
import type { Phone } from './phone.ts'
import { tapOn } from './system.ts'
import { expect, test } from './test.ts'

const MINUTE = 60_000
const OF_THE_PHONE = ['mevra.device.consent', 'mevra.installId']

/** On a new phone. */
async function askForCode(phone: Phone): Promise<void> {
  await phone.press('Get started')
  await phone.press('I declare that I am 18 or older')
  await phone.press(/I accept the Terms of Service/)
  await phone.press('Accept and continue')
  await phone.press('Sign in with email')
  await phone.type('Email address', 'guest@dev.test')
  await phone.press('Send code')
  await phone.see('Enter the code')
}

test('who signs in is still there after a restart, and leaves nothing behind after signing out', async ({
  start,
  server,
}) => {
  const first = start()
  await askForCode(first)
  await first.type('Verification code', await codeOf(server, 'guest@dev.test', 'sign_in'))
  await first.see('Nearby')
  await expect.poll(() => Object.keys(first.state.store)).toEqual(expect.arrayContaining(OF_THE_PHONE))
  first.end()

  // of an authenticator that was being set up as the app ended: the next user would be shown its key
  first.state.secure['mevra.awaitedCode.authenticator'] = JSON.stringify({ what: {}, at: Date.now() })
  first.state.secure['mevra.awaitedCode.stepUp'] = JSON.stringify({ what: true, at: 0 })
  const again = start(first.state)
  await expect.poll(() => Object.keys(again.state.secure)).not.toContain('mevra.awaitedCode.stepUp')
  await again.press('Menu and profile')
  await again.press('Sign out')
  await again.pass(500) // sooner it would be the second half of a double tap
  await again.press('Tap again to sign out')
  await again.see('Get started')
  await expect.poll(() => again.state.secure).toEqual({})
  await expect.poll(() => Object.keys(again.state.store).sort()).toEqual(OF_THE_PHONE)
})

test('a sign-out without a line is heard after the next start, or the phone would go on to get their pushes', async ({
  start,
  startAs,
  server,
}) => {
  const first = await startAs('guest')
  await first.press('Menu and profile')
  await first.press('Sign out')
  await first.pass(500)
  await server.door('PATCH /settings', { down: 'cut' })
  await first.press('Tap again to sign out')
  await first.see('Get started')
  first.goTo('background')
  first.end()
  await server.door('PATCH /settings', { down: false })

  const again = start(first.state)
  await again.see('Get started')
  const heard = async () => (await server.calls('?user=guest')).map(({ on, status }) => `${on} ${status}`)
  await expect
    .poll(heard)
    .toEqual(expect.arrayContaining(['DELETE /users/me/push-token 204', 'POST /users/me/logout 204']))
  await expect.poll(() => again.state.secure).toEqual({})
})

test('who was suspended hears what became of the appeal', async ({ start, server }) => {
  const appeal = { status: 'rejected', response: 'It was your phone.' }
  await server.door('PATCH /users/guest', { suspended: { appeal } })
  const phone = start()
  await askForCode(phone)
  await phone.type('Verification code', await codeOf(server, 'guest@dev.test', 'sign_in'))
  await phone.see('It was your phone.')
  expect(phone.live()).toEqual(['Your appeal was rejected.', 'Message from our team:It was your phone.'])
})

test('whoever looks a code up in another app can enter it, also when the system has ended this one', async ({
  start,
  server,
}) => {
  await server.door('PATCH /users/guest', { mfa_by_email: true })
  const first = start()
  await askForCode(first)
  first.goTo('background')
  first.end()

  const second = start(first.state)
  await second.see('Enter the code')
  await second.type('Verification code', await codeOf(server, 'guest@dev.test', 'sign_in'))
  await second.see('Two-step verification')
  second.goTo('background')
  second.end()

  const third = start(second.state)
  await third.type('Code', await codeOf(server, 'guest@dev.test', 'mfa'))
  await third.press('Verify')
  await third.see('Nearby')
  await expect.poll(() => Object.keys(third.state.secure)).toEqual(['mevra.auth.session'])
})

test('an authenticator on the same phone can be set up, also when the system ends the app on each way to it', async ({
  start,
  startAs,
  server,
}) => {
  const openedBy = 'mevra:///settings/two-step'
  const first = await startAs('guest', { openedBy })
  await first.press('Set up an authenticator app')
  await first.see("Confirm it's you")
  await expect.poll(() => first.shows(/^New code available in/)).toBe(true)
  first.goTo('background')
  first.end()
  const code = await codeOf(server, 'guest', 'step_up')
  await server.door('POST /clock', { advance_ms: MINUTE }) // the server would send another one

  const second = start(first.state)
  await second.press('Set up an authenticator app')
  await second.type('Verification code', code)
  await second.press('Verify')
  await second.see('Turn on')
  const [key] = second.texts().flatMap(text => text.match(/^(?:\w{4} )+\w+$/) ?? [])
  second.goTo('background')
  second.end()

  const third = start(second.state)
  const { now } = await server.door('GET /clock')
  await third.type('Enter the 6-digit code the app shows', totp(key!.replaceAll(' ', ''), Date.parse(now)))
  await third.press('Turn on')
  await third.see('Your recovery codes')
})

test('a text that was begun is there after a restart, and no longer once it has been sent', async ({
  start,
  startAs,
  server,
}) => {
  const openedBy = 'mevra:///settings/ideas'
  const first = await startAs('guest', { openedBy })
  await first.type('Your idea', 'Show the way on foot')
  first.goTo('background')
  first.end()

  const second = start(first.state)
  const idea = async (phone: Phone) => (await phone.propsOf('Your idea')).text
  await expect.poll(() => idea(second)).toBe('Show the way on foot')
  await server.fault({ on: 'POST /feedback/ideas', delay_ms: 300 })
  await second.press('Send the idea')
  await second.press('Back') // before it has arrived
  await expect.poll(() => second.shows('Your idea')).toBe(false)
  await second.pass(0)
  await expect.poll(() => Object.keys(second.state.store)).not.toContain('mevra.idea')
  second.openLink(openedBy)
  expect(await idea(second)).toBe('')
})

test('a text that was refused behind the app stands in its chat, also when the app has ended', async ({
  start,
  startAs,
  server,
}) => {
  const first = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  const body = { ok: false, error: 'content_rejected' }
  await server.fault({ on: 'socket chat:send', delay_ms: 500, reply: { status: 200, body } })
  await first.type('Write a message…', 'Something rude')
  await first.press('Send')
  first.goTo('background')
  await first.see("This message can't be sent · Tap to retry")
  first.end()

  const again = start(first.state)
  await again.see('Something rude')
  await again.see("This message can't be sent · Tap to retry")
})

test('hours that were just set reach the server, also when the app is left at once', async ({
  startAs,
  server,
}) => {
  const phone = await startAs('guest', { openedBy: 'mevra:///settings/notifications' })
  await phone.press('Daily focus hours')
  const changes = async () =>
    (await server.calls('?path=/user/notifications')).filter(({ on }) => on.startsWith('PUT'))
  await expect.poll(async () => (await changes()).length).toBe(1)
  phone.inside(`{ // as when the system ends the app: nothing that waits comes to pass
    const { setTimeout } = globalThis
    globalThis.setTimeout = (work, ms, ...values) => (ms > 500 ? -1 : setTimeout(work, ms, ...values))
  }`)
  await phone.turn(/^From: /, 'increment')
  phone.goTo('background')
  await expect.poll(async () => (await changes()).length).toBe(2)
})

const pathOf = ({ name }: Route) => name.replace(/\/index$/, '').replace(/\[\w+\]/, '1')
const titleOf = ({ title }: Route) =>
  title?.split('.').reduce((tree: object | string, key) => Object(tree)[key], en)

test('every screen opens', async ({ startAs }) => {
  const phone = await startAs('guest')
  await phone.see('Nearby')
  for (const route of [...SIGNED_IN_ROUTES, ...OPEN_ROUTES]) {
    const title = titleOf(route)
    if (typeof title !== 'string' || route.name.startsWith('+')) continue
    phone.openLink(`mevra:///${pathOf(route)}`)
    await phone.see(oneLine(title))
    expect(phone.errors, route.name).toEqual([])
    expect(phone.nameless(), route.name).toBe(0)
  }
})

test.describe('a start by', () => {
  const opens = async (phone: Phone, title: string) => {
    await phone.see(title)
    expect(phone.texts()).toContain(title)
  }

  test('a push that was pressed', async ({ startAs }) => {
    const response = tapOn({ type: 'security:new_sign_in' })
    const phone = await startAs('guest', {
      modules: { ExpoNotificationsEmitter: { getLastNotificationResponse: () => response } },
    })
    await opens(phone, 'Devices & sign-ins')
    expect(phone.asked('ExpoNotificationsEmitter')).toContainEqual(['clearLastNotificationResponse'])
  })

  test('an invitation', async ({ startAs, server }) => {
    const openedBy = `https://app.example/a/${await server.shareCode('coffee')}`
    const phone = await startAs('guest', { openedBy })
    await opens(phone, 'Activity')
  })

  for (const openedBy of ['mevra:///%E0%A4%A', 'mevra:///no/such/page', 'mevra://?a=%']) {
    test(`a link that nobody can read: ${openedBy}`, async ({ startAs }) => {
      const phone = await startAs('guest', { openedBy })
      await phone.see(/^(Nearby|Page not found)$/)
    })
  }
})

test('a link is followed once: not again after a restart, but after one that came before the first screen', async ({
  start,
  startAs,
}) => {
  const openedBy = 'mevra:///settings/about'
  const hebrew = await startAs('guest', { openedBy, locale: 'he-IL' })
  await expect.poll(() => hebrew.asked('expo')).toHaveLength(1)
  await hebrew.pass(1000)
  expect(hebrew.asked('ExpoSplashScreen')).not.toContainEqual(['hide']) // nobody sees the wrong direction
  hebrew.end()

  const first = start(hebrew.state)
  await first.see('על האפליקציה')
  first.platform('direction').restart('the other language')
  await expect.poll(() => first.asked('expo')).toHaveLength(1)
  first.end()

  const second = start(first.state)
  await second.see('בסביבה')
  expect(second.shows('על האפליקציה')).toBe(false)
})

test('what ended the app below its script is reported at the next start, and only then', async ({
  startAs,
  start,
  server,
}) => {
  const at = Date.now() - MINUTE
  const message = 'SIGABRT (SI_QUEUE): mqt_v_js: assertion failed'
  const phone = await startAs('guest', {
    crashes: [{ kind: 'native', at, message, stack: '#00 pc 000000000005a1d4 libc.so (abort+164)' }],
  })
  const reports = async () => (await server.calls('?path=/support/crash-report')).map(({ body }) => body)
  const error = expect.objectContaining({ name: 'NativeCrash', message })
  await expect.poll(reports).toEqual([expect.objectContaining({ error })])
  await expect.poll(() => phone.state.crashes).toEqual([])
  phone.end()

  const next = start(phone.state)
  await next.see('Nearby')
  await expect.poll(() => next.asked('MevraCrashReporter').flat()).toContain('pendingCrashes')
  await next.pass(0)
  expect(await reports()).toHaveLength(1)
})

test('a new photo of oneself leaves no copy in full size behind', async ({ startAs }) => {
  const phone = await startAs('guest', { openedBy: 'mevra:///profile-edit' })
  phone.system.picture = { width: 3000, height: 3000 }
  await phone.press('Add photo')
  await phone.press('Add photo')
  await phone.see('Change photo')
  // of the two that the picker makes, the app hears of one; the other goes with the next sweep
  expect(phone.system.cached()).toHaveLength(1)
  phone.platform('files').loadFileSystem().sweepMedia(0)
  expect(phone.system.cached()).toEqual([])
})

test('Back leaves a screen, closes a window, and at the start belongs to the system', async ({ startAs }) => {
  const phone = await startAs('guest')
  await phone.press('Menu and profile')
  phone.back()
  await expect.poll(() => phone.shows('Sign out')).toBe(false)
  phone.openLink('mevra:///settings/about')
  await phone.see('About the app')
  phone.back()
  await expect.poll(() => phone.shows('About the app')).toBe(false)
  expect(phone.asked('DeviceEventManager')).toEqual([])
  phone.back()
  expect(phone.asked('DeviceEventManager')).toEqual([['invokeDefaultBackPressHandler']])
})

test('what a link opens stands below no window of the screen before', async ({ startAs, server }) => {
  const phone = await startAs('guest')
  for (const [button, inWindow, link, title] of [
    ['Scan a QR code', /^No camera\? Type the code/, `chat/${server.ids.coffee}`, 'Coffee'],
    ['Take a photo or video', 'Take a photo', 'settings/about', 'About the app'],
  ] as const) {
    await phone.press(button)
    await phone.see(inWindow)
    phone.openLink(`mevra:///${link}`)
    await phone.see(title)
    await expect.poll(() => phone.shows(inWindow)).toBe(false)
  }
  await phone.pass(0) // a call that is cut off would keep the server from closing
})

const LOCKED = 'Mevrando is locked'
const CLOSED = { success: false, error: 'user_cancel', warning: 'Authentication canceled' }
const lockedAfter = (seconds: number) => ({
  'mevra.appLock': JSON.stringify({ enabled: true, lockAfterSeconds: seconds }),
})

/** The phone's question for its owner: it stays open until the test answers. */
function ownerPrompt() {
  const open: ((answer: object) => void)[] = []
  return {
    open,
    async answer(phone: Phone, result: object) {
      await expect.poll(() => open.length).toBe(1)
      open.pop()!(result)
      await phone.pass(0)
    },
    modules: {
      ExpoLocalAuthentication: {
        authenticateAsync: () => new Promise(resolve => open.push(resolve)),
        cancelAuthenticate: async () => open.shift()?.(CLOSED),
      },
    },
  }
}

test('the app lock asks after a while in the background, and again when its prompt was cut off', async ({
  startAs,
}) => {
  const { open, answer, modules } = ownerPrompt()
  const phone = await startAs('guest', { secure: lockedAfter(60), modules })
  await phone.see(LOCKED)
  await answer(phone, { success: true })
  await expect.poll(() => phone.shows(LOCKED)).toBe(false)
  expect(phone.asked('MevraRecentApps').at(-1)).toEqual(['hidePicture', true]) // before anybody leaves

  const leaveFor = async (ms: number) => {
    phone.goTo('background')
    await phone.pass(ms)
    phone.goTo('active')
  }
  await leaveFor(MINUTE / 2)
  expect(phone.shows(LOCKED)).toBe(false)
  await leaveFor(MINUTE)
  await phone.see(LOCKED)
  for (let call = 0; call < 3; call++) {
    await answer(phone, CLOSED)
    await leaveFor(MINUTE)
  }
  await expect.poll(() => open.length).toBe(1)
  expect(phone.shows('Sign out')).toBe(false)

  await leaveFor(0) // and this time the prompt goes without a word
  await phone.pass(1000)
  await expect.poll(() => phone.asked('ExpoLocalAuthentication').flat()).toContain('cancelAuthenticate')
  await answer(phone, { success: true })
  await expect.poll(() => phone.shows(LOCKED)).toBe(false)
})

test('a wish that comes true declines no question that is open, and is not shown above the lock', async ({
  startAs,
  server,
}) => {
  const { answer, modules } = ownerPrompt()
  const phone = await startAs('guest', { secure: lockedAfter(0), modules })
  await answer(phone, { success: true })
  const tell = (event: string, payload: object) =>
    server.door('POST /events', { to: 'guest', event, payload })
  const wish = (intent_id: string) =>
    tell('wish:matched', {
      intent_id,
      activity_type: 'coffee',
      host_name: 'Dan',
      direct: true,
      distance_m: null,
    })
  const asked = () => phone.system.dialog?.title
  const OFFER = 'Noa is leaving the activity'
  const deadline = new Date(Date.now() + 10 * MINUTE)
  await expect(async () => {
    // lost until the app is connected
    await tell('intent:host_offer', {
      intent_id: 'offer',
      deadline,
      activity_type: 'coffee',
      from_name: 'Noa',
    })
    await expect.poll(asked, { timeout: 500 }).toBe(OFFER)
  }).toPass()

  await wish('first')
  await phone.pass(100)
  phone.system.dialog?.press(null) // as whoever is writing would with the next letter
  expect(asked()).toBe(OFFER)
  const answers = async () => (await server.calls()).filter(({ on }) => on.endsWith('/respond'))
  expect(await answers()).toEqual([])
  phone.system.dialog?.press('No, thanks')
  await expect.poll(answers).toHaveLength(1)
  await expect.poll(asked).toBe('Coffee is open!')
  phone.system.dialog?.press('Keep looking')

  phone.goTo('background')
  await wish('second')
  await phone.pass(MINUTE)
  phone.goTo('active')
  await phone.see(LOCKED)
  expect(asked()).toBeUndefined()
  await answer(phone, { success: true })
  await expect.poll(asked).toBe('Coffee is open!')
})
