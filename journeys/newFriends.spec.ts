import type { Page } from '@playwright/test'
import { expect, held, holdBack, onceRead, type Server, test } from './test.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Says yes to the guest, or asks them. */
async function signalGuest(server: Server, user: string): Promise<void> {
  const { token } = await server.signIn(user)
  await server.call(`POST /friends/${server.ids.guest}/signal`, undefined, token)
}

/** The guest takes Maya along. */
async function planWalk(server: Server): Promise<void> {
  await server.door('POST /seed', {
    activities: [
      {
        key: 'walk',
        host: 'guest',
        start_minutes: 300,
        members: ['stranger'],
        draft: { activity_type: 'walk' },
      },
    ],
  })
}

/** From the list of chats to who is in that one. */
async function openWalkers(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Maya, Walk' }).click()
  await page.getByRole('button', { name: 'Walk 2 members' }).click()
}

/** The guest finds Maya, and asks her with a group for when she says yes. */
async function pickChess(page: Page, server: Server): Promise<void> {
  const user = { id: server.ids.stranger, display_name: 'Maya', avatar_url: null }
  await expect(async () => {
    // nobody hears it before the line stands
    await server.door('POST /events', {
      to: 'guest',
      event: 'friend:found',
      payload: { user, friendship: 'none' },
    })
    await expect(page.getByRole('heading', { name: 'Found Maya!' })).toBeVisible({ timeout: 1000 })
  }).toPass()
  await page.getByRole('radio', { name: 'Chess' }).click()
  await button(page, 'Add friend').click()
  await expect(page.getByText('Request sent to Maya')).toBeVisible()
  await button(page, 'Close').last().click()
}

test('a request is accepted, the new friend tagged, and the group narrows the list', async ({
  openAs,
  server,
}) => {
  await signalGuest(server, 'stranger')
  const page = await openAs('guest', '/buddies')
  await button(page, 'Accept: Maya wants to add you as a friend').click()

  await page.getByRole('checkbox', { name: 'Coffee friends' }).click()
  await page.getByRole('checkbox', { name: 'Work' }).click()
  await server.fault({ on: 'POST /friends/groups', times: 2, cut: 'after' }) // made, but nobody hears of it
  await button(page, 'Save (2 groups)').click()
  await expect(page.getByRole('alert')).toBeVisible()
  await button(page, 'Save (2 groups)').click()
  await page.getByRole('radio', { name: 'Group Coffee friends' }).click()
  await expect(button(page, 'Maya, offline')).toBeVisible()
  await expect(button(page, 'Noa, offline')).toBeHidden()
  await expect(page.getByRole('radio', { name: 'Group Work' })).toHaveCount(1)
})

for (const when of ['open', 'closed']) {
  test(`groups picked for somebody who accepts later are filled unasked, the app ${when}`, async ({
    openAs,
    server,
  }) => {
    const { token } = await server.signIn('guest')
    await server.call('POST /friends/groups', { name: 'Chess', member_ids: [server.ids.host] }, token)
    const page = await openAs('guest')
    await pickChess(page, server)

    if (when === 'closed') await page.goto('about:blank')
    await signalGuest(server, 'stranger')
    if (when === 'closed') await page.goto('/')
    await expect
      .poll(
        async () => (await server.call('GET /friends/groups', undefined, token)).body.groups[0].member_ids,
      )
      .toContain(server.ids.stranger)
    await expect(page.getByText('Which groups?')).toBeHidden()
  })
}

test('a group that was picked goes with the request that is taken back', async ({ openAs, server }) => {
  const { token } = await server.signIn('guest')
  await server.call('POST /friends/groups', { name: 'Chess', member_ids: [server.ids.host] }, token)
  await planWalk(server)
  const page = await openAs('guest', '/friends')
  await pickChess(page, server)
  await openWalkers(page)
  await button(page, 'Sent · waiting for them: Maya').click()
  await button(page, 'Stay in touch: Maya').click()
  await expect(button(page, 'Sent · waiting for them: Maya')).toBeVisible()
  await signalGuest(server, 'stranger')
  await expect(page.getByRole('checkbox', { name: 'Chess' })).not.toBeChecked()
})

