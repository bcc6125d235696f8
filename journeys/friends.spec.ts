import type { Locator, Page } from '@playwright/test'
import { expect, onceRead, type Server, test } from './test.ts'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const friend = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name}, o`) })

/** Before his friends see him online, nothing is told to Daniel's app. */
async function danielHears(server: Server): Promise<void> {
  const { token } = await server.signIn('host')
  const friendsOfNoa = async () => (await server.call('GET /friends', undefined, token)).body.friends
  const daniel = { id: server.ids.guest, online: true }
  await expect.poll(friendsOfNoa).toContainEqual(expect.objectContaining(daniel))
}

test('a group is made, narrows the list, and loses nobody to a refusal', async ({ openAs, server }) => {
  await server.door('POST /seed', { friends: [['guest', 'stranger']] })
  const page = await openAs('guest', '/buddies')
  await button(page, 'Create a new group').click()
  await expect(page.getByRole('textbox', { name: 'New group' })).toBeFocused()
  await page.keyboard.type('Coffee ☕ friends')
  await page.getByRole('radio', { name: 'Noa' }).click()
  await button(page, 'Add').click()
  await expect(page.getByRole('heading', { name: /Coffee friends.* · 1 friend/ })).toBeVisible()

  const noa = page.getByRole('radio', { name: 'Noa' })
  const maya = page.getByRole('radio', { name: 'Maya' })
  await noa.click() // a group has at least one friend in it
  await expect(page.getByText('A group must have at least 2 members')).toBeVisible()
  await server.fault({ on: 'POST /friends/groups/*/members', delay_ms: 2000, reply: { status: 500 } })
  await maya.click()
  await expect(maya).toBeChecked()
  await expect(maya).not.toBeChecked()
  await expect(noa).toBeChecked()

  await page.goBack()
  await page.getByRole('radio', { name: 'Group Coffee friends' }).click()
  await expect(friend(page, 'Noa')).toBeVisible()
  await expect(friend(page, 'Maya')).toBeHidden()
  await page.getByLabel('Search friends').fill('may')
  await expect(page.getByText('No friends match the search.')).toBeVisible()
  await expect(page.getByRole('radio', { name: 'Group Coffee friends' })).toBeChecked() // it is why nobody is found
})

test('a new group whose reply got lost is there all the same, at its place', async ({ openAs, server }) => {
  const groups = ['Zumba', 'Chess'].map(name => ({ key: name, owner: 'guest', name, members: ['host'] }))
  await server.door('POST /seed', { groups })
  const page = await openAs('guest', '/settings/friend-groups?new=1')
  await page.getByRole('textbox', { name: 'New group' }).fill('Hikers')
  await page.getByRole('radio', { name: 'Noa' }).first().click()
  await server.fault({ on: 'POST /friends/groups', delay_ms: 1000, cut: 'after', times: 2 })
  await button(page, 'Add').click()
  await expect(page.getByRole('radio', { name: 'Noa' }).first()).toBeDisabled() // it would not count any more
  await expect(page.getByRole('alert')).toBeVisible()
  await expect(page.getByRole('heading', { name: / · 1 friend/ })).toHaveText([/Chess/, /Hikers/, /Zumba/])
})

test('hundreds of friends in each of many groups are drawn as one comes near them', async ({
  openAs,
  server,
}) => {
  const users = Array.from({ length: 400 }, (_, n) => ({
    key: `u${n}`,
    profile: { display_name: `Friend ${n}` },
  }))
  const friends = users.map(({ key }): [string, string] => ['guest', key])
  const groups = ['A', 'B', 'C', 'D', 'E'].map(name => ({ key: name, owner: 'guest', name, members: ['u0'] }))
  await server.door('POST /seed', { users, friends, groups })
  const page = await openAs('guest', '/settings/friend-groups')
  const second = page.getByRole('heading', { name: /^\W*B/ })
  await expect(second).toBeAttached()
  expect(await page.getByRole('radio').count()).toBeLessThan(800)

  const last = page.getByRole('radio', { name: 'Friend 399' })
  await expect(async () => {
    await second.scrollIntoViewIfNeeded()
    await expect(last.first()).toBeAttached({ timeout: 500 })
  }).toPass()
  await last.first().click()
  await expect(last.first()).toBeChecked()
})

test('the groups of one friend change one at a time, and a refusal is told beside them', async ({
  openAs,
  server,
}) => {
  const groups = ['Chess', 'Work'].map(name => ({ key: name, owner: 'guest', name, members: ['stranger'] }))
  await server.door('POST /seed', { friends: [['guest', 'stranger']], groups })
  const page = await openAs('guest', '/buddies')
  await button(page, 'More options for Noa').click()
  await button(page, 'Add to groups').click()
  await server.fault({ on: 'POST /friends/groups/*/members', delay_ms: 1000, reply: { status: 500 } })
  const sheet = page.getByRole('dialog', { name: 'Groups for Noa' })
  const chess = sheet.getByRole('checkbox', { name: 'Chess' })
  await chess.click()
  await expect(chess).toBeChecked()
  await expect(sheet.getByRole('checkbox', { name: 'Work' })).toBeDisabled()
  await expect(sheet.getByRole('alert')).toBeVisible()
  await expect(chess).not.toBeChecked()
  await chess.click()
  await expect(chess).toBeChecked()
  await expect(sheet.getByRole('alert')).toBeHidden()
})

test('the orders of the friends are in view, also where there is no room below, and go when the phone is turned', async ({
  page,
  openAs,
}) => {
  await page.setViewportSize({ width: 740, height: 360 })
  await openAs('guest', '/buddies')
  await button(page, 'Sort: Popular').click()
  const newest = page.getByRole('radio', { name: 'Newest' })
  await expect(newest).toBeInViewport({ ratio: 1 })
  await page.setViewportSize({ width: 360, height: 740 })
  await expect(newest).toBeHidden() // they would lie beside the window, and take the next press
})

test('somebody reported before is blocked all the same, and comes back when that fails', async ({
  openAs,
  server,
}) => {
  const { token } = await server.signIn('guest')
  const { host } = server.ids
  await server.call(`POST /users/${host}/report`, { reason: 'other', block: false }, token)
  const page = await openAs('guest', '/buddies')
  const remove = async () => {
    await button(page, 'More options for Noa').click()
    await button(page, 'Remove from friends').click()
    await page.getByRole('checkbox', { name: 'Block this user' }).click()
    await page.getByRole('checkbox', { name: 'Report too' }).click()
    await page.getByRole('radio', { name: 'Other policy violation' }).click()
    await button(page, 'Confirm and delete').click(onceRead)
  }
  await server.fault({ on: 'POST /friends/*/block', delay_ms: 2000, reply: { status: 500 } })
  await remove()
  await expect(friend(page, 'Noa')).toBeHidden()
  await expect(friend(page, 'Noa')).toBeVisible()

  await remove()
  await expect(page.getByText(/^You already reported Noa/)).toBeVisible()
  await expect(page.getByText(/^No friends yet/)).toBeVisible()
  const { body } = await server.call('GET /friends/blocked', undefined, token)
  expect(body.blocked).toHaveLength(1)
})

test('a double tap that removes a friend does not open the chat of whoever lies below', async ({
  openAs,
  server,
}) => {
  const users = Array.from({ length: 20 }, (_, n) => ({ key: `u${n}` }))
  await server.door('POST /seed', {
    users,
    friends: users.map(({ key }): [string, string] => ['guest', key]),
  })
  const page = await openAs('guest', '/buddies')
  await button(page, 'More options for Noa').click()
  await button(page, 'Remove from friends').click()
  await button(page, 'Confirm and delete').dblclick()
  await expect(page.getByText('My friends · 20')).toBeVisible()
  await expect(friend(page, 'Noa')).toBeHidden()
  expect(await server.calls('?path=/dms')).toEqual([])
})

test('a double tap that answers the last request does not open the chat of whoever moves up', async ({
  openAs,
  server,
}) => {
  const users = Array.from({ length: 14 }, (_, n) => ({ key: `u${n}` }))
  await server.door('POST /seed', {
    users,
    friends: users.map(({ key }): [string, string] => ['guest', key]),
    friend_requests: [['stranger', 'guest']],
  })
  const page = await openAs('guest', '/buddies')
  const request = page.getByText('Maya wants to add you as a friend')
  await button(page, /^Decline/).click({ trial: true }) // what has only just come takes no press
  const place = (await button(page, /^Decline/).boundingBox())!
  await page.mouse.dblclick(place.x + 10, place.y + 10, { delay: 50 })
  await expect(request).toBeHidden()
  await expect(async () => {
    const first = (await friend(page, 'Noa').boundingBox())! // closes up once the tap is over
    expect(first.y).toBeLessThan(place.y + 100)
  }).toPass()
  expect(await server.calls('?path=/dms')).toEqual([])
})

test('a request that comes just as another is answered gets no answer', async ({ openAs, server }) => {
  await server.door('POST /seed', { users: [{ key: 'Ada' }], friend_requests: [['Ada', 'guest']] })
  const page = await openAs('guest', '/buddies')
  const place = (await button(page, /^Decline: Ada/).boundingBox())!
  const press = page.evaluate(async ({ x, y }) => {
    while (!document.querySelector('[aria-label^="Decline: Maya"]')) await new Promise(requestAnimationFrame)
    const hit = document.elementFromPoint(x + 10, y + 10) as HTMLElement
    hit.click()
  }, place)
  const { token } = await server.signIn('stranger')
  await server.call(`POST /friends/${server.ids.guest}/signal`, undefined, token)
  await press
  await button(page, /^Decline: Ada/).click()
  await expect(button(page, /^Decline: Ada/)).toBeHidden()
  await expect(button(page, /^Decline: Maya/)).toBeVisible()
  expect(await server.calls('?path=/friends/*/decline')).toHaveLength(1)
})

test('the first request takes no press that was meant for what stood in its place', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', '/buddies')
  await expect(button(page, /^Noa, /)).toBeVisible()
  await danielHears(server)
  const press = page.evaluate(async () => {
    const find = () => document.querySelector('[aria-label^="Decline: Maya"]')
    while (!find()) await new Promise(requestAnimationFrame)
    const { x, y } = find()!.getBoundingClientRect()
    const hit = document.elementFromPoint(x + 10, y + 10) as HTMLElement
    hit.click()
  })
  const { token } = await server.signIn('stranger')
  await server.call(`POST /friends/${server.ids.guest}/signal`, undefined, token)
  await press
  await button(page, /^Accept: Maya/).click()
  await expect(page.getByRole('heading', { name: 'You and Maya are friends now!' })).toBeVisible()
  expect(await server.calls('?path=/friends/*/decline')).toEqual([])
})

test('a double tap invites one friend into a group, and not whoever moves up', async ({ openAs, server }) => {
  await server.door('POST /seed', {
    users: [{ key: 'Ada' }, { key: 'Ben' }],
    friends: [
      ['guest', 'Ada'],
      ['guest', 'Ben'],
      ['host', 'Ada'],
      ['host', 'Ben'],
    ],
    groups: [{ key: 'shared', owner: 'host', name: 'Hikers', members: ['guest'], sharing: 'internal' }],
  })
  const page = await openAs('guest', '/settings/friend-groups')
  const invite = page.getByRole('radio', { name: '+ Ada' })
  await invite.evaluate(async (chip: HTMLElement) => {
    const { x, y } = chip.getBoundingClientRect()
    chip.click()
    while (chip.isConnected) await new Promise(requestAnimationFrame)
    const below = document.elementFromPoint(x + 10, y + 10) as HTMLElement
    below.click()
  })
  await expect(page.getByText('Added to the group.')).toBeVisible()
  await expect(page.getByRole('radio', { name: '+ Ben' })).toBeVisible()
  expect(await server.calls('?path=/friends/groups/*/members')).toHaveLength(1)
})

test('names in other letters stand where all names do', async ({ openAs, server }) => {
  await server.door('POST /seed', {
    users: [
      { key: 'dana', profile: { display_name: 'דנה' } },
      { key: 'roi', profile: { display_name: 'רועי' } },
      { key: 'gal', profile: { display_name: 'גל' } },
    ],
    friend_requests: [['gal', 'guest']],
    friends: [['guest', 'dana']],
    blocks: [['guest', 'roi']],
    groups: [{ key: 'shared', owner: 'host', name: 'Hikers', members: ['guest'], sharing: 'internal' }],
  })
  /** Where a piece of a text is drawn. */
  const leftOf = (text: Locator, piece: string) =>
    text.evaluate((element, piece) => {
      const node = element.firstChild as Text
      const range = document.createRange()
      range.setStart(node, node.data.indexOf(piece))
      range.setEnd(node, node.data.indexOf(piece) + 1)
      return range.getBoundingClientRect().left
    }, piece)

  const page = await openAs('guest', '/settings/friend-groups')
  const invite = page.getByText(/\+ דנה/)
  expect(await leftOf(invite, '+')).toBeLessThan(await leftOf(invite, 'ד'))

  await page.goto('/buddies')
  const request = page.getByText('גל wants to add you as a friend')
  expect(await leftOf(request, 'ג')).toBeLessThan(await leftOf(request, 'wants'))

  await page.goto('/settings/blocked')
  const unblock = await button(page, 'Unblock: רועי').boundingBox()
  expect(await leftOf(page.getByText('רועי', { exact: true }), 'י')).toBeLessThan(unblock!.x / 2)
})

test('a friend who comes online shows at once, and a press opens their chat', async ({
  openAs,
  openBeside,
}) => {
  const page = await openAs('guest', '/buddies')
  await expect(button(page, 'Noa, offline')).toBeVisible()
  await openBeside('host')
  await expect(page.getByText('Online now')).toBeVisible()
  await button(page, 'Noa, online').click()
  await expect(page).toHaveURL(/\/chat\//)
})

test('who is accepted is there at once, however often the reply gets lost', async ({ openAs, server }) => {
  const names = ['Ada', 'Ben']
  await server.door('POST /seed', {
    users: names.map(key => ({ key })),
    friend_requests: names.map((name): [string, string] => [name, 'guest']),
  })
  const page = await openAs('guest', '/buddies')
  for (const name of names) {
    await server.fault({ on: 'POST /friends/*/signal', cut: 'after', times: 2 })
    await button(page, `Accept: ${name} wants to add you as a friend`).click()
    await expect(friend(page, name)).toBeVisible({ timeout: 5000 }) // the next comeback may be half a minute away
  }
})

test('who becomes a friend while the groups are open can be put into one', async ({ openAs, server }) => {
  await server.door('POST /seed', {
    friend_requests: [['guest', 'stranger']],
    groups: [{ key: 'chess', owner: 'guest', name: 'Chess', members: ['host'] }],
  })
  const page = await openAs('guest', '/settings/friend-groups')
  await expect(page.getByRole('radio', { name: 'Noa' })).toBeVisible()
  await danielHears(server)
  const { token } = await server.signIn('stranger')
  await server.call(`POST /friends/${server.ids.guest}/signal`, undefined, token)
  await page.getByRole('radio', { name: 'Maya' }).click()
  await expect(page.getByRole('radio', { name: 'Maya' })).toBeChecked()
})

test('why a friend can’t be removed stands there, also when the list can’t be read again', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', '/buddies')
  await button(page, 'More options for Noa').click()
  await button(page, 'Remove from friends').click()
  await server.fault({ on: 'DELETE /friends/*', reply: { status: 429, body: { error: 'rate_limited' } } })
  await server.fault({ on: 'GET /friends', delay_ms: 500, times: 0, reply: { status: 500 } })
  await button(page, 'Confirm and delete').click(onceRead)
  const alert = page.getByRole('alert')
  await expect(alert).toBeVisible()
  const told = new Set<string>()
  await expect(async () => {
    if (await alert.isVisible()) told.add(await alert.innerText({ timeout: 500 }))
    await expect(alert).toBeHidden({ timeout: 100 })
  }).toPass({ intervals: [0] })
  expect([...told]).toEqual([expect.stringContaining('Too many')])
})

test('who is no friend any more wishes nothing here', async ({ openAs, server }) => {
  const { token } = await server.signIn('host')
  const wish = { activity_type: 'coffee', duration: '2h', audience: 'friends', lat: 32.08, lng: 34.78 }
  await server.call('POST /wishes', wish, token)
  const page = await openAs('guest', '/buddies')
  const message = page.getByRole('button', { name: 'Message Noa' })
  await expect(message).toBeVisible()
  await button(page, 'More options for Noa').click()
  await button(page, 'Remove from friends').click()
  await button(page, 'Confirm and delete').click(onceRead)
  await expect(message).toBeHidden()
})
