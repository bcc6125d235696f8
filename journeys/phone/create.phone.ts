import { expect, test } from './test.ts'

const TIPS_SEEN = { store: { 'mevra.safetyTipsSeen': '1' } }

test('an activity goes out with its photo, which leaves no copy behind', async ({ startAs, server }) => {
  const modules = { ExpoCamera: null } // then the system's camera takes the picture
  const phone = await startAs('stranger', { ...TIPS_SEEN, modules, openedBy: 'mevra:///create?idea=beer' })
  phone.system.picture = { width: 4000, height: 3000 }
  await phone.press('Add photo')
  await phone.see('Change photo')
  await phone.press('Publish')
  await phone.see('Share this activity?')
  const uploads = async () => (await server.calls('?path=/intents/*/cover')).map(({ status }) => status)
  await expect.poll(uploads).toEqual([204])
  // of the two that the picker makes, the app hears of one; the other goes with the next sweep
  await expect.poll(() => phone.system.cached()).toHaveLength(1)
})

test('the same activity can be repeated a second time', async ({ startAs, server }) => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'tea', host: 'stranger', start_minutes: -120, draft: { activity_type: 'coffee' } }],
  })
  const phone = await startAs('stranger', TIPS_SEEN)
  await phone.see('Nearby')
  const link = `mevra:///create?again=${ids.tea}`
  const banner = 'Same activity next week, same settings.'
  phone.openLink(link)
  await phone.see(banner)
  await phone.press('Publish')
  await expect.poll(() => phone.shows(banner)).toBe(false)
  phone.openLink(link)
  await phone.see(banner)
})

test('an activity is published once, also when the system ends the app before the answer is there', async ({
  start,
  startAs,
  server,
}) => {
  const first = await startAs('stranger', { ...TIPS_SEEN, openedBy: 'mevra:///create?idea=beer' })
  await first.type('Details (optional)', 'On the roof')
  await server.fault({ on: 'POST /intents', cut: 'within' })
  await first.press('Publish')
  const sent = async () => (await server.calls('?path=/intents')).map(({ on }) => on)
  await expect.poll(sent).toEqual(['POST /intents'])
  first.goTo('background')
  first.end()

  const again = start({ ...first.state, openedBy: null })
  await again.see('Coffee')
  await again.pass(1000)
  await again.press('I want to…')
  await again.see('"Beer" is published. Send it to friends on WhatsApp, SMS and more so they can join.')
  expect((await again.propsOf('Details (optional)')).text).toBe('')
  expect(await sent()).toHaveLength(1)
})