test('a second new friend waits until the first is in their groups', async ({ openAs, server }) => {
  await signalGuest(server, 'stranger')
  const page = await openAs('guest', '/buddies')
  await button(page, 'Accept: Maya wants to add you as a friend').click()
  await page.getByRole('checkbox', { name: 'Work' }).click()
  const friend = { id: server.ids.host, display_name: 'Noa' }
  await expect(async () => {
    await server.door('POST /events', { to: 'guest', event: 'friend:accepted', payload: { friend } })
    await expect(page.getByText('Noa accepted your friend request')).toBeVisible({ timeout: 1000 })
  }).toPass()
  await button(page, 'Save (1 group)').click(held) // the next window would come in between
  await expect(page.getByRole('heading', { name: 'You and Noa are friends now!' })).toBeVisible()
  await expect(page.getByRole('checkbox', { name: 'Work' })).not.toBeChecked()
  const { token } = await server.signIn('guest')
  const { groups } = (await server.call('GET /friends/groups', undefined, token)).body
  expect(groups).toEqual([expect.objectContaining({ name: 'Work', member_ids: [server.ids.stranger] })])
})

test('above a chat: a yes shows among the members, and the new friend can be put into a group', async ({
  openAs,
  server,
}) => {
  await planWalk(server)
  const page = await openAs('guest', '/friends')
  await openWalkers(page)
  await button(page, 'Stay in touch: Maya').click()
  await expect(button(page, 'Sent · waiting for them: Maya')).toBeVisible()
  await signalGuest(server, 'stranger')
  await page.getByRole('checkbox', { name: 'Work' }).click()
  await button(page, 'Save (1 group)').click()
  await expect(button(page, 'Friends: Maya')).toBeVisible()
})

test('whoever is a friend no more is none on the screen below either', async ({ page, openAs, server }) => {
  const { ids } = await server.door('POST /seed', {
    activities: [
      { key: 'walk', host: 'host', start_minutes: 300, members: ['guest'], draft: { activity_type: 'walk' } },
    ],
  })
  await openAs('guest', `/activity/${ids.walk}`)
  await expect(page.getByLabel('Friend', { exact: true })).toBeVisible()
  await button(page, 'Chat').click()
  await page.getByRole('button', { name: 'Walk 2 members' }).click()
  await button(page, 'Friends: Noa').click()
  await expect(button(page, 'Stay in touch: Noa')).toBeVisible()
  await button(page, 'Close').first().click()
  await page.goBack()
  await expect(page.getByLabel('Not friend')).toBeVisible()
})

test('friends among the contacts: after consent alone, asked, dismissed and undone, deleted', async ({
  page,
  openAs,
  server,
}) => {
  await server.door('PATCH /users/guest', { profile: { phone: '050-1234567', is_phone_verified: true } })
  await page.addInitScript(() => {
    globalThis.__platformPreset = {
      contacts: { people: [{ name: 'Maya', phones: [], emails: [{ email: 'stranger@dev.test' }] }] },
    }
  })
  await openAs('guest', '/buddies')
  await button(page, 'Friend actions').click()
  await button(page, 'Contacts').click()
  await button(page, 'Find friends from your contacts').click()
  expect(await server.calls('?path=/contacts/sync')).toEqual([])
  await button(page, 'Allow and find friends').click(onceRead)

  await button(page, 'Remove from suggestions: Maya').click()
  await button(page, 'Undo').click()
  await button(page, 'Add friend: Maya').click()
  await expect(page.getByText('✓ Request sent')).toBeVisible()
  for (let search = 0; search < 3; search++) {
    await button(page, 'Search contacts again').click()
    await button(page, 'Allow and find friends').click(onceRead)
    await expect(button(page, 'Search contacts again')).toBeEnabled()
  }
  await expect(page.getByText(/^You can sync contacts up to 3 times a day. The next sync/)).toBeVisible()
  await button(page, 'Delete uploaded contacts').click()
  await button(page, 'Tap again to delete your uploaded contacts').click(onceRead)
  await expect(page.getByText('Your uploaded contacts were deleted.')).toBeVisible()
})

