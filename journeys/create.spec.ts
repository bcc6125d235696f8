import type { Page, Route } from '@playwright/test'
import { he } from '../src/i18n/locales/he.ts'
import {
  answer,
  expect,
  holdBack,
  leaveAndReturn,
  onceRead,
  type Server,
  sleepAndWake,
  test,
} from './test.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const radio = (page: Page, name: string) => page.getByRole('radio', { name, exact: true })
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const publish = (page: Page) => button(page, 'Publish')
const title = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
const details = (page: Page) => page.getByLabel('Details (optional)')
const knowsTips = (page: Page) => page.addInitScript(() => localStorage.setItem('mevra.safetyTipsSeen', '1'))

/** Back to the form, past the offer to share what has just been published. */
async function openAnother(page: Page): Promise<void> {
  await button(page, 'Not now').click()
  await button(page, 'Yes, keep asking').click(onceRead)
  await tab(page, 'I want to…').click()
}

/** What the app has asked the server to open. */
async function drafts(server: Server): Promise<Record<string, unknown>[]> {
  const calls = await server.calls('?path=/intents')
  return calls.filter(({ on }) => on === 'POST /intents').map(({ body }) => body as Record<string, unknown>)
}

test('a hike for friends, tomorrow at ten, to a place with a warning, with a photo', async ({
  openAs,
  server,
}) => {
  const page = await openAs('stranger', '/create')
  await radio(page, 'Outdoor').click()
  await radio(page, 'Hike').click()
  await details(page).fill('Two hours, and a spring to swim in.')
  await button(page, 'Add photo').click()
  await button(page, 'Take a photo').click()
  await expect(page.getByRole('img', { name: 'Activity cover photo' })).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0) // and with it goes the focus, back to the button

  const where = page.getByLabel('Where to? (optional)')
  await where.evaluate(field => field.scrollIntoView({ block: 'end' }))
  await where.pressSequentially('south', { delay: 30 })
  const found = button(page, 'South Springs')
  const gap = async () => (await tab(page, 'Nearby').boundingBox())!.y - (await found.boundingBox())!.y
  await expect.poll(gap).toBeGreaterThan(44) // the tabs don't lie over it
  await found.click()
  const warning = page.getByRole('dialog', { name: 'Destination in Area C: check for closed areas' })
  await expect(button(page, 'Set this destination')).toBeDisabled()
  await warning.getByRole('checkbox').click()
  await button(page, 'Set this destination').click()
  await expect(button(page, 'Remove destination')).toBeVisible()
  expect(await server.calls('?path=/places/search')).toHaveLength(1)

  await radio(page, 'Private').click()
  await page.getByRole('slider').filter({ hasText: 'Right now' }).click() // a mouse doesn't swipe
  await page.getByRole('slider').filter({ hasText: 'Today' }).press('ArrowRight')
  await expect(page.getByText(/^Starts: .* 10:00$/)).toBeVisible()

  await server.fault({ on: 'POST /intents/*/cover', cut: 'before' })
  await publish(page).click()
  await button(page, 'Got it').click() // of the safety tips
  await expect(page.getByRole('dialog', { name: 'Share this activity?' })).toBeVisible()
  await expect(page).toHaveURL('/')
  expect(await drafts(server)).toMatchObject([
    {
      activity_type: 'hike',
      destination: { name: 'South Springs' },
      destination_zone_ack: 'area_c',
      visibility: 'friends',
      ttl_minutes: 60,
    },
  ])
  const uploads = async () => (await server.calls('?path=/intents/*/cover')).map(({ status }) => status)
  await expect.poll(uploads).toEqual([null, 204])
})

