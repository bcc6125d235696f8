import type { Page } from '@playwright/test'
import { expect, onceRead, type Server, test } from './test.ts'

/** Nobody who has joined before sees the tips again. */
const knowsTips = (page: Page) => page.addInitScript(() => localStorage.setItem('mevra.safetyTipsSeen', '1'))
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function askFor(page: Page): Promise<void> {
  await button(page, 'Ask to join').click()
  await button(page, 'Send request').click(onceRead)
}

/** As the host, from their own phone. */
async function answer(server: Server, host: string, activity: string, action: 'accept' | 'decline') {
  const { token } = await server.signIn(host)
  const { incoming } = (await server.call('GET /join-requests', undefined, token)).body
  const request = incoming.find((one: { status: string }) => one.status === 'pending')
  const reply = { request_id: request.id, action }
  await server.call(`POST /intents/${activity}/respond`, reply, token)
}

const joins = async (server: Server, activity: string) =>
  (await server.calls(`?path=/intents/${activity}/join`)).filter(({ on }) => on.startsWith('POST'))

test('a first join: the tips, the way there, one request, and a yes from another phone', async ({
  openAs,
  openBeside,
  server,
}) => {
  const page = await openAs('stranger')
  await button(page, 'Ask to join').dblclick()
  await page.getByRole('dialog').getByRole('button', { name: 'Got it' }).click(onceRead)
  const way = page.getByRole('dialog', { name: 'How will you get there?' })
  await way.getByRole('radio', { name: 'Walking' }).click(onceRead)
  await server.fault({ on: 'POST /intents/*/join', delay_ms: 500 })
  await way.getByRole('button', { name: 'Send request' }).dblclick()
  await expect(page.getByText('Request sent · awaiting approval')).toBeVisible()
  expect((await joins(server, server.ids.coffee!)).map(({ body }) => body)).toEqual([
    { travel_mode: 'walking' },
  ])

  const host = await openBeside('host', '/activities')
  await host
    .getByRole('button', { name: /^accept$/i })
    .first()
    .click()
  await button(page, 'Open chat').click()
  await expect(page).toHaveURL(`/chat/${server.ids.coffee}`)
})

test('an own offer and a place elsewhere are given up for it, each with a question', async ({
  page,
  openAs,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    activities: [
      { key: 'own', host: 'guest', start_minutes: 50, draft: { custom_title: 'My picnic' } },
      { key: 'wanted', host: 'stranger', start_minutes: 60 },
    ],
  })
  await knowsTips(page)
  await openAs('guest', `/activity/${ids.wanted}`)
  await askFor(page)
  const own = page.getByRole('alertdialog', { name: 'You have an offer at that time' })
  await expect(own).toContainText('My picnic')
  await own.getByRole('button', { name: 'Not now' }).click()
  await button(page, 'Ask to join').click() // the way there is known by now
  await own.getByRole('button', { name: 'Ask to join' }).click()

  const swap = page.getByRole('dialog', { name: 'You already have an activity at this time' })
  await expect(swap).toContainText('Your seat in the existing one is freed for others.')
  await server.fault({ on: 'POST /intents/*/join', reply: { status: 500 } })
  await swap.getByRole('button', { name: 'Replace activity' }).click(onceRead)
  await expect(swap).toBeHidden()
  await expect(page.getByRole('alert')).toHaveText(/Something went wrong/)

  await button(page, 'Ask to join').click()
  await own.getByRole('button', { name: 'Ask to join' }).click()
  await swap.getByRole('button', { name: 'Replace activity' }).click(onceRead)
  await expect(page.getByText('Your request is waiting for the host.')).toBeVisible()
  expect((await joins(server, ids.wanted)).at(-1)?.body).toEqual({
    replace_conflict_ids: [server.ids.coffee],
    travel_mode: 'driving',
  })
})

test('a group that fills up: the waitlist moves on, and a free place can be taken', async ({
  page,
  openAs,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    users: [{ key: 'ann' }, { key: 'ben' }],
    activities: [
      {
        key: 'trio',
        host: 'host',
        start_minutes: 300,
        members: ['guest'],
        pending: ['stranger', 'ann'],
        waitlist: ['ben'],
        draft: { max_participants: 3 },
      },
    ],
  })
  const as = async (user: string, call: string) =>
    server.call(`POST /intents/${ids.trio}/${call}`, {}, (await server.signIn(user)).token)
  await knowsTips(page)
  await openAs('stranger', `/activity/${ids.trio}`)
  await expect(page.getByText('Your request is waiting for the host.')).toBeVisible()

  await answer(server, 'host', ids.trio, 'accept') // of those who ask, the last one comes first: Ann
  await expect(page.getByText('Group filled up')).toBeVisible()
  await button(page, 'Join the waitlist').click()
  await expect(page.getByText('On the waitlist · #2')).toBeVisible()

  await as('guest', 'leave') // Ben is told first, but isn't quick
  await expect(page.getByText(/On the waitlist/)).toBeHidden()
  await expect(button(page, 'Ask to join')).toBeEnabled()
  await as('ben', 'join')
  await answer(server, 'host', ids.trio, 'accept')
  await expect(page.getByText('On the waitlist · #1')).toBeVisible()

  await as('ann', 'leave')
  await askFor(page)
  await expect(page.getByText('Your request is waiting for the host.')).toBeVisible()
})

