import type { Locator, Page } from '@playwright/test'
import { plainPng } from '../devserver/core/picture.ts'
import { he } from '../src/i18n/locales/he.ts'
import { expect, held, onceRead, type Server, test } from './test.ts'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const messages = (page: Page) => page.getByTestId('messages')
const photos = (page: Page) => messages(page).getByRole('button', { name: 'Photo', exact: true })
const png = (width: number, height: number) => ({
  name: 'beach.png',
  mimeType: 'image/png',
  buffer: plainPng(width, height, [60, 160, 190]),
})

/** Through the system's own picker, from the camera that is open. */
async function choose(page: Page, file: { name: string; mimeType: string; buffer: Buffer }): Promise<void> {
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'All photos').first().click()
  expect(await (await chooser).element().evaluate(input => input.isConnected)).toBe(true)
  await (await chooser).setFiles(file)
}
async function openGallery(page: Page): Promise<void> {
  await button(page, 'Take a photo or video').click()
  await button(page, 'Gallery').click()
}

const uploads = (server: Server) => server.calls('?path=/chats/*/media')

/** The photos and videos of a room. */
async function stored(server: Server, room = server.ids.coffee): Promise<unknown[]> {
  const { token } = await server.signIn('host')
  const { body } = await server.call(`GET /chats/${room}/messages`, undefined, token)
  return body.messages.flatMap(({ media }: { media?: unknown }) => media ?? [])
}

test('a photo is made smaller, refused, sent again, and replaced', async ({ openAs, openBeside, server }) => {
  const chat = `/chat/${server.ids.coffee}`
  const guest = await openAs('guest', chat)
  const host = await openBeside('host', chat)
  const refusal = { error: 'media_rejected', reason: 'policy_violation' }
  await server.fault({ on: 'POST /chats/*/media', reply: { status: 422, body: refusal } })
  await openGallery(guest)
  await choose(guest, png(4000, 3000))
  await guest.getByText("This photo or video isn't allowed on Mevrando. · Tap to retry").click()
  await expect(photos(host)).toHaveCount(1)
  expect(await stored(server)).toEqual([{ kind: 'image', width: 1024, height: 768 }])
  const attempts = (await uploads(server)).map(({ body }) => Object(body))
  expect(attempts.map(({ file }) => file.name)).toEqual(['photo.jpg', 'photo.jpg'])
  expect(attempts[0].client_id).toBe(attempts[1].client_id)

  await expect(guest.getByRole('dialog')).toHaveCount(0) // it fades over the chat
  await photos(guest).click(held)
  await button(guest, 'Replace photo').click()
  await button(guest, 'Gallery').click()
  await choose(guest, { ...png(1, 1), buffer: Buffer.from('no picture') })
  await expect(guest.getByText("This file couldn't be read. Try another one.")).toBeVisible()
  await choose(guest, png(600, 900)) // still in place of the first
  await expect(host.getByText('edited')).toBeVisible()
  expect(await stored(server)).toEqual([{ kind: 'image', width: 600, height: 900 }])
  await expect(photos(guest)).toHaveCount(1)

  const size = async () => (await host.getByRole('img', { name: 'Photo' }).boundingBox())?.width ?? 0
  await photos(host).click()
  await expect.poll(size).toBeGreaterThan(100)
  const before = await size()
  await host.getByRole('img', { name: 'Photo' }).dblclick()
  await expect.poll(size).toBeCloseTo(2.5 * before, 0)
  await host.keyboard.press('Escape')
  await expect(host.getByRole('img', { name: 'Photo' })).toBeHidden()
})

test('on a computer without a camera one chooses from its files at once', async ({
  page,
  openAs,
  server,
}) => {
  await page.addInitScript(() => {
    navigator.mediaDevices.enumerateDevices = async () => []
  })
  await openAs('host', `/chat/${server.ids.coffee}`)
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Take a photo or video').click()
  await (await chooser).setFiles(png(600, 900))
  await expect(photos(page)).toHaveCount(1)
})