test('an idea of one’s own is published once, and others see it at once', async ({
  page,
  openAs,
  openBeside,
  server,
}) => {
  const other = await openBeside('guest')
  await expect(title(other, 'Games')).toBeVisible()
  await knowsTips(page)
  await openAs('stranger', '/create')
  await button(page, 'Dictate').click()
  await details(page).fill('Kites on the beach!')
  await page.evaluate(() => __platform.emit('speech', 'result', 'bring your own', true))
  await expect(details(page)).toHaveValue('Kites on the beach! bring your own')
  await details(page).fill('Kites on the beach!\nBring your own.')
  await expect(page.getByText('The activity will be called “Kites on the beach”')).toBeVisible()

  await server.fault({ on: 'POST /intents', delay_ms: 1500 })
  await publish(page).dblclick()
  await expect(details(page)).not.toBeEditable() // what is changed now would not be published
  await expect(radio(page, 'Private')).toBeDisabled()
  await expect(title(other, 'Kites on the beach')).toBeVisible()
  expect(await drafts(server)).toHaveLength(1)
  await openAnother(page)
  await expect(details(page)).toHaveValue('')
  await expect(title(page, 'What do you want to do now?')).toBeInViewport()

  await tab(page, 'Activities').click()
  await expect(page.getByText('Bring your own.', { exact: true })).toBeVisible() // the title stands above
})

test('two plans at the same time are given up one after the other', async ({ page, openAs, server }) => {
  await knowsTips(page)
  const mine = (key: string, part: object) => ({
    key,
    start_minutes: 45,
    draft: { activity_type: key },
    ...part,
  })
  const { ids } = await server.door('POST /seed', {
    activities: [mine('walk', { host: 'stranger' }), mine('beer', { host: 'host', members: ['stranger'] })],
  })
  await openAs('stranger', '/create?idea=study')
  await page.getByRole('slider').filter({ hasText: 'Right now' }).press('ArrowRight')
  await publish(page).click()
  const question = page.getByRole('dialog', { name: 'You already have an activity at this time' })
  await expect(question).toContainText('Walk')
  await button(page, 'Replace activity').click(onceRead)
  await expect(question).toContainText('Beer')
  await button(page, 'Replace activity').click(onceRead)
  await expect(question).toBeHidden()
  await expect(page).toHaveURL('/')
  const replaced = (await drafts(server)).map(draft => draft.replace_conflict_ids)
  expect(replaced).toEqual([undefined, [ids.walk], [ids.walk, ids.beer]])
})

test('"Do it again" brings everything back for the same weekday, and tells who was there', async ({
  page,
  openAs,
  server,
}) => {
  await knowsTips(page)
  const draft = {
    activity_type: 'custom',
    custom_title: 'Chess',
    description: 'Two boards',
    max_participants: 4,
  }
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'chess', host: 'stranger', start_minutes: -120, members: ['guest'], draft }],
  })
  await openAs('stranger', `/create?again=${ids.chess}`)
  await expect(page.getByText('Daniel will be told once you publish.', { exact: false })).toBeVisible()
  await expect(page).toHaveURL('/create') // or the next one could not be told from it
  await expect(details(page)).toHaveValue('Chess\nTwo boards')
  await publish(page).click()
  await expect(page).toHaveURL('/')
  const [sent] = await drafts(server)
  expect(sent).toMatchObject({
    activity_type: 'custom',
    custom_title: 'Chess',
    max_participants: 4,
    again_of: ids.chess,
  })
  const days = (Date.parse(String(sent?.scheduled_at)) - Date.now()) / 86_400_000
  expect(days).toBeCloseTo(7 - 2 / 24, 1) // it began two hours ago
})

test('what was for women alone is repeated for women alone, also by whom the app doesn’t know yet', async ({
  page,
  openAs,
  server,
}) => {
  await knowsTips(page)
  const draft = { activity_type: 'coffee', target_gender: 'female_only' }
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'coffee', host: 'stranger', start_minutes: -120, draft }],
  })
  const profile = { on: 'GET /profiles/me', reply: { status: 500 } }
  await server.fault({ ...profile, times: 0 })
  await openAs('stranger', `/create?again=${ids.coffee}`)
  const audience = page.getByRole('slider', { name: 'Who can join?' })
  await expect(audience).toContainText('Intended for women')
  await publish(page).click()
  await expect(page).toHaveURL('/')
  expect(await drafts(server)).toMatchObject([{ target_gender: 'female_only' }])

  await openAnother(page)
  await expect(audience).toContainText('Everyone')
  await server.door('DELETE /faults')
  await tab(page, 'Nearby').click()
  await tab(page, 'I want to…').click()
  await expect(async () => {
    await audience.press('ArrowRight')
    await expect(audience).toContainText('Intended for women', { timeout: 500 })
  }).toPass()
})

