import type { Phone } from './phone.ts'
import { expect, test } from './test.ts'

const CONFIRM = 'Confirm the meetup with Bluetooth'

test.beforeEach(async ({ server }) => {
  await server.door('PATCH /activities/coffee', { starts_at: new Date(Date.now() - 60_000).toISOString() })
})

/** They hear each other until both maps tell so. */
async function meet(guest: Phone, host: Phone) {
  const phones = [guest, host]
  await expect(async () => {
    guest.system.hear(host.system.advertised)
    host.system.hear(guest.system.advertised)
    for (const phone of phones) await phone.pass(1000)
    for (const phone of phones) await phone.see('You found each other! Enjoy', 500)
  }).toPass()
}

test('two phones at the same table find each other, until the map is closed', async ({ startAs }) => {
  const guest = await startAs('guest')
  const host = await startAs('host')
  for (const phone of [guest, host]) await phone.press(CONFIRM)
  await meet(guest, host)

  guest.back()
  await expect.poll(() => guest.system.advertised).toBe(null)
  expect(guest.shows('Your meetup is live')).toBe(false)
  expect(guest.asked('BlePlx').at(-1)).toEqual(['stopDeviceScan'])
})

test('those who opened the map half an hour before they met find each other as well', async ({ startAs }) => {
  const guest = await startAs('guest')
  const host = await startAs('host')
  for (const phone of [guest, host]) {
    await phone.press(CONFIRM)
    await expect.poll(() => phone.system.advertised).not.toBeNull()
    for (let minute = 0; minute < 30; minute++) await phone.pass(60_000)
  }
  await meet(guest, host)
})

test('who arrives is read aloud', async ({ startAs, server }) => {
  const phone = await startAs('guest')
  await phone.see('Noa')
  const payload = { room_id: server.ids.coffee, user_id: server.ids.host, arrived_at: new Date() }
  await expect(async () => {
    await server.door('POST /events', { to: 'guest', event: 'meetup:arrived', payload }) // once it listens
    const said = phone.asked('AccessibilityInfo').filter(([call]) => call === 'announceForAccessibility')
    expect(said).toEqual([['announceForAccessibility', 'Noa, Arrived']])
  }).toPass()
})

test('a map that is closed at once leaves nothing advertising', async ({ startAs }) => {
  const phone = await startAs('guest')
  await phone.press(CONFIRM)
  await expect.poll(() => phone.asked('MevraBleAdvertiser').flat()).toContain('start')
  phone.back()
  await expect.poll(() => phone.asked('MevraBleAdvertiser').at(-1)).toEqual(['stop'])
  await phone.pass(1000)
  expect(phone.system.advertised).toBe(null)
  expect(phone.asked('BlePlx').at(-1)).toEqual(['stopDeviceScan'])
})

test('a map that was not allowed to know the place shares it once the system has asked', async ({
  startAs,
  server,
}) => {
  let granted = false
  const permission = async () => ({
    granted,
    canAskAgain: true,
    status: granted ? 'granted' : 'undetermined',
  })
  const phone = await startAs('guest', {
    modules: {
      ExpoLocation: {
        getForegroundPermissionsAsync: permission,
        requestForegroundPermissionsAsync: async () => {
          phone.goTo('background') // the question lies above the app
          granted = true
          phone.goTo('active')
          return permission()
        },
      },
    },
  })
  await phone.press('Turn on location')
  const watch = () => phone.asked('ExpoLocation').findLast(([call]) => call === 'watchPositionImplAsync')
  await expect.poll(watch).toBeDefined()
  const coords = { latitude: 32.01, longitude: 34.75, accuracy: 12 }
  const location = { coords, timestamp: Date.now(), mocked: false }
  phone.tell('ExpoLocation', 'Expo.locationChanged', { watchId: watch()?.[1], location })
  const shared = async () => (await server.calls('?user=guest&path=location:update')).map(({ body }) => body)
  await expect.poll(shared).toEqual([{ lat: 32.01, lng: 34.75, accuracy_m: 12 }])
  await phone.see(/^My location:/)
})

test('a double press asks for the location once, and after a no for good the settings open', async ({
  startAs,
}) => {
  let canAskAgain = true
  const permission = () => ({ granted: false, canAskAgain, status: 'denied' })
  let refuse = () => {}
  const phone = await startAs('guest', {
    modules: {
      ExpoLocation: {
        getForegroundPermissionsAsync: async () => permission(),
        requestForegroundPermissionsAsync: () =>
          new Promise(answer => {
            refuse = () => {
              canAskAgain = false
              answer(permission())
            }
          }),
      },
    },
  })
  const questions = () =>
    phone.asked('ExpoLocation').filter(([call]) => call === 'requestForegroundPermissionsAsync')
  await phone.press('Turn on location')
  await phone.press('Turn on location')
  expect(questions()).toHaveLength(1)
  refuse()
  await expect(async () => {
    await phone.press('Turn on location')
    expect(phone.asked('IntentAndroid')).toContainEqual(['openSettings'])
  }).toPass()
  expect(questions()).toHaveLength(1)
})
