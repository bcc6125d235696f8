import { utimesSync } from 'node:fs'
import { join } from 'node:path'
import { emptyMp4 } from '../../devserver/core/video.ts'
import type { Phone } from './phone.ts'
import { expect, test } from './test.ts'

const CAMERA = 'ViewManagerAdapter_ExpoCamera'

test('a photo goes from the camera into the chat, and leaves no file behind', async ({ startAs, server }) => {
  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  phone.system.picture = { width: 3000, height: 4000 }
  await phone.press('Take a photo or video')
  await expect.poll(() => phone.viewTells(CAMERA, 'topCameraReady', {})).toBe(true)
  await phone.press('Take a photo')
  const sent = async () =>
    (await server.calls('?path=/chats/*/media')).map(({ status, body }) => [status, Object(body).file?.name])
  await expect.poll(sent).toEqual([[200, 'photo.jpg']])
  const bounds = { maxWidth: 1024, maxHeight: 1024 }
  expect(phone.asked('ExpoImageManipulator')).toEqual([['manipulate', expect.any(String), bounds]])
  await expect.poll(() => phone.system.cached()).toEqual([])
  expect(phone.shows('Take a photo')).toBe(false)
})

test('a film that breaks off because the app has left the front is not sent', async ({ startAs, server }) => {
  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  const ready = () => expect.poll(() => phone.viewTells(CAMERA, 'topCameraReady', {})).toBe(true)
  await phone.press('Take a photo or video')
  await ready()
  await phone.press('Video')
  await ready()
  await phone.press('Start recording')
  await expect.poll(() => phone.asked('ExpoCamera').at(-1)).toEqual(['record'])
  phone.goTo('background')
  phone.goTo('active')
  await phone.see('Start recording')
  await phone.pass(0)
  expect(phone.system.cached()).toEqual([])
  expect(await server.calls('?path=/chats/*/media')).toEqual([])

  await phone.press('Start recording')
  await expect.poll(() => phone.asked('ExpoCamera').filter(([call]) => call === 'record')).toHaveLength(2)
  await phone.press('Stop recording')
  phone.goTo('background') // what the user has ended goes out all the same
  await expect.poll(() => server.calls('?path=/chats/*/media')).toHaveLength(1)
})

test('the photo that could not be sent goes at sign-out', async ({ startAs, server }) => {
  const phone = await startAs('guest')
  await phone.see('Nearby')
  phone.openLink(`mevra:///chat/${server.ids.coffee}`)
  await server.fault({ on: 'POST /chats/*/media', reply: { status: 413 } })
  await phone.press('Take a photo or video')
  await expect.poll(() => phone.viewTells(CAMERA, 'topCameraReady', {})).toBe(true)
  await phone.press('Take a photo')
  await phone.see(/^The file is too large/)
  expect(phone.system.cached()).toHaveLength(1)
  phone.back()
  await phone.press('Menu and profile')
  await phone.press('Sign out')
  await phone.pass(500)
  await phone.press('Tap again to sign out')
  await expect.poll(() => phone.system.cached()).toEqual([])
})

for (const [name, delay_ms] of [
  ['has ended with the app', 60_000],
  ['has failed behind the app', 1000],
] as const) {
  test(`a photo whose upload ${name} waits in its chat, and goes out again when it is pressed`, async ({
    start,
    startAs,
    server,
  }) => {
    const first = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
    await server.fault({ on: 'POST /chats/*/media', cut: 'before', delay_ms })
    await first.press('Take a photo or video')
    await expect.poll(() => first.viewTells(CAMERA, 'topCameraReady', {})).toBe(true)
    await first.press('Take a photo')
    const uploads = () => server.calls('?path=/chats/*/media')
    await expect.poll(uploads).toHaveLength(1)
    first.goTo('background')
    if (delay_ms < 60_000) await first.see(/^No connection, message not sent/)
    first.end()
    const [photo] = first.system.cached()
    utimesSync(join(first.state.folder, 'cache', photo!), 0, 0) // days pass: what is old and not needed is swept away

    const again = start({ ...first.state, openedBy: null })
    await again.see('No connection, message not sent')
    await again.press('Open chat')
    expect(await uploads()).toHaveLength(1) // nothing went out by itself
    await again.press('No connection, message not sent · Tap to retry')
    await expect.poll(async () => (await uploads()).map(({ status }) => status).at(-1)).toBe(200)
    const [before, after] = (await uploads()).map(({ body }) => Object(body).client_id)
    expect(after).toBe(before)
    await expect.poll(() => again.system.cached()).toEqual([])
    expect(Object.keys(again.state.store).filter(key => key.includes('chatOutbox'))).toEqual([])
  })
}

test('a photo that an earlier run of the app could not send goes at sign-out', async ({
  start,
  startAs,
  server,
}) => {
  const first = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  await server.fault({ on: 'POST /chats/*/media', cut: 'before' })
  await first.press('Take a photo or video')
  await expect.poll(() => first.viewTells(CAMERA, 'topCameraReady', {})).toBe(true)
  await first.press('Take a photo')
  await first.see(/^No connection, message not sent/)
  first.end()

  const again = start({ ...first.state, openedBy: null })
  await again.press('Menu and profile')
  expect(again.system.cached()).toHaveLength(1)
  await again.press('Sign out')
  await again.pass(500)
  await again.press('Tap again to sign out')
  await expect.poll(() => again.system.cached()).toEqual([])
})