test('what was for a group that is gone is not repeated for all friends, nor is another idea a repetition', async ({
  openAs,
  server,
}) => {
  const { crew } = (
    await server.door('POST /seed', {
      groups: [{ key: 'crew', owner: 'host', name: 'Beach crew', members: ['guest'] }],
    })
  ).ids
  const draft = { activity_type: 'beer', visibility: 'friends', visible_group_ids: [crew] }
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'beer', host: 'host', start_minutes: -120, draft }],
  })
  await server.call(`DELETE /friends/groups/${crew}`, undefined, (await server.signIn('host')).token)
  const page = await openAs('host', `/create?again=${ids.beer}`)
  await expect(page.getByText('Group not found.')).toBeVisible()
  await expect(publish(page)).toBeDisabled()
  await radio(page, 'All my friends').click()
  await expect(publish(page)).toBeEnabled()

  const banner = page.getByText('Same activity next week', { exact: false })
  await expect(banner).toBeVisible()
  await radio(page, 'Indoor').click()
  await radio(page, 'Coffee').click()
  await expect(banner).toBeHidden()
})

test('a group that was deleted on another phone has to be chosen anew', async ({ page, openAs, server }) => {
  await knowsTips(page)
  const { ids } = await server.door('POST /seed', {
    groups: [{ key: 'crew', owner: 'host', name: 'Beach crew', members: ['guest'] }],
  })
  await openAs('host', '/create?idea=study')
  await radio(page, 'Private').click()
  await radio(page, 'Beach crew').click()
  await server.call(`DELETE /friends/groups/${ids.crew}`, undefined, (await server.signIn('host')).token)
  await publish(page).click()
  await expect(radio(page, 'Beach crew')).toBeHidden()
  await expect(radio(page, 'All my friends')).not.toBeChecked()
  await expect(publish(page)).toBeDisabled()
  await radio(page, 'All my friends').click()
  await expect(publish(page)).toBeEnabled()
})

test('what was meant for something else isn’t published with what is done again', async ({
  page,
  openAs,
  server,
}) => {
  await knowsTips(page)
  const destination = { name: 'Old Port', lat: 32.01, lng: 34.745 }
  const draft = { activity_type: 'coffee', destination }
  await server.door('POST /seed', {
    activities: [{ key: 'coffee', host: 'stranger', start_minutes: -180, members: ['guest'], draft }],
  })
  await openAs('stranger', '/create')
  await details(page).fill('Chess')
  await button(page, 'Add photo').click()
  await button(page, 'Take a photo').click()
  const photo = page.getByRole('img', { name: 'Activity cover photo' })
  await expect(photo).toBeVisible()
  await page.getByLabel('Where to? (optional)').fill('Harbour')
  await server.fault({ on: 'GET /places/zone', delay_ms: 2000 })
  const looksUp = page.waitForResponse(/places\/zone/)
  await page.getByRole('button', { name: /^Harbour Café/ }).click()

  await tab(page, 'Nearby').click()
  const release = await holdBack(page, /\/again/)
  await button(page, 'Do it again').click()
  await expect(publish(page)).toBeDisabled() // the chess would go out
  release()
  await expect(page.getByText('Old Port')).toBeVisible()
  await expect(publish(page)).toBeEnabled()
  await expect(photo).toBeHidden()
  await looksUp
  await publish(page).click()
  await expect(page).toHaveURL('/')
  expect(await drafts(server)).toMatchObject([{ activity_type: 'coffee', destination }])
})

