import { expect, test } from './test.ts'

test('what a phone has read last is there after a start without a connection', async ({
  start,
  startAs,
  server,
}) => {
  const first = await startAs('host', { openedBy: 'mevra:///activities' })
  await first.see('Actions for Coffee')
  await expect.poll(() => Object.keys(first.state.store).join()).toContain('mevra.offline:')
  first.end()

  await server.fault({ on: 'GET /activities/me', times: 0, cut: 'before' })
  const again = start({ ...first.state, openedBy: 'mevra:///activities' })
  await again.see(/^You're offline/)
  await again.see('Actions for Coffee')
})

test('a host moves the meeting point to where the phone is', async ({ startAs, server }) => {
  const coords = { latitude: 32.01, longitude: 34.75, accuracy: 12 }
  const fix = { coords, timestamp: Date.now(), mocked: false }
  const phone = await startAs('host', {
    openedBy: 'mevra:///activities',
    modules: {
      ExpoLocation: { getLastKnownPositionAsync: async () => fix, getCurrentPositionAsync: async () => fix },
    },
  })
  await phone.press('Actions for Coffee')
  await phone.press('Edit activity')
  await phone.press(/^Move the meeting point/)
  await phone.press('Save changes')
  await phone.see('Changes saved')
  const edits = (await server.calls('?path=/intents/*')).filter(({ on }) => on.startsWith('PATCH'))
  expect(edits.map(({ body }) => body)).toEqual([{ lat: 32.01, lng: 34.75 }])
})