test('going back sends nothing, and a photo that fails after its chat was left is told', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', '/friends')
  await button(page, /Coffee/).click()
  let arrive = () => {}
  const arrived = new Promise<void>(resolve => {
    arrive = resolve
  })
  await page.route('**/far-away.png', async route => {
    await arrived
    await route.fulfill({ contentType: 'image/png', body: png(300, 300).buffer })
  })
  await page.evaluate(
    thumbnail => {
      const about = { kind: 'photo' as const, width: 300, height: 300, durationMs: null, fileName: null }
      __platform.set('build', { lacks: [] })
      __platform.set('mediaLibrary', {
        assets: [
          { id: 'far', thumbnail, file: '/far-away.png', ...about },
          { id: 'near', thumbnail, ...about },
        ],
      })
    },
    `data:image/png;base64,${png(30, 30).buffer.toString('base64')}`,
  )
  await openGallery(page)
  await button(page, 'Photo').first().click()
  await expect(page.getByText('Getting it ready…')).toBeVisible()
  await page.keyboard.press('Escape')
  const fetched = page.waitForResponse('**/far-away.png')
  arrive()
  await fetched

  await server.fault({ on: 'POST /chats/*/media', delay_ms: 1500, reply: { status: 413 } })
  await openGallery(page)
  await button(page, 'Photo').nth(1).click()
  await expect.poll(async () => (await uploads(server)).length).toBe(1)
  await page.goBack()
  await expect(
    page.getByText('The file is too large (photos up to 10 MB, videos up to 50 MB).'),
  ).toBeVisible()
  expect(await uploads(server)).toHaveLength(1)
})

test('the camera is allowed in the settings, and takes a video, which is saved and shared', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', `/chat/${server.ids.coffee}`)
  await expect(button(page, 'Take a photo or video')).toBeEnabled({ timeout: 20_000 })
  await page.evaluate(() => {
    __platform.set('build', { lacks: ['videoTrim'] })
    const allowed = { granted: true, canAskAgain: true, answer: true }
    __platform.set('camera', {
      camera: { granted: false, canAskAgain: false, answer: false },
      microphone: allowed,
    })
  })
  await button(page, 'Take a photo or video').click()
  await expect(
    page.getByText('Camera access is off. You can turn it on in the device settings.'),
  ).toBeVisible()
  await page.evaluate(() => {
    __platform.set('appState', { state: 'background' })
    __platform.set('camera', { camera: { granted: true, canAskAgain: true, answer: true } })
    __platform.set('appState', { state: 'active' })
  })
  await page.getByRole('tab', { name: 'Video' }).click()
  await button(page, 'Start recording').click()
  await expect(page.getByText(/0:(0[1-9]|[12]\d) \/ 0:30/)).toBeVisible()
  await button(page, 'Stop recording').click()

  const video = messages(page).getByRole('button', { name: /^Video, 0:\d\d$/ })
  await video.click()
  await expect
    .poll(() => page.locator('video').evaluate((film: HTMLVideoElement) => film.currentTime))
    .toBeGreaterThan(0)
  await button(page, 'Close').click()
  await expect(page.getByRole('dialog')).toHaveCount(0) // it fades over the chat

  const share = async (how: string) => {
    await video.click(held)
    await button(page, 'Share').click()
    await button(page, how).click()
  }
  await share('Save video to device')
  await expect(page.getByText('Video saved to your device')).toBeVisible()
  const file = page.waitForEvent('download')
  await share('Send to another app')
  expect((await file).suggestedFilename()).toBe('video.mp4')
  const asked = () =>
    page.evaluate(() =>
      __platform.calls.filter(({ op }) => op === 'save' || op === 'file').map(({ args }) => args[1]),
    )
  await expect.poll(asked).toEqual([undefined, 'video/mp4'])
})