test('what comes back while the form is out of sight stands at its time', async ({ page, openAs }) => {
  await knowsTips(page)
  await openAs('guest', '/create')
  await details(page).fill('Chess')
  await page.getByRole('slider').filter({ hasText: 'Right now' }).press('ArrowRight')
  await page.getByRole('slider').filter({ hasText: 'Today' }).press('ArrowRight')
  await tab(page, 'Join something').click()
  await radio(page, 'Indoor').click()
  await radio(page, 'Study').click()
  await button(page, 'Or open Study myself').click()
  const wheel = page.getByRole('slider', { name: 'Choose a time' })
  for (const time of ['10:30', '11:00', '11:30']) {
    await wheel.press('ArrowDown')
    await expect(wheel).toHaveAttribute('aria-valuetext', time)
  }
  await wheel.getByText('11:00').dragTo(wheel.getByText('12:00'))
  expect(await page.evaluate(() => String(getSelection()))).toBe('') // marking them would turn the wheel
  const release = await holdBack(page, /\/intents$/)
  await publish(page).click()
  await tab(page, 'Nearby').click()
  await expect(details(page)).toBeHidden()
  release()
  await openAnother(page)
  await expect(details(page)).toHaveValue('Chess')
  await expect(page.getByText(/^Starts: .* 10:00$/)).toBeVisible()
  await wheel.scrollIntoViewIfNeeded()
  await expect(wheel.getByText('10:00')).toBeInViewport() // of its three rows
})

test('a place that was typed or picked is not lost on the way', async ({ page, openAs, server }) => {
  await knowsTips(page)
  await openAs('stranger', '/create?idea=chess')
  const lookAround = async () => {
    await tab(page, 'Join something').click()
    await tab(page, 'Open an activity').click()
  }
  const where = page.getByLabel('Where to? (optional)')
  const hint = page.getByText('Choose a place from the list, or clear the field.')
  await radio(page, 'New idea').click()
  await details(page).fill('Chess in the park')
  await expect(publish(page)).toBeEnabled()
  await where.fill('Harbour')
  await expect(hint).toBeVisible()
  await expect(publish(page)).toBeDisabled()
  await lookAround()
  await expect(where).toHaveValue('Harbour')
  await expect(publish(page)).toBeDisabled()

  const release = await holdBack(page, /places\/zone/)
  await page.getByRole('button', { name: /^Harbour Café/ }).click()
  await expect(hint).toBeHidden()
  await lookAround()
  await expect(publish(page)).toBeDisabled()
  release()
  await expect(button(page, 'Remove destination')).toBeVisible()
  await publish(page).click()
  await expect(page).toHaveURL('/')
  expect(await drafts(server)).toMatchObject([{ destination: { name: 'Harbour Café' } }])
})

test('a hundred activities to join are drawn as one comes near them', async ({ openAs, server }) => {
  const hosts = Array.from({ length: 100 }, (_, n) => `h${n}`)
  await server.door('POST /seed', {
    users: hosts.map(key => ({ key, profile: { display_name: key, birth_date: '1995-01-01' } })),
    activities: hosts.map(host => ({ key: host, host, draft: { activity_type: 'walk' } })),
  })
  const page = await openAs('stranger', '/create?mode=join&idea=walk')
  const cards = title(page, 'Walk')
  await expect(cards.first()).toBeVisible()
  expect(await cards.count()).toBeLessThan(30)
  await expect(async () => {
    await button(page, 'Let me know').scrollIntoViewIfNeeded()
    await expect(cards).toHaveCount(100, { timeout: 500 })
  }).toPass()
})

test('a time of today that has passed gives way to the first one that is left', async ({ page, openAs }) => {
  await knowsTips(page)
  await page.clock.install()
  await openAs('stranger', '/create?idea=beer')
  await page.getByRole('slider').filter({ hasText: 'Right now' }).press('ArrowRight')
  const wheel = page.getByRole('slider', { name: 'Choose a time' })
  const first = await wheel.getAttribute('aria-valuetext')
  const later = (halfHours: number) => {
    const [hour, minute] = first!.split(':').map(Number)
    const minutes = hour! * 60 + minute! + 30 * halfHours
    return `${Math.floor(minutes / 60)}:${minutes % 60 === 0 ? '00' : '30'}`
  }
  const stands = async (time: string) => {
    await expect(wheel).toHaveAttribute('aria-valuetext', time)
    await expect(page.getByText(new RegExp(`^Starts: .* ${time}$`))).toBeVisible()
    await expect(publish(page)).toBeEnabled()
  }
  await stands(later(0))

  await page.clock.fastForward('30:00') // while somebody looks
  await stands(later(1))

  await tab(page, 'Nearby').click()
  await page.clock.fastForward('02:00:00')
  await tab(page, 'I want to…').click()
  await stands(later(5))

  await sleepAndWake(page)
  await stands(later(7))
})

