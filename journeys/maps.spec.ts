import type { Page } from '@playwright/test'
import { expect, holdBack, test } from './test.ts'

test.use({ viewport: { width: 390, height: 844 } })

const maps = (page: Page) => page.getByRole('region', { name: 'Maps', exact: true })
const locked = (page: Page) => page.getByRole('button', { name: /^Map locked/ })
const pin = (page: Page) => page.getByRole('button', { name: 'Coffee, Noa' })
const picture = (page: Page) => page.locator('canvas')

/** One of those on the page of controls, with `mark` on it. */
async function openMap(page: Page, sample: string, mark: string): Promise<void> {
  await page.getByText(sample, { exact: true }).click()
  await expect(maps(page).getByLabel(mark).first()).toBeVisible()
  await maps(page).scrollIntoViewIfNeeded()
}

/** From the left upper corner of the map, whatever the page does. */
async function placeOf(page: Page, mark: string) {
  const [map, { x, y }] = await Promise.all([
    picture(page).boundingBox(),
    maps(page)
      .getByLabel(mark)
      .first() // a face has its name, too
      .boundingBox()
      .then(box => box!),
  ])
  return { x: Math.round(x - map!.x), y: Math.round(y - map!.y) }
}

async function drag(page: Page): Promise<void> {
  const { x, y } = (await picture(page).boundingBox())!
  await page.mouse.move(x + 60, y + 120)
  await page.mouse.down()
  await page.mouse.move(x + 100, y + 140, { steps: 5 })
  await page.mouse.up()
}

test('a locked map lets the page scroll, a double tap frees it, and a pin can be pressed', async ({
  openAs,
  page: opened,
}) => {
  // with texts of another size, a style may lose what lets touches through
  await opened.addInitScript(() => localStorage.setItem('mevra.a11y', '{"textScale":1.3}'))
  const page = await openAs('guest', '/controls')
  await openMap(page, '3 pins', 'Coffee, Noa')
  const before = await placeOf(page, 'Coffee, Noa')
  const top = (await picture(page).boundingBox())!.y

  await locked(page).hover()
  await page.mouse.wheel(0, 100)
  await expect.poll(async () => (await picture(page).boundingBox())!.y).toBeLessThan(top)
  await drag(page)
  expect(await placeOf(page, 'Coffee, Noa')).toEqual(before)

  await locked(page).click()
  await expect(locked(page)).toBeVisible()
  await locked(page).dblclick()
  await expect(page.getByText('Map active')).toBeVisible()
  await drag(page)
  await expect.poll(async () => (await placeOf(page, 'Coffee, Noa')).x).toBeGreaterThan(before.x + 20)
  await pin(page).click()
  await expect(page.getByText('Selected: pin-0')).toBeVisible()

  await page.getByRole('button', { name: /^Lock the map/ }).click()
  await expect(locked(page)).toBeVisible()
})

test('a keyboard frees the map with one press, moves it, and finds a pin below others', async ({
  openAs,
}) => {
  const page = await openAs('guest', '/controls')
  await openMap(page, '300 pins', 'Coffee, Noa')
  await locked(page).press('Enter')
  await expect(page.getByText('Map active')).toBeVisible()
  const before = await placeOf(page, 'Coffee, Noa')
  await picture(page).press('ArrowRight')
  await expect.poll(async () => (await placeOf(page, 'Coffee, Noa')).x).toBeLessThan(before.x - 20)
  await pin(page).press('Enter')
  await expect(page.getByText('Selected: pin-0')).toBeVisible()
  await expect(pin(page)).toBeFocused()
  await pin(page).click({ trial: true }) // it lies on top now
})