test('a photo that is refused after its chat was left leads back to it', async ({ startAs, server }) => {
  const phone = await startAs('guest')
  await phone.see('Nearby')
  phone.openLink(`mevra:///chat/${server.ids.coffee}`)
  await server.fault({ on: 'POST /chats/*/media', delay_ms: 500, reply: { status: 413 } })
  await phone.press('Take a photo or video')
  await expect.poll(() => phone.viewTells(CAMERA, 'topCameraReady', {})).toBe(true)
  await phone.press('Take a photo')
  await expect.poll(() => phone.shows('Take a photo')).toBe(false)
  phone.back()
  await phone.press('Open chat')
  await phone.see(/^The file is too large.* · Tap to retry/)
})

test('a video that can not be played says so', async ({ startAs, server }) => {
  const { token } = await server.signIn('host')
  const form = new FormData()
  form.append('file', new Blob([new Uint8Array(emptyMp4(720, 1280, 4000))]), 'clip.mp4')
  form.append('client_id', 'film')
  await server.call(`POST /chats/${server.ids.coffee}/media`, form, token)

  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  await phone.see('Video, 0:04')
  phone.inside(`{
    const { prototype } = expo.modules.ExpoVideo.VideoPlayer
    const { play } = prototype
    prototype.play = function () { globalThis.player = this; play() }
  }`)
  await phone.press('Video, 0:04')
  await expect.poll(() => phone.asked('ExpoVideo')).toEqual([['play']])
  phone.inside(`player.emit('statusChange', { status: 'error', oldStatus: 'loading' })`)
  await phone.see('Something went wrong. Please try again.')
  phone.back()
  await expect.poll(() => phone.shows('Close')).toBe(false)
})

/** Picks the video that the gallery has; the first time that it is asked, the phone is busy. */
async function pickVideo(phone: Phone, tile: string): Promise<void> {
  const film = { id: 'content://media/external/video/media/5', mediaType: 'video', filename: 'VID_5.mp4' }
  let isBusy = true
  phone.modules.ExpoMediaLibraryNext.Query.prototype.exeForMetadata = phone.into(async () => {
    if (isBusy) throw new Error('the phone is busy')
    const { durationMs: duration, ...size } = phone.system.film!
    return [{ ...film, ...size, duration }]
  })
  await phone.press('Take a photo or video')
  await phone.press('Gallery')
  await phone.see('Your photos, right here')
  isBusy = false
  phone.goTo('background')
  phone.goTo('active')
  await phone.press(tile)
}

for (const [name, durationMs, tile] of [
  ['a long video is cut', 45_000, 'Video, 0:45'],
  ['a short video is made smaller', 8000, 'Video, 0:08'],
] as const) {
  test(`${name} before it goes out, and leaves no file behind`, async ({ startAs, server }) => {
    const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
    phone.system.film = { width: 1080, height: 1920, durationMs }
    await pickVideo(phone, tile)
    if (durationMs > 30_000) {
      await phone.see('Selected part, 0:00 to 0:30')
      expect(phone.system.cached()).toHaveLength(10) // the strip's frames
      await phone.press('Send')
    }
    const { token } = await server.signIn('host')
    const sent = async () =>
      (await server.call(`GET /chats/${server.ids.coffee}/messages`, undefined, token)).body.messages.at(-1)
        ?.media
    const duration_ms = Math.min(durationMs, 30_000)
    await expect.poll(sent).toMatchObject({ kind: 'video', width: 540, height: 960, duration_ms })
    await expect.poll(() => phone.system.cached()).toEqual([])
  })
}

test('a video that can not be cut says so, and nothing of it is left', async ({ startAs, server }) => {
  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  await pickVideo(phone, 'Video, 0:45')
  await phone.see('Selected part, 0:00 to 0:30')
  phone.system.film = null
  await phone.press('Send')
  await phone.see("This video couldn't be prepared. Try another one.")
  await expect.poll(() => phone.system.cached()).toEqual([])
  expect(await server.calls('?path=/chats/*/media')).toEqual([])
})

test('a sign-out while a video is cut leaves nothing of it', async ({ startAs, server }) => {
  let cut = () => {}
  const trim = () =>
    new Promise(done => {
      cut = () => {
        const uri = phone.system.create('MevraVideoTrim', '.mp4')
        done({ uri, durationMs: 8000, sizeBytes: 9, width: 540, height: 960 })
      }
    })
  const phone = await startAs('guest', { modules: { MevraVideoTrim: { trim } } })
  await phone.see('Nearby')
  phone.openLink(`mevra:///chat/${server.ids.coffee}`)
  phone.system.film = { width: 1080, height: 1920, durationMs: 8000 }
  await pickVideo(phone, 'Video, 0:08')
  await expect.poll(() => phone.asked('MevraVideoTrim').flat()).toContain('trim')
  phone.back()
  await phone.press('Menu and profile')
  await phone.press('Sign out')
  await phone.pass(500)
  await phone.press('Tap again to sign out')
  await phone.see('Get started')
  cut()
  await expect.poll(() => phone.system.cached()).toEqual([])
})