test('what was chosen for a day stays on that day over midnight', async ({
  page,
  openAs,
  server,
  timezoneId,
}) => {
  await knowsTips(page)
  const here = new Date(new Date().toLocaleString('en-US', { timeZone: timezoneId }))
  const late = Date.now() + new Date(here).setHours(23, 58, 0, 0) - here.getTime()
  await server.door('POST /clock', { now: new Date(late).toISOString() })
  await page.clock.install({ time: late })
  await openAs('stranger', '/create?idea=beer')
  const day = (name: string) => page.getByRole('slider').filter({ hasText: name })
  await day('Right now').press('ArrowRight')
  await expect(day('Tomorrow')).toBeVisible() // today has no time left
  const starts = page.getByText(/^Starts: .* 10:00$/)
  const chosen = await starts.textContent()

  await server.door('POST /clock', { advance_ms: 180_000 })
  await page.clock.fastForward(180_000)
  await expect(async () => {
    await page.clock.fastForward(1000)
    await expect(day('Today')).toBeVisible({ timeout: 500 })
  }).toPass({ timeout: 15_000 })
  await expect(starts).toHaveText(chosen!)
  await expect(publish(page)).toBeEnabled()
})

test('a friend hears of the activity that was opened for them, not of one opened later', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', `/create?idea=beer&for_wish_of=${server.ids.host}`)
  const note = page.getByText('Your friend who wished for this is told as soon as you publish.')
  await expect(note).toBeVisible()
  await tab(page, 'Nearby').click()
  await tab(page, 'I want to…').click()
  await expect(publish(page)).toBeEnabled()
  await expect(note).toBeHidden()
})

test('who finds nothing to join goes on with the same idea, and begins another one anew', async ({
  openAs,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'beer', host: 'stranger', start_minutes: -120, draft: { activity_type: 'beer' } }],
  })
  const page = await openAs('stranger', `/create?again=${ids.beer}`)
  await expect(page.getByText('Same activity next week', { exact: false })).toBeVisible()
  await details(page).fill('At the bar')
  for (const [name, text] of [
    ['Beer', 'At the bar'],
    ['Study', ''],
  ] as const) {
    await tab(page, 'Join something').click()
    await radio(page, 'Indoor').click()
    await radio(page, name).click()
    await button(page, `Or open ${name} myself`).click()
    await expect(details(page)).toHaveValue(text)
  }
})

test('what was begun outlives the app, and a friend’s wish that comes in between', async ({
  page,
  openAs,
  server,
}) => {
  await knowsTips(page)
  await openAs('guest', '/create')
  await details(page).fill('Chess in the park')
  await radio(page, 'Private').click()
  await page.getByRole('slider').filter({ hasText: 'Right now' }).press('ArrowRight')
  await page.getByRole('slider').filter({ hasText: 'Today' }).press('ArrowRight')
  const wish = `/create?idea=beer&for_wish_of=${server.ids.host}`
  const endAndOpen = async (path: string) => {
    await page.evaluate(() => __platform.set('appState', { state: 'background' }))
    await page.goto(path)
  }
  const starts = page.getByText(/^Starts: .* 10:00$/)
  const isThere = async () => {
    await expect(details(page)).toHaveValue('Chess in the park')
    await expect(radio(page, 'Private')).toBeChecked()
    await expect(starts).toBeVisible()
  }
  await endAndOpen('/create')
  await isThere()

  await endAndOpen(wish)
  await expect(page.getByText('Your friend who wished for this')).toBeVisible()
  await expect(details(page)).toHaveValue('')
  await expect(radio(page, 'Public')).toBeChecked()
  await expect(starts).toBeHidden() // friends wish for now
  await tab(page, 'Nearby').click()
  await tab(page, 'I want to…').click()
  await isThere()

  await endAndOpen(wish)
  await publish(page).click()
  await openAnother(page)
  await isThere()
  expect(await drafts(server)).toMatchObject([{ activity_type: 'beer', for_wish_of: server.ids.host }])
})

