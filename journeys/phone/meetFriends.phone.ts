import { GRANTED, UNASKED } from './system.ts'
import { expect, test } from './test.ts'

test('a phone that is bumped finds the other one, and connects once nobody has undone it', async ({
  startAs,
  server,
}) => {
  const phone = await startAs('guest')
  await phone.press('Friends')
  await phone.press('Friend actions')
  await phone.press('Digital handshake')
  await phone.see(/^Bump your phones together/)
  const feel = (z: number) =>
    phone.tell('ExponentAccelerometer', 'accelerometerDidUpdate', { x: 0, y: 0, z, timestamp: 1 })
  feel(4)
  await phone.pass(200)
  feel(1)

  const bumps = () => server.calls('?user=guest&path=/handshake/bump')
  await expect.poll(async () => (await bumps()).length).toBe(1)
  const { token } = await server.signIn('stranger')
  const { body } = await server.call('POST /handshake/bump', (await bumps())[0]!.body, token)
  const handshake = `POST /handshake/${body.matched.session_id}`
  await phone.press('Confirm pair / group')
  await phone.press('Connect')
  await server.call(`${handshake}/confirm`, {}, token)
  await server.call(`${handshake}/commit`, {}, token)
  await phone.pass(5000)
  await phone.see('1 new friend added!')
  phone.back()
  await phone.see('Maya')
})

test("a friend's code opens above what the user is doing", async ({ startAs, server }) => {
  const { token } = await server.signIn('stranger')
  const { payload } = (await server.call('GET /friends/qr', undefined, token)).body
  const phone = await startAs('guest')
  await phone.see('Nearby')
  phone.openLink('mevra:///settings/ideas')
  await phone.see('Send the idea')
  phone.openLink(payload)
  await phone.see('Found Maya!')
  expect(phone.shows('Send the idea')).toBe(true)
})

test('a bump that needs two permissions asks for one after the other', async ({ startAs, server }) => {
  let answer: ((yes: boolean) => void) | null = null
  /** Android refuses a second question while one is open, and React Native forgets who asked the first. */
  const ask = () =>
    new Promise<boolean>(tell => {
      const isSecond = answer !== null
      answer = isSecond ? () => {} : tell
      if (isSecond) tell(false)
    })
  const reply = async (yes: boolean) => {
    await expect.poll(() => answer).not.toBeNull()
    answer?.(yes)
    answer = null
    await phone.pass(0)
  }
  let location = UNASKED
  const phone = await startAs('guest', {
    modules: {
      PermissionsAndroid: {
        async requestMultiplePermissions(names: string[]) {
          const status = (await ask()) ? 'granted' : 'denied'
          return Object.fromEntries(names.map(name => [name, status]))
        },
      },
      ExpoLocation: {
        getForegroundPermissionsAsync: async () => location,
        async requestForegroundPermissionsAsync() {
          if (await ask()) location = GRANTED
          return location
        },
      },
    },
  })
  await phone.press('Friends')
  await phone.press('Friend actions')
  await phone.press('Digital handshake')
  await reply(false)
  await phone.press('Bump now')
  await reply(true)
  await reply(true)
  await expect.poll(() => server.calls('?user=guest&path=/handshake/bump')).toHaveLength(1)
})
