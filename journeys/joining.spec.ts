import type { Page } from '@playwright/test'
import { handOver } from './signingIn.ts'
import { answer, expect, leaveAndReturn, onceRead, type Server, test } from './test.ts'

/** Nobody who has joined before sees the tips again. */
const knowsTips = (page: Page) => page.addInitScript(() => localStorage.setItem('mevra.safetyTipsSeen', '1'))
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function askFor(page: Page): Promise<void> {
  await button(page, 'Ask to join').click()
  await button(page, 'Send request').click(onceRead)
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
    .getByRole('button', { name: /^Accept: / })
    .first()
    .click()
  await button(page, 'Open chat').click()
  await expect(page).toHaveURL(`/chat/${server.ids.coffee}`)
})

test('a double tap that sends a request asks for nothing that lies below', async ({
  page,
  openAs,
  server,
}) => {
  await server.door('POST /seed', {
    activities: ['walk', 'running'].map(type => ({
      key: type,
      host: 'guest',
      start_minutes: 90,
      draft: { activity_type: type },
    })),
  })
  await knowsTips(page)
  await openAs('stranger')
  const ask = button(page, 'Ask to join')
  await expect(ask).toHaveCount(3)
  await ask.first().click()
  const send = button(page, 'Send request')
  const top = (await send.boundingBox())!.y
  const below = ask.nth(1)
  await below.evaluate((other, top) => {
    let page = other.parentElement!
    while (getComputedStyle(page).overflowY !== 'auto') page = page.parentElement!
    page.scrollTop += other.getBoundingClientRect().top - top
  }, top)
  expect(Math.abs((await below.boundingBox())!.y - top)).toBeLessThan(2)
  await page.getByRole('radio', { name: 'Walking' }).click(onceRead)
  await send.dblclick()
  await expect(page.getByText('Request sent')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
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

/** A walk with one place left, for which Ann has asked. */
async function openWalk(server: Server): Promise<Server['ids']> {
  const walk = {
    key: 'trio',
    host: 'host',
    start_minutes: 190,
    members: ['guest'],
    pending: ['ann'],
    draft: { activity_type: 'walk', max_participants: 3 },
  }
  return (await server.door('POST /seed', { users: [{ key: 'ann' }], activities: [walk] })).ids
}

test('the last place goes while somebody is on the way in: the card says so, and has the waitlist', async ({
  page,
  openAs,
  server,
}) => {
  const ids = await openWalk(server)
  const walk = page.getByRole('heading', { name: 'Walk', exact: true })
  await knowsTips(page)
  await openAs('stranger')
  await expect(walk).toBeVisible()
  await button(page, 'Ask to join').last().click()
  await answer(server, 'host', ids.trio, 'accept')
  await expect(page.getByText('Group full')).toBeVisible() // below the window
  await button(page, 'Send request').click(onceRead)
  await expect(page.getByText('This activity is full.')).toBeVisible()
  await expect(button(page, 'Ask to join')).toHaveCount(1) // of the coffee
  await button(page, 'Join the waitlist').click()
  await expect(page.getByText('On the waitlist · #1')).toBeVisible()

  await page.getByRole('tab', { name: 'Activities' }).click()
  await page.getByRole('tab', { name: 'Nearby' }).click()
  await expect(button(page, 'Ask to join')).toHaveCount(1)
  await expect(walk).toHaveCount(0)
})

test('a place that is asked for under "Join something" goes the same way, also while the app was away', async ({
  page,
  openAs,
  server,
}) => {
  const ids = await openWalk(server)
  await knowsTips(page)
  await openAs('stranger', '/create')
  await page.getByRole('tab', { name: 'Join something' }).click()
  await page.getByRole('radio', { name: 'Outdoor' }).click()
  await page.getByRole('radio', { name: 'Walk, 1 open' }).click()
  await button(page, 'Ask to join').click()
  const way = page.getByRole('dialog', { name: 'How will you get there?' })
  await expect(way).toBeVisible()
  await leaveAndReturn(page, () => answer(server, 'host', ids.trio, 'accept'))
  await expect(page.getByText('Group full')).toBeVisible()
  await way.getByRole('button', { name: 'Send request' }).click(onceRead)
  await button(page, 'Join the waitlist').click()
  await expect(page.getByText('On the waitlist · #1')).toBeVisible()
})

test('whoever is let in under "Join something" is counted there, and finds no way into what they take over', async ({
  page,
  openAs,
  server,
}) => {
  const walk = { key: 'walk', host: 'host', start_minutes: 190, members: ['guest'] }
  const { ids } = await server.door('POST /seed', {
    activities: [{ ...walk, draft: { activity_type: 'walk', max_participants: 3 } }],
  })
  await knowsTips(page)
  await openAs('stranger', '/create?mode=join&idea=walk')
  await expect(page.getByText('2 members · 1 spot left')).toBeVisible()
  await askFor(page)
  await expect(page.getByText('Request sent · awaiting approval')).toBeVisible()
  await answer(server, 'host', ids.walk, 'accept')
  await expect(button(page, 'Open chat')).toBeVisible()
  await expect(page.getByText('Group full')).toBeVisible()

  const { token } = await server.signIn('host')
  await server.call(`POST /intents/${ids.walk}/host/leave`, {}, token)
  const refusal = { accept: false }
  await server.call(
    `POST /intents/${ids.walk}/host/offer/respond`,
    refusal,
    (await server.signIn('guest')).token,
  )
  await button(page, "Yes, I'll organize it").click(onceRead)
  await expect(page.getByText('2 members · 1 spot left')).toBeVisible()
  await expect(button(page, 'Ask to join').or(button(page, 'Open chat'))).toHaveCount(0)
})

test('each card tells what has become of the request, also when its activity has left the list', async ({
  page,
  openAs,
  server,
}) => {
  const forTwo = (key: string, start_minutes: number) => ({
    key,
    host: `host of ${key}`,
    start_minutes,
    draft: { activity_type: key, max_participants: 2 },
  })
  const all = [forTwo('walk', 190), forTwo('beer', 255), forTwo('study', 320)]
  const { ids } = await server.door('POST /seed', {
    users: [...all.map(({ host }) => ({ key: host })), { key: 'ann' }],
    activities: all,
  })
  await server.call(`DELETE /intents/${server.ids.coffee}`, undefined, (await server.signIn('host')).token)
  await knowsTips(page)
  await openAs('stranger')
  for (const left of [2, 1, 0]) {
    await button(page, 'Ask to join').first().click()
    await button(page, 'Send request').click(onceRead)
    await expect(button(page, 'Ask to join')).toHaveCount(left)
  }
  await page.getByRole('tab', { name: 'Activities' }).click()
  const list = page.waitForResponse(/\/intents\/nearby/)
  await page.getByRole('tab', { name: 'Nearby' }).click()
  await list // one that came after the answer would not have the activity any more
  await expect(page.getByText('Request sent · awaiting approval')).toHaveCount(3)
  await answer(server, 'host of walk', ids.walk, 'accept')
  await expect(button(page, 'Open chat')).toBeVisible()

  const ann = await server.signIn('ann')
  await server.call(`POST /intents/${ids.beer}/join`, {}, ann.token)
  await answer(server, 'host of beer', ids.beer, 'accept') // of those who ask, the last one comes first
  await expect(page.getByText('Group filled up')).toBeVisible()

  const { token } = await server.signIn('host of study')
  await server.call(`DELETE /intents/${ids.study}`, undefined, token)
  await expect(page.getByText('This activity no longer exists (expired or cancelled).')).toBeVisible()

  for (const name of ['Walk', 'Beer', 'Study']) {
    await expect(page.getByRole('heading', { name, exact: true })).toBeVisible()
  }
  await expect(button(page, 'Ask to join').or(button(page, 'Join the waitlist'))).toHaveCount(0)
})

test('whoever has got the last place reads on the card where it has been moved to', async ({
  page,
  openAs,
  server,
}) => {
  const forTwo = { activity_type: 'walk', max_participants: 2 }
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'walk', host: 'guest', start_minutes: 190, draft: forTwo }],
  })
  const { token } = await server.signIn('guest')
  const moveTo = (name: string, lat: number) =>
    server.call(`PATCH /intents/${ids.walk}`, { destination: { name, lat, lng: 34.7327201 } }, token)
  await server.call(`DELETE /intents/${server.ids.coffee}`, undefined, (await server.signIn('host')).token)
  await moveTo('The corner', 32.0013703)
  await knowsTips(page)
  await openAs('stranger')
  await askFor(page)
  await expect(page.getByText('Request sent · awaiting approval')).toBeVisible()
  await answer(server, 'guest', ids.walk, 'accept')
  await expect(button(page, 'Open chat')).toBeVisible()

  await moveTo('Lake Park', 32.0463)
  await expect(page.getByText('Lake Park')).toBeVisible()
  await expect(page.getByText('5 km from you')).toBeVisible()
  await moveTo('Lake Park', 32.0283) // its other gate
  await expect(page.getByText('3 km from you')).toBeVisible()
  await expect(page.getByText('No activities within 20 km')).toBeHidden()
})