test('an answer that is still open publishes what it was asked about, and nothing else', async ({
  page,
  openAs,
  server,
}) => {
  const wish = { activity_type: 'beer', duration: '2h', audience: 'friends', lat: 32.08, lng: 34.78 }
  await server.call('POST /wishes', wish, (await server.signIn('host')).token)
  const toFriends = async () => {
    const tap = { id: String(Math.random()), data: { type: 'friend:request' } }
    await page.evaluate(tap => __platform.emit('notifications', 'tap', tap), tap)
    await tab(page, 'Friends').click()
  }
  const answerWish = page.getByRole('button', { name: /beer/i })
  const tips = page.getByRole('dialog', { name: 'Tips for a safe meetup' })
  await openAs('guest', '/create')
  await details(page).fill('Chess in the park')
  await publish(page).click()
  await expect(tips).toBeVisible()
  await toFriends()
  await answerWish.click()
  await expect(page.getByText('Your friend who wished for this')).toBeVisible()
  await expect(tips).toBeHidden() // nobody has pressed "Publish" for the beer

  await publish(page).click()
  await expect(tips).toBeVisible()
  await toFriends()
  await expect(answerWish).toBeVisible()
  await tab(page, 'I want to…').click()
  await button(page, 'Got it').click()
  await expect(page).toHaveURL('/')
  expect(await drafts(server)).toMatchObject([{ activity_type: 'beer' }])
})

test.describe('where the user is', () => {
  const KM = 1 / 111.195
  const fixAt = (km: number) => ({
    lat: 32.0021 + km * KM,
    lng: 34.7381,
    accuracy: 10,
    timestamp: null,
    mocked: false,
  })
  const moveTo = (page: Page, km: number) =>
    page.evaluate(fix => __platform.set('location', { fix }), fixAt(km))

  test('a place that was too far away this morning is not any more', async ({ page, openAs }) => {
    await knowsTips(page)
    const permission = { granted: true, canAskAgain: true, answer: true }
    await page.addInitScript(
      changes => {
        globalThis.__platformPreset = changes
      },
      { location: { permission, fix: fixAt(60) } },
    )
    await openAs('stranger', '/create?idea=beer')
    await page.getByLabel('Where to? (optional)').fill('Harbour')
    await page.getByRole('button', { name: /^Harbour Café/ }).click()
    const tooFar = page.getByRole('alert').filter({ hasText: 'Physically impossible to arrive on time' })
    await expect(tooFar).toBeVisible()
    await expect(publish(page)).toBeDisabled()
    await moveTo(page, 0.5)
    await tab(page, 'Nearby').click()
    await tab(page, 'I want to…').click()
    await expect(tooFar).toBeHidden()
    await expect(publish(page)).toBeEnabled()
  })

  test('nothing is opened in a place where nobody is', async ({ page, openAs, server }) => {
    await knowsTips(page)
    for (const on of ['GET /users/me/ip-location', 'GET /users/me/last-area']) {
      await server.fault({ on, times: 0, reply: { status: 500 } })
    }
    await openAs('stranger', '/create?idea=beer')
    await publish(page).click()
    await expect(button(page, 'Open settings')).toBeVisible()
    await expect(publish(page)).toBeEnabled()
    expect(await drafts(server)).toEqual([])
  })
})

test('what the server has published is no failure, even on a phone that can’t store it', async ({
  page,
  openAs,
  server,
}) => {
  await knowsTips(page)
  await openAs('stranger', '/create?idea=beer')
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new Error('the disk is full')
    }
  })
  await publish(page).click()
  await expect(page).toHaveURL('/')
  await expect(page.getByText('Something went wrong')).toHaveCount(0)
  expect(await drafts(server)).toHaveLength(1)
})

