import type { Locator, Page } from '@playwright/test'
import { he } from '../src/i18n/locales/he.ts'
import { expect, leaveAndReturn, onceRead, type Server, test } from './test.ts'

test.setTimeout(90_000) // several phones

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
async function turnTo(page: Page, segment: RegExp): Promise<void> {
  await page.emulateMedia({ reducedMotion: 'reduce' }) // or what is pressed next may still be on its way
  await page.getByRole('tab', { name: segment }).click()
}
/** The second press on an entry: not the second half of a double tap, and not a long press either. */
async function confirm(page: Page): Promise<void> {
  const entry = page.getByRole('menuitem', { name: /: tap again to confirm$/ })
  await expect(async () => {
    if (await entry.isVisible()) await entry.click({ timeout: 500 })
    await expect(entry).toBeHidden({ timeout: 500 })
  }).toPass()
}
/** An entry of the menu on a card. */
async function choose(page: Page, activity: string, entry: string): Promise<void> {
  await button(page, `Actions for ${activity}`).click()
  await page.getByRole('menuitem', { name: entry }).click()
}
const edits = async (server: Server) =>
  (await server.calls(`?path=/intents/${server.ids.coffee}`))
    .filter(({ on }) => on.startsWith('PATCH'))
    .map(({ body }) => body)

test('somebody who asks to join: a no that fails comes back, and a yes is seen by both', async ({
  openAs,
  openBeside,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    activities: [
      {
        key: 'walk',
        host: 'host',
        start_minutes: 200,
        pending: ['stranger'],
        draft: { activity_type: 'walk' },
      },
    ],
  })
  const host = await openAs('host', '/activities')
  const stranger = await openBeside('stranger', '/activities')
  await turnTo(stranger, /^Registered/)
  await expect(stranger.getByText('Awaiting approval')).toBeVisible()

  await expect(host.getByText('Maya wants to join')).toBeVisible()
  await expect(host.getByText(/Walk · Today/)).toBeVisible()
  await server.fault({ on: 'POST /intents/*/respond', delay_ms: 500, reply: { status: 500 } })
  await button(host, 'Not interested: Maya wants to join').click()
  await expect(host.getByText('1 join request')).toBeHidden()
  await expect(host.getByRole('alert')).toContainText('Something went wrong')
  await button(host, 'Accept: Maya wants to join').click()
  await expect(host.getByText('1 join request')).toBeHidden()
  await expect(host.getByText('2/4 people')).toHaveCount(2)

  await expect(stranger.getByText('Awaiting approval')).toBeHidden()
  await stranger.getByRole('button', { name: 'Chat', exact: true }).click()
  await expect(stranger).toHaveURL(`/chat/${ids.walk}`)
})

test('a press that was meant for one who asks to join doesn’t let in somebody who asks just then', async ({
  page,
  openAs,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    users: [{ key: 'ann', profile: { display_name: 'Ann' } }],
    activities: [{ key: 'walk', host: 'host', start_minutes: 200, pending: ['stranger'] }],
  })
  await page.clock.install()
  await openAs('host', '/activities')
  await expect(page.getByText('Maya wants to join')).toBeVisible()
  const { x, y } = (await button(page, /^Accept: /).boundingBox())!
  await page.clock.pauseAt(Date.now() + 5000) // while the finger is on its way
  const { token } = await server.signIn('ann')
  await server.call(`POST /intents/${ids.walk}/join`, {}, token)
  await expect(page.getByText('2 join requests')).toBeVisible()
  await page.mouse.click(x + 20, y + 20)
  await page.clock.resume()
  await button(page, /^Accept: /)
    .last()
    .click()
  await expect(page.getByText('Maya wants to join')).toBeHidden()
  await expect(page.getByText('1 join request')).toBeVisible()
})

