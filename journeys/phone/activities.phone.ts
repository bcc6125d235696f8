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

test('a picture of an activity goes out as a file, and Back closes one window at a time', async ({
  startAs,
  server,
}) => {
  const files: unknown[][] = []
  const phone = await startAs('guest', {
    openedBy: `mevra:///activity/${server.ids.coffee}`,
    modules: { ExpoSharing: { shareAsync: async (...args: unknown[]) => void files.push(args) } },
  })
  await phone.press('Share this activity')
  await phone.press('Instagram story')
  await phone.see(/^Pick Instagram/)
  const name = new RegExp(`^file:.*/mevra-story-${server.ids.coffee}\\.png$`)
  expect(files).toEqual([[expect.stringMatching(name), expect.objectContaining({ mimeType: 'image/png' })]])

  await phone.press('QR code')
  await phone.see(await server.shareCode('coffee'))
  expect(phone.shows('Copy link')).toBe(false)
  phone.back()
  await phone.press("Noa's card")
  await phone.see('Remove friend')
  phone.back()
  await expect.poll(() => phone.shows('Remove friend')).toBe(false)
  expect(phone.shows('Activity QR code')).toBe(true)
})