test.describe('what the server has opened without a word', () => {
  /** When the user's activities start; null: they run already. */
  async function open(server: Server): Promise<(string | null)[]> {
    const { token } = await server.signIn('guest')
    const { created } = (await server.call('GET /activities/me', undefined, token)).body
    return created.map(({ starts_at }: { starts_at: string | null }) => starts_at)
  }
  async function publishUnheard(page: Page, server: Server, lost: string): Promise<void> {
    await expect.poll(() => server.calls('?path=/activities/me')).not.toHaveLength(0)
    await server.fault({ on: 'POST /intents', cut: 'after' })
    await server.fault({ on: lost, cut: 'before', times: 0 })
    await publish(page).click()
    await expect(page.getByText("Can't reach the server.").first()).toBeVisible()
    await expect(publish(page)).toBeEnabled()
    expect(await drafts(server)).toHaveLength(1)
  }

  test('is published when the server is back, with its photo', async ({ page, openAs, server }) => {
    await knowsTips(page)
    await openAs('guest', '/create?idea=beer')
    await button(page, 'Add photo').click()
    await button(page, 'Take a photo').click()
    await expect(page.getByRole('img', { name: 'Activity cover photo' })).toBeVisible()
    await expect(page.getByRole('dialog')).toHaveCount(0) // it gives the focus back, and the page scrolls there
    await publishUnheard(page, server, '* *')
    await tab(page, 'Nearby').click() // is it there?
    await tab(page, 'I want to…').click()
    await server.door('DELETE /faults')
    await expect(page.getByRole('dialog', { name: 'Share this activity?' })).toBeVisible()
    await expect(page).toHaveURL('/')
    const uploads = async () => (await server.calls('?path=/intents/*/cover')).map(({ status }) => status)
    await expect.poll(uploads).toEqual([204])
    expect(await open(server)).toEqual([null])
  })

  test('gives way to another time that is chosen meanwhile', async ({ page, openAs, server }) => {
    await knowsTips(page)
    await openAs('guest', '/create?idea=beer')
    await publishUnheard(page, server, 'GET /activities/me')
    const day = (name: string) => page.getByRole('slider').filter({ hasText: name })
    await day('Right now').press('ArrowRight')
    await day('Today').press('ArrowRight')
    await expect(day('Tomorrow')).toBeVisible()
    await server.door('DELETE /faults')
    await publish(page).click()
    await expect(page).toHaveURL('/')
    expect(await open(server)).toEqual([expect.any(String)])
  })

  test('leaves in the form what was changed since', async ({ page, openAs, server }) => {
    await knowsTips(page)
    await openAs('guest', '/create?idea=beer')
    await publishUnheard(page, server, 'GET /activities/me')
    await radio(page, 'Private').click()
    await server.door('DELETE /faults')
    await tab(page, 'Nearby').click()
    await openAnother(page)
    await expect(radio(page, 'Private')).toBeChecked()
    expect(await open(server)).toEqual([null])
  })

  test('is left to whoever changes it or publishes again while the app finds out', async ({
    page,
    openAs,
    server,
  }) => {
    await knowsTips(page)
    const permission = { granted: true, canAskAgain: true, answer: true }
    const fix = { lat: 32.0013703, lng: 34.7327201, accuracy: 12, timestamp: null, mocked: false }
    await page.addInitScript(
      changes => {
        globalThis.__platformPreset = changes
      },
      { location: { permission, fix } },
    )
    await openAs('guest', '/create?idea=beer')
    await publishUnheard(page, server, 'GET /activities/me')
    const meanwhile = async (act: () => Promise<void>) => {
      const holdUp = async (route: Route) => {
        await act()
        await server.door('DELETE /faults') // until then whatever else it asks by itself finds nothing
        await route.continue()
      }
      await page.route(/activities\/me/, holdUp, { times: 1 })
      const reply = page.waitForResponse(/activities\/me/)
      await leaveAndReturn(page)
      await reply
    }
    const day = (name: string) => page.getByRole('slider').filter({ hasText: name })
    await meanwhile(() => day('Right now').press('ArrowRight'))
    await day('Today').press('ArrowLeft')
    await expect(day('Right now')).toBeVisible()

    await page.evaluate(() => __platform.set('location', { fix: null })) // the satellites take their time
    await meanwhile(() => publish(page).click())
    await page.evaluate(found => __platform.set('location', { fix: found }), fix)
    await expect(page.getByRole('dialog', { name: 'Share this activity?' })).toBeVisible()
    expect(await drafts(server)).toHaveLength(1)
    expect(await open(server)).toEqual([null])
  })
})