test('a friend is proposed by a member, let in by the host, and takes part', async ({
  openAs,
  openBeside,
  server,
}) => {
  await server.door('POST /seed', {
    friends: [['guest', 'stranger']],
    activities: [
      {
        key: 'trip',
        host: 'host',
        start_minutes: 240,
        members: ['guest'],
        draft: { custom_title: 'Boat trip', max_participants: 2, allow_nominations: true },
      },
    ],
  })
  const member = await openAs('guest', '/activities')
  await turnTo(member, /^Registered/)
  await button(member, 'Suggest a friend').click()
  const friends = member.getByRole('dialog', { name: 'Suggest a friend for Boat trip' })
  await expect(friends.getByText('Noa')).toHaveCount(0) // it is hers
  await friends.getByRole('button', { name: 'Suggest a friend' }).click()
  await expect(friends.getByText('Sent to the host')).toBeVisible()

  const host = await openBeside('host', '/activities')
  await expect(host.getByText('This activity is full (2 people).')).toBeVisible()
  await button(host, /^Approve: Daniel wants to invite /).click()
  await expect(host.getByText('Friend brings a friend')).toBeHidden()

  const friend = await openBeside('stranger', '/controls')
  await friend.addInitScript(() => localStorage.setItem('mevra.language', 'he'))
  await friend.goto('/activities')
  await button(friend, new RegExp(`^${he.nominations.accept}: `)).click()
  await expect(friend.getByText(he.nominations.title)).toBeHidden()
  await turnTo(friend, new RegExp(`^${he.activitiesTab.tab_joined}`))
  await expect(heading(friend, 'Boat trip')).toBeVisible()
  await expect(host.getByText('3/3 people')).toBeVisible()
  await expect(button(member, "Maya's card")).toBeVisible()
})

test('what a host cancels on one phone goes on the other', async ({ openAs, server }) => {
  const page = await openAs('host', '/activities')
  await expect(heading(page, 'Hike')).toBeVisible()
  const { token } = await server.signIn('host')
  await server.call(`DELETE /intents/${server.ids.hike}`, undefined, token)
  await expect(heading(page, 'Hike')).toBeHidden()
})

test('an activity that is refused waits for no approval any more', async ({ openAs, server }) => {
  await server.door('POST /seed', {
    activities: [{ key: 'party', host: 'host', start_minutes: 300, moderation: 'pending_review' }],
  })
  const page = await openAs('host', '/activities')
  await expect(page.getByText('Awaiting approval')).toBeVisible()
  await server.door('PATCH /activities/party', { moderation: 'rejected', reason_label: 'Alcohol' })
  await expect(page.getByText("Your activity wasn't published")).toBeVisible()
  await expect(page.getByText('Awaiting approval')).toBeHidden()
})

test('who is no friend any more is none on the list either', async ({ openAs }) => {
  const page = await openAs('guest', '/activities')
  await turnTo(page, /^Registered/)
  await expect(page.getByText('Friend', { exact: true })).toBeVisible()
  await button(page, "Noa's card").click()
  await button(page, 'Remove friend').click()
  await button(page, 'Remove?').click(onceRead)
  await expect(button(page, 'Add friend')).toBeVisible()
  await expect(page.getByText('Not friend', { exact: true })).toBeVisible()
})

test('an invitation waits until the plan that is in its way is given up', async ({ openAs, server }) => {
  const { ids } = await server.door('POST /seed', {
    users: [{ key: 'ann' }],
    friends: [['guest', 'stranger']],
    activities: ['trip', 'tea'].map(key => ({
      key,
      host: key === 'trip' ? 'host' : 'ann',
      start_minutes: 240,
      members: [key === 'trip' ? 'guest' : 'stranger'],
      draft: { custom_title: key, allow_nominations: true },
    })),
  })
  const as = async (user: string, call: string, body: object) =>
    server.call(call, body, (await server.signIn(user)).token)
  await as('guest', `POST /intents/${ids.trip}/nominations`, { friend_id: server.ids.stranger })
  const { token } = await server.signIn('host')
  const [asked] = (await server.call('GET /nominations', undefined, token)).body.to_approve
  await as('host', `POST /nominations/${asked.id}/host-respond`, { action: 'approve' })

  const page = await openAs('stranger', '/activities')
  const accept = button(page, 'Accept invitation: Daniel invited you to join trip')
  await accept.click()
  const clash = page.getByRole('dialog', { name: 'You already have an activity scheduled at this time' })
  await clash.getByRole('button', { name: 'Got it' }).click()
  await expect(clash).toBeHidden()
  await turnTo(page, /^Registered/)
  await button(page, 'Cancel registration / leave').dblclick() // a double tap confirms nothing
  await button(page, 'Yes, leave').click(onceRead)
  await expect(page.getByText('You left the meetup')).toBeVisible() // on the first tab
  await page.getByRole('tab', { name: 'Activities' }).click()
  await expect(heading(page, 'tea')).toBeHidden()
  await accept.press('Enter') // a click may miss it: the page still scrolls to where it was
  await expect(heading(page, 'trip')).toBeVisible()
})