test('a stranger comes by a link, and reads what the host says', async ({ page, openAs, server }) => {
  await knowsTips(page)
  await openAs('stranger', `/a/${await server.shareCode('coffee')}`)
  await expect(page).toHaveURL(`/activity/${server.ids.coffee}`)
  await expect(page.getByText('2/4 people · 2 spots left')).toBeVisible()
  await askFor(page)
  await expect(page.getByText('Your request is waiting for the host.')).toBeVisible()
  await answer(server, 'host', server.ids.coffee!, 'decline')
  await expect(page.getByText('Request declined').last()).toBeVisible() // the list below has it too
})

test('a broken link asks the server for nothing, and leads home', async ({ openAs, server }) => {
  const page = await openAs('stranger', '/activity/..%2F..%2Fme')
  await expect(page.getByText("This activity isn't available.")).toBeVisible()
  await button(page, 'Go to the home screen').click()
  await expect(button(page, 'Ask to join')).toBeVisible()
  expect((await server.calls()).filter(({ path }) => path.includes('preview'))).toEqual([])
})

test('in Hebrew: whoever is far away is asked before anything is sent, and once', async ({
  page,
  openAs,
  server,
}) => {
  await page.addInitScript(() => {
    localStorage.setItem('mevra.language', 'he')
    const permission = { granted: true, canAskAgain: true, answer: true }
    const fix = { lat: 29.5577, lng: 34.9519, accuracy: 10, timestamp: null, mocked: false }
    globalThis.__platformPreset = { location: { permission, fix } }
  })
  await knowsTips(page)
  await openAs('stranger', `/activity/${server.ids.coffee}`)
  const far = page.getByRole('dialog', { name: 'הפעילות הזאת רחוקה' })
  const way = page.getByRole('dialog', { name: 'איך תגיעו לשם?' })
  await button(page, 'בקשה להצטרף').click()
  await expect(far).toContainText('270')
  await far.getByRole('button', { name: 'להצטרף בכל זאת' }).click(onceRead)
  await way.getByRole('button', { name: 'ביטול' }).click(onceRead)
  await expect(way).toBeHidden()
  expect(await joins(server, server.ids.coffee!)).toEqual([])

  await button(page, 'בקשה להצטרף').click()
  await way.getByRole('radio', { name: 'ברכב' }).click(onceRead)
  await way.getByRole('button', { name: 'שליחת הבקשה' }).click()
  await expect(page.getByText('הבקשה שלכם מחכה לאישור.')).toBeVisible()
})

test('the card of somebody who takes part: a friend to be, a friend, and no friend any more', async ({
  openAs,
  server,
}) => {
  await server.door('POST /seed', { friend_requests: [['guest', 'stranger']] })
  const page = await openAs('stranger', `/activity/${server.ids.coffee}`)
  const card = page.getByRole('dialog', { name: 'Daniel' })
  const press = (name: string, options?: object) =>
    card.getByRole('button', { name, exact: true }).click(options)
  await server.fault({ on: 'GET /friends/*/card', reply: { status: 500 } })
  await button(page, "Daniel's card").click()
  await expect(card.getByRole('alert')).toBeVisible()
  await expect(card.getByRole('button', { name: 'Add friend' })).toBeHidden() // nobody knows yet
  await press('Try again')
  await expect(card.getByText('No activities together yet')).toBeVisible()
  await press('Accept')
  await expect(card).toBeHidden()

  await button(page, "Daniel's card").click()
  await server.fault({ on: 'DELETE /friends/*', reply: { status: 500 } })
  await press('Remove friend')
  await press('Remove?', onceRead)
  await expect(card.getByText('Friends', { exact: true })).toBeVisible()
  await press('Remove friend')
  await press('Remove?', onceRead)
  await press('Add friend')
  await expect(card.getByText('Request sent')).toBeVisible()
})