test('what was open to everybody is not taken for the same for women alone, which never arrived', async ({
  page,
  openAs,
  server,
}) => {
  await knowsTips(page)
  await openAs('stranger', '/create?idea=beer')
  await publish(page).click()
  await openAnother(page)
  await radio(page, 'Indoor').click()
  await radio(page, 'Beer').click()
  const audience = page.getByRole('slider', { name: 'Who can join?' })
  await audience.press('ArrowRight')
  await expect(audience).toContainText('Intended for women')
  await server.fault({ on: 'POST /intents', cut: 'before' })
  await publish(page).click()
  await expect(page.getByText("Can't reach the server.")).toBeVisible()
  await publish(page).click()
  await expect(page.getByRole('dialog', { name: 'You already have an activity at this time' })).toBeVisible()
})

test.describe('in Hebrew', () => {
  test.use({ locale: 'he-IL' })

  test('who finds nothing open hears of it when somebody opens it', async ({
    openAs,
    openBeside,
    server,
  }) => {
    const page = await openAs('guest', '/create')
    await tab(page, he.wishes.modeJoin).click()
    await radio(page, he.ideas.setting_indoor).click()
    await radio(page, he.activities.beer).click()
    await expect(title(page, he.wishes.noneTitle.replace('{{activity}}', he.activities.beer))).toBeVisible()
    await button(page, he.wishes.notifyMe).click()
    await expect(page).toHaveURL('/')
    await expect(
      page.getByText(he.wishes.searching.replace('{{activity}}', he.activities.beer)),
    ).toBeVisible()

    const other = await openBeside('stranger', '/create?idea=beer')
    await button(other, he.create.publish).click()
    await button(other, he.safetyTips.gotIt).click()
    await expect(
      page.getByText(he.wishes.matchedTitle.replace('{{activity}}', he.activities.beer)),
    ).toBeVisible()
    expect(await drafts(server)).toMatchObject([{ destination: { name: expect.stringContaining('ליד') } }])
  })
})

test('the first request for it is announced by the title that it was given', async ({
  page,
  openAs,
  server,
}) => {
  await knowsTips(page)
  await openAs('stranger', '/create')
  await details(page).fill('Kites on the beach')
  await publish(page).click()
  await button(page, 'Not now').click()
  const { token } = await server.signIn('stranger')
  const { created } = (await server.call('GET /activities/me', undefined, token)).body
  const made = created.find(({ custom_title }: { custom_title?: string }) => custom_title)
  await server.call(`POST /intents/${made.id}/join`, {}, (await server.signIn('guest')).token)
  await expect(page.getByText(/^\W*Join request · Kites on the beach/)).toBeVisible()
})

test('who has handed it over finds it nearby, as everybody does', async ({ page, openAs, server }) => {
  await knowsTips(page)
  await openAs('stranger', '/create?idea=beer')
  await page.getByRole('slider', { name: 'Group size' }).press('ArrowRight')
  await publish(page).click()
  await button(page, 'Not now').click()
  const [host, guest] = [await server.signIn('stranger'), await server.signIn('guest')]
  const { created } = (await server.call('GET /activities/me', undefined, host.token)).body
  const { id } = created.find(({ activity_type }: { activity_type: string }) => activity_type === 'beer')
  await server.call(`POST /intents/${id}/join`, {}, guest.token)
  await answer(server, 'stranger', id, 'accept')
  await server.call(`POST /intents/${id}/host/leave`, {}, host.token)
  await server.call(`POST /intents/${id}/host/offer/respond`, { accept: true }, guest.token)
  await expect(title(page, 'Beer')).toBeVisible()
})