test('only what was touched is changed, and a meeting point needs a phone that knows where it is', async ({
  openAs,
  server,
}) => {
  const page = await openAs('host', '/activities')
  await choose(page, 'Coffee', 'Edit activity')
  await expect(button(page, 'Nothing to save')).toBeDisabled() // though it starts at no half hour
  const meetHere = page.getByRole('switch', { name: /^Move the meeting point/ })
  await meetHere.click()
  await button(page, 'Save changes').click()
  await expect(page.getByRole('alert')).toContainText("We don't know where you are")
  await meetHere.click()
  await expect(button(page, 'Nothing to save')).toBeDisabled()
  await button(page, 'Remove destination').click()
  await button(page, 'Save changes').click()
  await expect(page.getByText('Changes saved')).toBeVisible()
  await expect(page).toHaveURL('/activities')
  expect(await edits(server)).toEqual([{ destination: null }])

  await page.goto('/activity-edit/00000000-0000-4000-a000-000000000000')
  await expect(page.getByText("The activity wasn't found or has ended.")).toBeVisible()
})

test('a new time shows whom it hits, and whoever has other plans is asked once', async ({
  openAs,
  openBeside,
  server,
}) => {
  const untilTomorrowAtTen = 23 * 60 - new Date().getUTCMinutes()
  await server.door('POST /seed', {
    activities: [
      { key: 'tea', host: 'stranger', start_minutes: untilTomorrowAtTen, members: ['guest'] },
      { key: 'swim', host: 'guest', start_minutes: 300, draft: { activity_type: 'beach' } },
    ],
  })
  const guest = await openAs('guest', '/activities')
  await expect(heading(guest, 'Beach')).toBeVisible()
  const host = await openBeside('host', '/activities')
  await choose(host, 'Coffee', 'Edit activity')
  const day = host.getByRole('slider').filter({ has: host.getByText('Today', { exact: true }) })
  await day.last().press('ArrowRight')
  await expect(host.getByText('One participant has a time clash.')).toBeVisible()
  await button(host, 'Save changes').click()
  await expect(host.getByText('One participant will be asked to confirm the new time.')).toBeVisible()

  const question = guest.getByText('New time: still coming?')
  const dialog = guest.getByRole('dialog', { name: 'New time: still coming?' })
  await expect(question).toHaveCount(2) // over the tab, and in it
  await server.fault({ on: 'POST /intents/*/reschedule/respond', reply: { status: 500 } })
  const decline = dialog.getByRole('button', { name: 'No, keep my other plans' })
  await decline.click()
  await expect(dialog.getByRole('alert').filter({ hasText: 'Something went wrong' })).toBeVisible()
  await decline.click()
  await expect(question).toHaveCount(0)
  await expect(host.getByText('1/4 people').first()).toBeVisible()
})

test('a change that a member proposes is made by the host', async ({ openAs, openBeside, server }) => {
  const member = await openAs('guest', '/activities')
  await turnTo(member, /^Registered/)
  await button(member, 'Suggest a change').click()
  await button(member, 'Remove destination').click()
  await button(member, 'Send suggestion').click()
  await expect(member).toHaveURL('/activities')
  await expect(member.getByText('Your suggestion is waiting for the host')).toBeVisible()
  await expect(button(member, 'Suggest a change')).toBeHidden()

  const host = await openBeside('host', '/activities')
  await expect(host.getByText(/Harbour Café.* → no destination/)).toBeVisible()
  await server.fault({ on: 'GET /activities/me', user: 'host', times: 0, reply: { status: 500 } })
  await button(host, 'Approve').click()
  await expect(host.getByText('The activity was updated.')).toBeVisible()
  await expect(host.getByText('Pending suggestions')).toBeHidden() // it is done, though the list can't be read
  await expect(member.getByText('Your suggestion was approved')).toBeVisible()
  await host.getByRole('tab', { name: 'Nearby' }).click()
  await host.getByRole('tab', { name: 'Activities' }).click()
  await expect(host.getByText('The activity was updated.')).toBeHidden()
})