test.describe('on a touch screen', () => {
  test.use({ hasTouch: true })

  test('two fingers enlarge a photo and make it small again, and a swipe is no tap', async ({
    openAs,
    server,
  }) => {
    const { token } = await server.signIn('host')
    const form = new FormData()
    form.append('file', new Blob([new Uint8Array(png(400, 300).buffer)]), 'beach.png')
    form.append('client_id', 'beach')
    await server.call(`POST /chats/${server.ids.coffee}/media`, form, token)
    const page = await openAs('guest', `/chat/${server.ids.coffee}`)
    await photos(page).tap()
    const photo = page.getByRole('img', { name: 'Photo' })
    const width = async () => (await photo.boundingBox())?.width
    await expect.poll(width).toBe(1280)
    await page.waitForTimeout(onceRead.delay)

    const fingers = await page.context().newCDPSession(page)
    /** Each finger by its way along a line. */
    const move = async (...ways: [from: number, to: number][]) => {
      const at = (part: number) =>
        ways.map(([from, to], id) => ({ id, x: from + (to - from) * part, y: 300 }))
      const tell = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: ReturnType<typeof at>) =>
        fingers.send('Input.dispatchTouchEvent', { type, touchPoints })
      for (let count = 1; count <= ways.length; count++) await tell('touchStart', at(0).slice(0, count))
      for (let step = 1; step <= 10; step++) await tell('touchMove', at(step / 10))
      for (let count = ways.length - 1; count >= 0; count--) await tell('touchEnd', at(1).slice(0, count))
    }
    await move([600, 400], [700, 900])
    await expect.poll(width).toBeGreaterThan(2000)
    await move([300, 600], [900, 650])
    await expect.poll(width).toBe(1280)
    await move([600, 700])
    await move([600, 700])
    await page.waitForTimeout(300) // as long as it would take to enlarge it
    expect(await width()).toBe(1280)

    await photo.dblclick({ position: { x: 1270, y: 700 } })
    await expect.poll(width).toBe(3200)
    await page.setViewportSize({ width: 360, height: 740 })
    const end = async () => {
      const { x, width } = (await photo.boundingBox())!
      return Math.round(x + width)
    }
    await expect.poll(end).toBe(360) // not short of it: what is enlarged fills the screen

    await page.keyboard.press('Escape')
    await page.setViewportSize({ width: 320, height: 640 })
    await expect.poll(async () => (await photos(page).boundingBox())?.width).toBeLessThan(220) // as its message
  })
})

test.describe('in Hebrew', () => {
  test.use({ locale: 'he-IL' })
  const { media } = he.chat

  test('a long video is cut by finger and by key, while time runs to the right', async ({
    openAs,
    server,
  }) => {
    const page = await openAs('guest', `/chat/${server.ids.coffee}`)
    await expect(button(page, media.camera)).toBeEnabled({ timeout: 20_000 }) // after a restart
    await page.evaluate(async () => {
      const canvas = document.createElement('canvas')
      const drawing = canvas.getContext('2d')!
      const moving = setInterval(() => drawing.fillRect(0, 0, 300 * Math.random(), 150), 20)
      const recorder = new MediaRecorder(canvas.captureStream())
      const recorded = new Promise<Blob>(done => {
        recorder.ondataavailable = ({ data }) => done(data)
      })
      recorder.start()
      setTimeout(() => recorder.stop(), 800)
      const film = URL.createObjectURL(await recorded)
      clearInterval(moving)
      __platform.set('build', { lacks: [] })
      const about = {
        kind: 'video' as const,
        width: 300,
        height: 150,
        durationMs: 45_000,
        fileName: 'film.webm',
      }
      __platform.set('mediaLibrary', {
        assets: [{ id: 'film', thumbnail: canvas.toDataURL(), file: film, ...about }],
      })
    })
    await button(page, media.camera).click()
    await button(page, he.capture.gallery).click()
    await button(page, media.a11yVideo.replace('{{length}}', '0:45')).click()

    const part = (start: string, end: string) =>
      page.getByRole('slider', { name: new RegExp(`${start}.*${end}`) })
    await expect(button(page, media.trim.pause)).toBeFocused() // the window gives it once, and would take it back
    await page.setViewportSize({ width: 740, height: 360 })
    const film = page.getByRole('dialog').locator('video')
    await expect.poll(async () => (await film.boundingBox())?.height).toBeGreaterThan(200) // one sees what one cuts
    await page.setViewportSize({ width: 1280, height: 720 })
    await part('0:00', '0:30').press('ArrowRight')
    const drag = async (grip: Locator, dx: number) => {
      const box = (await grip.boundingBox())!
      const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
      await page.mouse.move(x, y)
      await page.mouse.down()
      await page.mouse.move(x + dx, box.y, { steps: 5 })
      await page.mouse.up()
      return box
    }
    const before = await drag(part('0:01', '0:31'), 900)
    await expect(part('0:15', '0:45')).toBeVisible()
    expect((await part('0:15', '0:45').boundingBox())!.x).toBeGreaterThan(before.x)
    await drag(page.getByRole('slider', { name: media.trim.endHandle.replace('{{time}}', '0:45') }), -900)
    await expect(part('0:15', '0:16')).toBeVisible()

    await button(page, media.trim.send).click()
    await expect.poll(() => stored(server)).toMatchObject([{ kind: 'video', width: 300, height: 150 }])
    const cuts = await page.evaluate(() =>
      __platform.calls.filter(({ op }) => op === 'trim').map(({ args }) => args),
    )
    expect(cuts).toEqual([[15_000, 16_000, 540]])
  })
})