test('what lies around: clusters open, a point says its name, and nothing is asked for twice', async ({
  openAs,
  server,
}) => {
  const cafe = (id: string, name: string, lng: number) => ({
    id,
    name,
    category: 'cafe',
    kind: 'cafe',
    lat: 32.0021,
    lng,
  })
  const pois = [cafe('a', 'Harbour Café', 34.7381), cafe('b', 'Pier Bar', 34.7386)]
  await server.fault({ on: 'GET /places/pois', times: 0, reply: { status: 200, body: { pois } } })
  const page = await openAs('guest', '/controls')
  await openMap(page, '3 pins', 'Coffee, Noa')
  await locked(page).dblclick()
  await page.getByRole('button', { name: 'My location' }).click()
  const place = async () => (await placeOf(page, 'Coffee, Noa')).x
  await expect.poll(place).toBeGreaterThan(330) // a press on the way there would end it

  const middle = { x: 179, y: 120 }
  await expect(async () => {
    await picture(page).click({ position: middle })
    expect(await place()).toBeGreaterThan(2 * middle.x) // twice as close: out of sight
  }).toPass()
  await expect(async () => {
    await picture(page).click({ position: { ...middle, x: middle.x - 23 } })
    await expect(page.getByText('Harbour Café')).toBeVisible({ timeout: 1000 })
  }).toPass()
  await expect(page.getByText('Cafes')).toBeVisible()
  await page.getByRole('button', { name: 'Close', exact: true }).click()
  await expect(page.getByText('Harbour Café')).toBeHidden()

  const asked = (await server.calls()).filter(({ path }) => path.includes('/places/pois'))
  const boxes = asked.map(({ query }) => query.bbox)
  expect(new Set(boxes).size).toBe(boxes.length)
})

test('the 3D view, asked for before the map is there, and back, and whose map it is', async ({ openAs }) => {
  const page = await openAs('guest', '/controls')
  const bringMap = await holdBack(page, /maplibre/)
  await openMap(page, 'No pins', 'My location')
  const northUp = page.getByRole('button', { name: 'North up and flat' })
  await page.getByRole('button', { name: '3D view' }).click()
  bringMap()
  await expect(northUp).toBeVisible()
  await page.getByRole('button', { name: 'Flat view' }).click()
  await expect(northUp).toBeHidden()
  const told = page.waitForEvent('dialog')
  const pressed = page.getByRole('button', { name: 'About this map' }).click() // also while the map is locked
  expect((await told).message()).toContain('MapLibre')
  await (await told).accept()
  await pressed
  const asked = await page.evaluate(() => __platform.calls.filter(({ facility }) => facility === 'vectorMap'))
  expect(asked).toEqual([{ facility: 'vectorMap', op: 'attribution', args: [] }])
})

test('a map is drawn as the network has it, and else its pins stand on an empty one', async ({
  openAs,
  page: opened,
}) => {
  await opened.addInitScript(() => {
    globalThis.__platformPreset = { vectorMap: { style: 'real' } }
  })
  const openmaptiles = { type: 'vector', tiles: ['https://tiles.test/{z}/{x}/{y}'], maxzoom: 14 }
  const streets = { id: 'streets', type: 'line', source: 'openmaptiles', 'source-layer': 'transportation' }
  await opened.route('https://**/styles/*', route =>
    route.fulfill({ json: { version: 8, sources: { openmaptiles }, layers: [streets] } }),
  )
  const tile = opened.waitForRequest(/tiles\.test/)
  const page = await openAs('guest', '/controls')
  await openMap(page, '3 pins', 'Coffee, Noa')
  await tile

  await page.route('https://**/styles/*', route => route.abort())
  await page.reload()
  await openMap(page, '3 pins', 'Coffee, Noa')
})

test('where a browser draws nothing in 3D, there is neither a map nor its buttons', async ({
  page,
  openAs,
}) => {
  await page.addInitScript(() => {
    HTMLCanvasElement.prototype.getContext = () => null
  })
  await openAs('guest', '/controls')
  await page.getByText('3 pins', { exact: true }).click()
  await expect(page.getByText('Selected: nothing')).toBeVisible()
  await expect(page.getByRole('button', { name: 'About this map' })).toBeHidden()
})

test('Hebrew does not turn a map round', async ({ openAs }) => {
  const page = await openAs('guest', '/controls')
  const places = async () => {
    await openMap(page, 'Routes', 'Noa')
    return { flag: await placeOf(page, 'Harbour Café'), noa: await placeOf(page, 'Noa') }
  }
  const english = await places()
  expect(english.noa.x).toBeGreaterThan(english.flag.x)
  await page.evaluate(() => localStorage.setItem('mevra.language', 'he'))
  await page.reload()
  await expect(page.locator('html')).toHaveAttribute('dir', 'rtl')
  expect(await places()).toEqual(english)
})