test('who stands among the contacts and among friends of friends is asked, dismissed and blocked once', async ({
  page,
  openAs,
  server,
}) => {
  const names = ['Ada', 'Ben', 'Cleo', 'Dov']
  const users = names.map(name => ({ key: name, email: `${name}@dev.test`, profile: { display_name: name } }))
  const friends = names.map((name): [string, string] => ['host', name])
  await server.door('POST /seed', { users, friends })
  await server.door('PATCH /users/guest', { profile: { phone: '050-1234567', is_phone_verified: true } })
  await page.addInitScript(
    emails => {
      globalThis.__platformPreset = { contacts: { people: [{ name: 'All', phones: [], emails }] } }
    },
    users.map(({ email }) => ({ email })),
  )
  await openAs('guest', '/buddies')
  await button(page, 'Friend actions').click()
  await button(page, 'Contacts').click()
  await button(page, 'Find friends from your contacts').click()
  await button(page, 'Allow and find friends').click(onceRead)
  await button(page, '3 more').or(button(page, '1 more')).click()
  const dismissals = (name: string) => button(page, `Remove from suggestions: ${name}`)
  await expect(dismissals('Ada')).toHaveCount(2)

  await button(page, 'Add friend: Dov').first().click()
  await expect(page.getByText('✓ Request sent')).toHaveCount(2)

  await dismissals('Ada')
    .first()
    .evaluate(async (cross: HTMLElement) => {
      cross.scrollIntoView({ block: 'center' })
      cross.click()
      const { x, y } = cross.getBoundingClientRect()
      while (cross.isConnected) await new Promise(requestAnimationFrame)
      const below = document.elementFromPoint(x + 10, y + 10) as HTMLElement
      below.click() // the second half of a double tap
    })
  await expect(dismissals('Ada')).toHaveCount(0)
  await button(page, 'Undo').click()
  await expect(dismissals('Ada')).toHaveCount(2)

  await server.fault({ on: 'POST /friends/*/block', reply: { status: 500 } })
  for (const left of [2, 0]) {
    await button(page, 'Block Cleo').last().click()
    await button(page, 'Block').click()
    await expect(page.getByText(left ? /Something went wrong/ : 'You blocked Cleo.')).toBeVisible()
    await expect(dismissals('Cleo')).toHaveCount(left)
  }
  await expect(dismissals('Ben')).toHaveCount(2) // whoever moved up below that second tap
})

test('a list that is late pushes nobody else under the finger', async ({ page, openAs, server }) => {
  const names = ['Ada', 'Ben', 'Cleo', 'Dov']
  await server.door('POST /seed', {
    users: names.map(key => ({ key })),
    friends: names.map((name): [string, string] => ['host', name]),
  })
  await server.door('PATCH /users/guest', { profile: { phone: '050-1234567', is_phone_verified: true } })
  await page.setViewportSize({ width: 360, height: 560 }) // the window can't grow upwards
  await page.clock.install()
  await openAs('guest', '/buddies')
  await button(page, 'Friend actions').click()
  const answer = await holdBack(page, /\/friends\/phone$/)
  await button(page, 'Contacts').click()
  const third = page.getByRole('button', { name: /^Add friend: / }).nth(2)
  await third.click({ trial: true }) // the window has come to rest
  const { x, y } = (await third.boundingBox())!
  await page.clock.pauseAt(Date.now() + 5000) // while the finger is on its way
  answer()
  await expect(page.getByText('Friends in your contacts')).toBeVisible()
  await page.clock.runFor(100)
  await page.mouse.click(x + 10, y + 10)
  await page.clock.resume()
  await third.click()
  await expect(page.getByText('✓ Request sent')).toHaveCount(1)
})