test('a host who leaves hosts on until a member takes over', async ({ openAs, openBeside }) => {
  const host = await openAs('host', '/activities')
  const guest = await openBeside('guest', '/activities')
  await expect(guest.getByRole('tab', { name: 'Upcoming (0)' })).toBeVisible()
  await choose(host, 'Coffee', 'Leave activity')
  await expect(host.getByText("We'll ask the participants, one by one")).toBeVisible()
  await confirm(host)
  const offer = guest.getByRole('alertdialog', { name: 'Noa is leaving the activity' })
  await expect(offer).toBeVisible()
  await expect(button(host, 'Actions for Coffee')).toBeVisible()
  const asking = host.getByText("We're asking the participants who'll take over.")
  await expect(asking).toBeVisible()
  await host.reload()
  await expect(asking).toBeVisible()

  await offer.getByRole('button', { name: "Yes, I'll organize it" }).click()
  await expect(button(guest, 'Actions for Coffee')).toBeVisible()
  await expect(heading(host, 'Coffee')).toBeHidden()
  await expect(host.getByRole('tab', { name: 'Chats', exact: true })).toBeVisible() // nothing to read any more
  await button(guest, 'Chat 2 unread messages').click() // although nobody else is in it
  await expect(guest.getByText('I wear a red scarf')).toBeVisible()

  await choose(host, 'Hike', 'Cancel and delete the activity')
  await confirm(host)
  await expect(host.getByText('None of your own activities is coming up.')).toBeVisible()
})

test('whoever is writing when the host leaves answers with no key, and with no press beside the question', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', `/chat/${server.ids.coffee}`)
  const field = page.getByLabel('Write a message…')
  await field.fill('On my')
  const { token } = await server.signIn('host')
  await server.call(`POST /intents/${server.ids.coffee}/host/leave`, undefined, token)
  const accept = page.getByRole('alertdialog').getByRole('button', { name: "Yes, I'll organize it" })
  await expect(accept).toBeVisible()
  for (const key of ['Space', 'w', 'Enter', 'Escape']) await page.keyboard.press(key)
  await page.mouse.click(5, 5)
  await accept.click()
  await expect(page.getByRole('button', { name: "You're the organizer now" })).toBeVisible()
  await expect(field).toHaveValue('On my')
  await expect(field).toBeFocused() // and goes on writing
})

test('a host who has blocked her only guest takes him out, and he isn’t asked to take over from her', async ({
  openAs,
  openBeside,
  server,
}) => {
  await server.door('POST /seed', {
    activities: [
      {
        key: 'walk',
        host: 'host',
        start_minutes: 200,
        members: ['guest'],
        draft: { activity_type: 'walk', max_participants: 2 },
      },
    ],
    blocks: [['host', 'guest']],
  })
  const host = await openAs('host', '/activities')
  const guest = await openBeside('guest', '/activities')
  await turnTo(guest, /^Registered \(2\)/)
  await button(guest, "Noa's card").first().click()
  await expect(button(guest, 'Block or report')).toBeVisible()
  await expect(button(guest, 'Remove from group')).toHaveCount(0)
  await guest.keyboard.press('Escape')

  await button(host, "Daniel's card").first().click()
  const card = host.getByRole('dialog', { name: 'Daniel' })
  await server.fault({ on: 'DELETE /intents/*/members/*', reply: { status: 500 } })
  for (const _ of ['refused', 'done']) {
    await card.getByRole('button', { name: 'Remove from group' }).dblclick()
    await card.getByRole('button', { name: 'Yes, remove' }).click()
  }
  await expect(card).toBeHidden()
  await expect(host.getByText('1/4 people')).toHaveCount(2)
  await expect(guest.getByRole('tab', { name: 'Registered (1)' })).toBeVisible()

  await choose(host, 'Walk', 'Cancel and delete the activity')
  await confirm(host)
  await expect(host.getByText('Activity cancelled')).toBeVisible()
  await expect(guest.getByText('The meetup was cancelled')).toBeVisible()
  await expect(guest.getByRole('alertdialog')).toHaveCount(0)
})

