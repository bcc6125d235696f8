import { expect, test } from './test.ts'

test('the first tab: a card that was dismissed can come back, or stays away after a restart', async ({
  startAs,
  server,
}) => {
  const here = { lat: 32.08, lng: 34.78 } // as the phone finds it
  const draft = { activity_type: 'walk', ...here, destination: { name: 'The corner', ...here } }
  await server.door('POST /seed', { activities: [{ key: 'walk', host: 'host', draft }] })
  const phone = await startAs('stranger')
  await phone.press('Hide Walk from Nearby')
  await phone.press('Undo')
  await phone.press('Hide Walk from Nearby')
  await phone.see('Card removed')
  expect(phone.shows('Walk')).toBe(false)
  await phone.pass(6000)
  await expect
    .poll(async () => (await server.calls('?path=/feedback/card-dismissed')).map(({ body }) => body))
    .toEqual([{ activity_type: 'walk' }])
  phone.end()

  const again = await startAs('stranger', phone.state)
  await again.see('Happening near you')
  await again.pass(0)
  expect(again.shows('Walk')).toBe(false)
})

test('a meetup that its user does not want to rate now is not asked about at each start', async ({
  start,
  startAs,
  server,
}) => {
  await server.door('POST /clock', { advance_ms: 4 * 60 * 60_000 })
  const phone = await startAs('guest')
  const question = 'How was the Coffee?'
  await phone.see(question)
  await phone.press('Not now')
  expect(phone.shows(question)).toBe(false)
  phone.goTo('background')
  phone.end()

  const again = start(phone.state)
  const asked = async () => (await server.calls('?path=/meetups/to-rate')).length
  await expect.poll(asked).toBe(2)
  await again.pass(0)
  expect(again.shows(question)).toBe(false)
})