test('a refusal is told on an activity’s own screen, whatever was read of it meanwhile', async ({
  page,
  openAs,
  server,
}) => {
  await knowsTips(page)
  await openAs('stranger', `/activity/${server.ids.coffee}`)
  await button(page, 'Ask to join').click()
  const read = page.waitForResponse(/preview/)
  await server.door('PATCH /activities/coffee', {})
  await read
  await server.fault({ on: 'POST /intents/*/join', reply: { status: 409, body: { error: 'intent_full' } } })
  await button(page, 'Send request').click(onceRead)
  await expect(page.getByText('This activity is full.')).toBeVisible()
  await expect(button(page, 'Join the waitlist')).toBeVisible()
  await expect(button(page, 'Ask to join')).toHaveCount(0)
})

test('who is signed out on the way in asks for nothing, nor does the next user', async ({
  page,
  openAs,
  server,
}) => {
  await knowsTips(page)
  await openAs('stranger')
  await button(page, 'Ask to join').click()
  await expect(button(page, 'Send request')).toBeVisible()
  await handOver(page, server, 'stranger', 'guest')
  await expect(page.getByRole('heading', { name: 'Games', exact: true })).toBeVisible()
  await expect(page.getByRole('dialog', { name: 'How will you get there?' })).toHaveCount(0)
  expect(await joins(server, server.ids.coffee!)).toEqual([])
})

test('who is let in has the exact place at once, which nobody else is told', async ({ openAs, server }) => {
  const coffee = server.ids.coffee!
  const { token } = await server.signIn('stranger')
  await server.call(`POST /intents/${coffee}/join`, {}, token)
  const page = await openAs('stranger')
  const place = () =>
    page.evaluate(id => {
      const [, kept = '{}'] =
        Object.entries(localStorage).find(([key]) => key.startsWith('mevra.meetupSpots.')) ?? []
      return JSON.parse(kept)[id]
    }, coffee)
  await expect(page.getByText('Request sent · awaiting approval')).toBeVisible()
  expect(await place()).toBeUndefined()
  await answer(server, 'host', coffee, 'accept')
  await expect.poll(place).toMatchObject({ lat: 32.0013703, lng: 34.7327201 })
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