test('an activity’s own page says when it is cancelled, but not when the connection is lost', async ({
  openAs,
  server,
}) => {
  const { coffee } = server.ids
  const page = await openAs('stranger', `/activity/${coffee}`)
  const ask = button(page, 'Ask to join')
  await expect(ask).toBeVisible()
  const previews = async () => (await server.calls(`?user=stranger&path=/intents/${coffee}/preview`)).length
  const before = await previews()
  await server.fault({ on: 'GET /intents/*/preview', reply: { status: 500 } })
  await leaveAndReturn(page)
  await expect.poll(previews).toBeGreaterThan(before)
  await expect(ask).toBeVisible()

  const { token } = await server.signIn('host')
  await server.call(`DELETE /intents/${coffee}`, undefined, token)
  await expect(page.getByText('This activity no longer exists (expired or cancelled).')).toBeVisible()
  await expect(ask).toBeHidden()
  await expect(button(page, 'Go to the home screen')).toBeVisible()
})

test('a mouse that turns to the next page presses nothing on the way', async ({ page, openAs }) => {
  await openAs('host', '/activities')
  const { x, y } = (await button(page, 'Actions for Coffee').boundingBox())!
  await page.mouse.move(x + 20, y + 20)
  await page.mouse.down()
  await page.mouse.move(x - 280, y + 20, { steps: 8 })
  await page.mouse.up()
  await expect(page.getByRole('tab', { name: /^Registered/, selected: true })).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('in Hebrew the menu of an activity opens at its button, and closes', async ({ page, openAs }) => {
  await page.addInitScript(() => localStorage.setItem('mevra.language', 'he'))
  await openAs('host', '/activities')
  const trigger = button(page, he.activitiesTab.menuOpen.replace('{{title}}', he.activities.coffee))
  await trigger.click()
  const middle = async (place: Locator) => {
    const { x = 0, width = 0 } = (await place.boundingBox()) ?? {}
    return x + width / 2
  }
  const first = page.getByRole('menuitem').first()
  await expect.poll(async () => Math.abs((await middle(first)) - (await middle(trigger)))).toBeLessThan(20)
  await button(page, he.activitiesTab.menuClose).click({ position: { x: 5, y: 300 } })
  await expect(first).toBeHidden()
})

test('in large letters on a small phone, what stepping down leads to can be read from its beginning', async ({
  page,
  openAs,
}) => {
  await page.setViewportSize({ width: 360, height: 640 })
  await page.addInitScript(() => localStorage.setItem('mevra.a11y', '{"textScale":2}'))
  await openAs('host', '/activities')
  await choose(page, 'Coffee', 'Leave activity')
  const warning = page.getByText(/^Tap again to confirm/)
  await expect.poll(async () => (await warning.boundingBox())?.y).toBeGreaterThan(0)
})

test('a list that can’t be read is asked for again, and without a connection the last one serves', async ({
  openAs,
  server,
}) => {
  await server.door('POST /seed', {
    activities: [
      {
        key: 'walk',
        host: 'host',
        start_minutes: 200,
        pending: ['stranger'],
        draft: { activity_type: 'walk' },
      },
    ],
  })
  await server.fault({ on: 'GET /activities/me', times: 0, reply: { status: 500 } })
  const page = await openAs('host', '/activities')
  await expect(page.getByText('Maya wants to join')).toBeVisible()
  await page.waitForLoadState('networkidle') // news of her loads it once more, and then nothing else does
  const retry = button(page, 'Try again')
  await expect(retry).toBeVisible()
  await server.door('DELETE /faults')
  await retry.click()
  await expect(heading(page, 'Coffee')).toBeVisible()

  await server.fault({ on: 'GET /activities/me', times: 0, cut: 'before' })
  await page.reload()
  await expect(page.getByText("You're offline. Showing what was saved")).toBeVisible()
  await expect(heading(page, 'Coffee')).toBeVisible()
  await server.door('DELETE /faults')
  await page.getByRole('tab', { name: 'Nearby' }).click()
  await page.getByRole('tab', { name: 'Activities' }).click()
  await expect(page.getByText("You're offline.")).toBeHidden()
})
