import type { Page } from '@playwright/test'
import { expect, leaveAndReturn, onceRead, type Server, test } from './test.ts'

const shared = (page: Page) =>
  page.evaluate(() =>
    __platform.calls
      .filter(({ facility }) => facility === 'share' || facility === 'links')
      .map(({ op, args }) => [op, ...args]),
  )
const counted = async (server: Server) =>
  (await server.calls('?path=/intents/*/share-events')).map(
    ({ body }) => (body as { channel: string }).channel,
  )

test('an activity goes out in every way that the phone knows', async ({ page, openAs, server }) => {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.context().route(/whatsapp|wa\.me|facebook/, route => route.fulfill({ body: 'another app' }))
  await openAs('guest', `/activity/${server.ids.coffee}`)
  await page.getByRole('button', { name: 'Share this activity' }).click()
  const sheet = page.getByRole('dialog', { name: 'Share this activity' })
  const press = (name: string) => sheet.getByRole('button', { name, exact: true }).click()
  const link = `${server.url}/a/${await server.shareCode('coffee')}`

  await page.evaluate(() => {
    navigator.clipboard.writeText = () => Promise.reject(new Error('refused'))
  })
  await press('Copy link')
  await expect(sheet.getByText('Something went wrong.')).toBeVisible()
  await page.evaluate(() => Reflect.deleteProperty(navigator.clipboard, 'writeText'))
  await press('Copy link')
  await expect(sheet.getByText('Link copied')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(link)

  await press('WhatsApp')
  await press('Facebook')
  await page.evaluate(() => __platform.set('links', { opens: [] }))
  await press('Message (SMS)') // no app for it: the phone's own sheet takes over
  await page.getByRole('alertdialog', { name: 'Share this activity' }).getByRole('button').click()
  await expect.poll(async () => (await shared(page)).length).toBe(4)
  const [whatsapp, facebook, , instead] = await shared(page)
  expect(decodeURIComponent(String(whatsapp![1]))).toMatch(/Coffee · .*\n2 spots left\n.*:\nhttp/)
  expect(facebook![1]).toContain(encodeURIComponent(link))
  expect(instead).toEqual(['text', expect.stringContaining(link), 'Share this activity'])

  await server.fault({ on: 'GET /a/*/story.png', reply: { status: 500 } })
  await press('Instagram story')
  await expect(sheet.getByText("Couldn't prepare the image. Try again.")).toBeVisible()
  const picture = page.waitForEvent('download')
  await press('Instagram story')
  expect((await picture).suggestedFilename()).toBe('Instagram story.png')
  await expect(sheet.getByText(/Pick Instagram/)).toBeVisible()
  expect((await shared(page)).at(-1)).toEqual(['file', expect.any(String), 'image/png', 'Instagram story'])

  await press('QR code')
  await expect(page.getByText(await server.shareCode('coffee'), { exact: true })).toBeVisible()
  await expect(sheet).toBeHidden()
  await expect
    .poll(() => counted(server))
    .toEqual(['copy_link', 'copy_link', 'whatsapp', 'facebook', 'sms', 'story', 'story', 'qr'])
})

test('in Hebrew: a code reads from the left, and another activity never shows it', async ({
  page,
  openAs,
  server,
}) => {
  await page.addInitScript(() => localStorage.setItem('mevra.language', 'he'))
  await openAs('guest', `/activity/${server.ids.coffee}`)
  await page.getByRole('button', { name: /QR/ }).click()
  const code = page.getByText(await server.shareCode('coffee'), { exact: true })
  await expect(code).toHaveCSS('direction', 'ltr')
  await page.getByRole('dialog').getByRole('button', { name: 'סגירה' }).click()
  await expect(code).toBeHidden()
})

test('whoever publishes is asked to share it, until they want to hear no more of it', async ({
  page,
  openAs,
  server,
}) => {
  await page.addInitScript(() => localStorage.setItem('mevra.safetyTipsSeen', '1'))
  await openAs('stranger')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click(onceRead)
  const publish = async () => {
    await page.goto('/create')
    await page.getByRole('radio', { name: 'Outdoor', exact: true }).click()
    await page.getByRole('radio', { name: 'Running', exact: true }).click()
    await press('Publish')
  }
  /** Nobody can be in two places at once. */
  const cancel = async () => {
    const { token } = await server.signIn('stranger')
    const { created } = (await server.call('GET /activities/me', undefined, token)).body
    const run = created.find((one: { activity_type: string }) => one.activity_type === 'running')
    await server.call(`DELETE /intents/${run.id}`, undefined, token)
  }
  const offer = page.getByRole('dialog', { name: 'Share this activity?' })

  await publish()
  await expect(offer).toBeVisible()
  await page.evaluate(() =>
    __platform.emit('notifications', 'tap', { id: 'tap', data: { type: 'friend:request' } }),
  )
  await expect(page).toHaveURL('/friends')
  await expect(offer).toBeHidden()
  await page.getByRole('tab', { name: 'Nearby' }).click()
  await press('Yes, share')
  await expect(page.getByRole('button', { name: 'Copy link' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'QR code', exact: true })).toBeHidden()
  await press('Close')

  await cancel()
  await publish()
  await offer.getByRole('button', { name: 'Not now' }).dblclick()
  await press("No, don't ask again")
  await press('Got it')

  await cancel()
  await publish()
  await expect(page).toHaveURL('/')
  await page.getByRole('tab', { name: 'Activities' }).click() // nothing lies above it
  await expect(page).toHaveURL('/activities')
})

test('the code of an activity stays on the screen when it begins', async ({ page, openAs, server }) => {
  await openAs('host', '/activities')
  await page.getByRole('button', { name: 'Actions for Hike' }).click()
  await page.getByRole('menuitem', { name: "Show the activity's QR code" }).click()
  const code = page.getByText(await server.shareCode('hike'), { exact: true })
  await expect(code).toBeVisible()
  const starts_at = new Date(Date.now() - 60_000).toISOString()
  await leaveAndReturn(page, () => server.door('PATCH /activities/hike', { starts_at }))
  await expect(page.getByText('Happening now')).toBeVisible()
  await expect(code).toBeVisible()
})
