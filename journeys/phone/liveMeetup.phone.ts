import { expect, test } from './test.ts'

const FRIEND = 'f'.repeat(24)
/** As another phone of the app sends it. */
const ADVERT = {
  id: '00:11:22:33:44:55',
  rssi: -60,
  serviceUUIDs: ['4d455652-ffff-ffff-ffff-ffffffffffff'],
}

test('phones at the same table tell the server whom they hear, until the map is closed', async ({
  startAs,
  server,
}) => {
  await server.door('PATCH /activities/coffee', { starts_at: new Date(Date.now() - 60_000).toISOString() })
  const advertiser = { start: async () => 'advertising', stop: async () => undefined }
  const phone = await startAs('guest', { modules: { MevraBleAdvertiser: advertiser } })
  await phone.press('Confirm the meetup with Bluetooth')
  await expect.poll(() => phone.asked('BlePlx').flat()).toContain('startDeviceScan')
  phone.emit('ScanEvent', [null, ADVERT])

  const told = async () => (await server.calls('?user=guest')).filter(({ path }) => path === 'meetup:ble')
  await expect(async () => {
    await phone.pass(1000)
    expect((await told()).map(({ body }) => body)).toMatchObject([{ seen: [{ token: FRIEND, rssi: -60 }] }])
  }).toPass()

  phone.back()
  await expect.poll(() => phone.shows('Your meetup is live')).toBe(false)
  expect(phone.asked('MevraBleAdvertiser').map(([call]) => call)).toEqual(['start', 'stop'])
  expect(phone.asked('BlePlx').at(-1)).toEqual(['stopDeviceScan'])
})
