import type { Locator, Page } from '@playwright/test'
import { expect, held, holdBack, onceRead, test } from './test.ts'

test.setTimeout(90_000) // two phones, one after the other

const row = (page: Page, name: string | RegExp) => page.getByTestId('chats').getByRole('button', { name })
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click()
const messages = (page: Page) => page.getByTestId('messages')
const badge = (page: Page) => page.getByRole('tab', { name: 'Chats' }).getByText(/^\d/)

async function write(page: Page, text: string): Promise<void> {
  const field = page.getByLabel('Write a message…')
  await field.fill(text)
  await expect(async () => {
    await field.press('Enter')
    await expect(field).not.toHaveValue(text, { timeout: 500 })
  }).toPass()
}

test('a new chat with a friend is unread until it is read, and goes for both', async ({
  openAs,
  openBeside,
  server,
}) => {
  await server.fault({ on: 'GET /friends', reply: { status: 500 } })
  const guest = await openAs('guest', '/friends')
  const host = await openBeside('host', '/friends')
  const withFriends = (page: Page) => page.getByRole('heading', { name: 'Chats with friends' })
  await expect(row(host, /Coffee/)).toBeVisible()
  await expect(withFriends(host)).toHaveCount(0) // there are none
  await press(guest, 'Start a new chat with a friend')
  const picker = guest.getByRole('dialog', { name: 'New chat' })
  await picker.getByRole('button', { name: 'Try again' }).click()
  await picker.getByRole('button', { name: 'Noa' }).click()
  await expect(guest).toHaveURL(/\/chat\//)
  await write(guest, 'Café at nine?')

  await expect(row(host, /Daniel, 1 unread message, Café at nine\?/)).toBeVisible()
  await expect(badge(host)).toHaveText('2')
  await expect(row(host, 'Daniel, 1 unread message, Coffee')).toBeVisible()
  await host.getByLabel('Search chats').fill('nine cafe dan')
  await expect(row(host, /Coffee/)).toHaveCount(0)
  await row(host, /Daniel/).click()
  await expect(messages(host).getByText('Café at nine?')).toBeVisible()
  await write(guest, 'Or at ten?')
  await expect(messages(host).getByText('Or at ten?')).toBeVisible()
  await host.goBack()
  await expect(badge(host)).toHaveText('1')
  await expect(host.getByText('No chats match your search.')).toBeVisible()
  await host.getByLabel('Search chats').fill('')
  await expect(row(host, /^Daniel, Or at ten\?/)).toBeVisible()

  await guest.goBack()
  await row(guest, /^Noa, You: Or at ten\?/).click(held)
  await server.fault({ on: 'DELETE /chats/*', cut: 'before' }) // no text that has just been read
  await press(guest, 'Delete for everyone')
  await expect(guest.getByRole('alert')).toBeVisible()
  await press(guest, 'Delete for everyone')
  await expect(withFriends(guest)).toHaveCount(0)
  await expect(withFriends(host)).toHaveCount(0)
})

test('what was written in the lift goes out later, though its chat was left or the app ended', async ({
  openAs,
  openBeside,
  server,
}) => {
  const { token } = await server.signIn('host')
  const { body } = await server.call('POST /dms', { friend_id: server.ids.guest }, token)
  const guest = await openBeside('guest', `/chat/${body.room_id}`)
  const host = await openAs('host', '/friends')
  const writeInTheLift = async (text: string) => {
    await row(host, /^Daniel, (?!.*Coffee)/).click()
    await server.fault({ on: 'socket chat:send', cut: 'before' })
    await write(host, text)
  }
  await writeInTheLift('Third floor')
  await host.goBack()
  await expect(row(host, /No messages yet/)).toBeVisible()
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await expect(messages(guest).getByText('Third floor')).toBeVisible()
  await expect(row(host, /You: Third floor/)).toBeVisible()

  const kept = () =>
    host.evaluate(() => Object.keys(localStorage).filter(key => /chatOutbox|chatDraft/.test(key)))
  await writeInTheLift('Second floor')
  await host.goto('/')
  await expect(messages(guest).getByText('Second floor')).toBeVisible()
  await expect(messages(guest).getByText(/floor/)).toHaveCount(2)
  await expect.poll(kept).toEqual([]) // else it goes out once more, and the next text isn't the one that gets lost

  await host.goto('/friends')
  await writeInTheLift('Never mind')
  await host.getByLabel('Write a message…').fill('I could')
  await host.goBack()
  await expect.poll(kept).toHaveLength(2)
  await row(host, /You: Second floor/).click(held)
  await press(host, 'Delete for me')
  await expect.poll(kept).toEqual([])
  const place = async (text: Locator) => (await text.boundingBox())!
  const gap = async () => {
    const search = await place(host.getByLabel('Search chats'))
    return (await place(host.getByRole('heading', { name: 'Active chats' }))).y - search.y - search.height
  }
  await expect.poll(gap).toBeLessThan(40) // nothing is left of its row
})

test('a text that is refused after its chat was left is told, and still there when it is opened', async ({
  openAs,
  server,
}) => {
  const host = await openAs('host', '/friends')
  await row(host, /Coffee/).click()
  const refusal = { status: 200, body: { ok: false, error: 'content_rejected' } }
  await server.fault({ on: 'socket chat:send', reply: refusal, delay_ms: 1000 })
  await write(host, 'Something rude')
  await host.goBack()
  const alert = host.getByRole('alert')
  await expect(alert).toContainText("This message can't be sent")
  await alert.getByRole('button', { name: 'Open chat' }).click()
  await expect(messages(host).getByText('Something rude')).toBeVisible()
  await expect(host.getByText("This message can't be sent · Tap to retry")).toBeVisible()
  expect(await server.calls('?path=chat:send')).toHaveLength(1)
})

test('what came while the server was away is counted and marked when it is back', async ({
  openAs,
  server,
}) => {
  const page = await openAs('host', '/friends')
  await expect(badge(page)).toHaveText('1')
  await page.context().setOffline(true)
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await expect(page.getByText('No connection').first()).toBeVisible()
  await server.door('POST /seed', {
    chats: [{ room: ['host', 'guest'], messages: [{ from: 'guest', body: 'Hello?', minutes_ago: 0 }] }],
  })
  await page.context().setOffline(false)
  await expect(row(page, /^Daniel, 1 unread message, Hello\?/)).toBeVisible({ timeout: 30_000 })
  await expect(badge(page)).toHaveText('2')
})

test('the list below a chat is read when it is back, and not with each message', async ({
  page,
  openAs,
  server,
}) => {
  await page.clock.install()
  await openAs('host', '/friends')
  await row(page, /Coffee/).click()
  await expect(messages(page).getByText('Great, see you there')).toBeVisible()
  const reads = async () => (await server.calls('?user=host&path=/dms')).length
  const before = await reads()
  const payload = { room_id: server.ids.hike, message_id: 'new', sender_name: 'Maya', body: 'Any news?' }
  await server.door('POST /events', { to: 'host', event: 'chat:notify', payload })
  await expect(page.getByRole('button', { name: 'Maya: Any news?' })).toBeVisible()
  await page.clock.fastForward(2000)
  await page.goBack()
  await expect.poll(reads).toBe(before + 1)
})

test('a lively chat moves the others now and then only, and no press hits what has just come', async ({
  page,
  openAs,
  server,
}) => {
  const message = (from: string, minutes_ago: number) => ({
    room: ['host', from],
    messages: [{ from, body: `It is ${from}`, minutes_ago }],
  })
  await server.door('POST /seed', {
    friends: [['host', 'stranger']],
    chats: [message('guest', 5), message('stranger', 9)],
  })
  await page.clock.install()
  await openAs('host', '/friends')
  const first = row(page, /^Daniel, .*It is guest/)
  await expect(first).toBeVisible()
  const { x, y } = (await first.boundingBox())!
  const reads = async () => (await server.calls('?user=host&path=/dms')).length
  const before = await reads()

  await server.door('POST /seed', { chats: [message('stranger', 0)] })
  const pressed = page.evaluate(
    ([x, y]) =>
      new Promise<string>(resolve => {
        const look = () => {
          const rows = [...document.querySelectorAll('[data-testid=chats] [role=button]')]
          const there = rows.find(one => one.getBoundingClientRect().y === y)
          if (!there?.getAttribute('aria-label')?.includes('stranger')) return
          watch.disconnect()
          const hit = document.elementFromPoint(x + 50, y + 20)
          resolve(hit?.closest('[role=button]')?.getAttribute('aria-label') ?? 'nobody')
        }
        const watch = new MutationObserver(look)
        watch.observe(document.body, {
          subtree: true,
          childList: true,
          attributes: true,
          characterData: true,
        })
      }),
    [x, y] as const,
  )
  const payload = { room_id: server.ids.hike, message_id: 'new', sender_name: 'Maya', body: 'Any news?' }
  for (let second = 0; second < 20; second += 2) {
    await server.door('POST /events', { to: 'host', event: 'chat:notify', payload })
    await page.waitForTimeout(50)
    await page.clock.runFor(2000)
  }
  expect(await pressed).toBe('nobody')
  expect((await reads()) - before).toBeLessThan(4)
})

test('a chat that opens late leaves alone whoever has gone on', async ({ openAs }) => {
  const page = await openAs('guest', '/buddies')
  const answer = await holdBack(page, /\/dms$/)
  const asked = page.waitForRequest(/\/dms$/)
  const friend = page.getByRole('button', { name: /^Noa, / })
  await friend.click()
  await asked
  await page.getByRole('tab', { name: 'I want to…' }).click()
  const answered = page.waitForResponse(/\/dms$/)
  answer()
  await (await answered).finished()
  await page.getByRole('tab', { name: 'Friends' }).click() // not there above a chat
  await friend.click()
  await expect(page).toHaveURL(/\/chat\//)
})

test('an activity is called by the title that somebody gave it', async ({ openAs, server }) => {
  const draft = { activity_type: 'custom', custom_title: 'Pub quiz', max_participants: 5 }
  const members = ['guest', 'stranger']
  const { ids } = await server.door('POST /seed', {
    activities: [
      { key: 'quiz', host: 'host', start_minutes: 90, members, draft },
      { key: 'past', host: 'stranger', start_minutes: -120, members: ['guest'], draft },
    ],
  })
  const page = await openAs('guest', `/chat/${ids.quiz}`)
  await expect(page.getByRole('heading', { name: 'Pub quiz' })).toBeVisible()
  await page.goto('/friends')
  await expect(row(page, 'Noa, Pub quiz')).toBeVisible()
  await expect(row(page, 'Maya, Activity')).toBeVisible() // over: nobody tells its title any more
  await page.getByLabel('Search chats').fill('quiz')
  await expect(row(page, /Maya/)).toHaveCount(0)
  await expect(row(page, /Noa/)).toHaveCount(1)
})

test('chats that could not be read are not said to be none', async ({ openAs, server }) => {
  await server.fault({ on: 'GET /dms', reply: { status: 500 } })
  const page = await openAs('stranger', '/friends')
  await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible()
  await expect(page.getByText(/^No (messages|active chats)/)).toHaveCount(0)
  await press(page, 'Try again')
  await expect(page.getByText('No active chats right now.')).toBeVisible()
  await press(page, 'Find an activity')
  await expect(page.getByRole('tab', { name: 'Nearby' })).toHaveAttribute('aria-selected', 'true')
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 } })

  test('a name and a time are read whole: faces make room, and large letters shrink', async ({
    page,
    openAs,
    server,
  }) => {
    const { ids } = await server.door('POST /seed', {
      activities: [
        {
          key: 'ball',
          host: 'host',
          members: ['guest', 'stranger'],
          draft: { activity_type: 'custom', custom_title: 'Beach volleyball' },
        },
      ],
      chats: [{ room: ['host', 'guest'], messages: [{ from: 'host', body: 'Hello', minutes_ago: 5 }] }],
    })
    const isCut = (text: Locator) =>
      text.evaluate(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
    await openAs('guest', `/chat/${ids.ball}`)
    expect(await isCut(page.getByRole('heading', { name: 'Beach volleyball' }))).toBe(false)

    await page.addInitScript(() => localStorage.setItem('mevra.a11y', '{"textScale":2}'))
    await page.goto('/friends')
    const time = row(page, /^Noa.*Hello/).getByText(/\d:\d\d/)
    expect(await isCut(time)).toBe(false)
    expect((await time.boundingBox())!.height).toBeLessThan(40) // one line
  })
})

test('the organizer takes somebody out; another one is a friend, whose own chat opens above', async ({
  openAs,
  openBeside,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    activities: [
      {
        key: 'walk',
        host: 'host',
        members: ['guest', 'stranger'],
        draft: { activity_type: 'walk', max_participants: 5 },
      },
    ],
  })
  const host = await openAs('host', `/chat/${ids.walk}`)
  const stranger = await openBeside('stranger', `/chat/${ids.walk}`)
  await expect(stranger.getByRole('heading', { name: 'Walk' })).toBeVisible()
  await host.getByRole('heading', { name: 'Walk' }).click()
  const sheet = host.getByRole('dialog', { name: 'Group members · 3' })
  await sheet.getByRole('button', { name: 'Stay in touch: Maya' }).click()
  await expect(sheet.getByRole('button', { name: 'Sent · waiting for them: Maya' })).toBeVisible()

  await server.fault({ on: 'DELETE /intents/*/members/*', reply: { status: 500 } })
  for (const _ of ['refused', 'done']) {
    await sheet.getByRole('button', { name: 'Remove from group: Maya' }).click()
    await sheet.getByRole('button', { name: 'Yes, remove' }).click()
  }
  await expect(stranger.getByText('The organizer removed you from this group.')).toBeVisible()
  await expect(stranger.getByRole('button', { name: 'Mute this chat' })).toHaveCount(0)

  await host
    .getByRole('dialog', { name: 'Group members · 2' })
    .getByRole('button', { name: 'Open chat with Daniel' })
    .click()
  await expect(host.getByRole('button', { name: 'User options' })).toBeVisible()
  await expect(host.getByRole('dialog')).toHaveCount(0)
  await host.goBack()
  await expect(host).toHaveURL(`/chat/${ids.walk}`)
})

test('whom one blocks keeps a mark in a group, and a chat between friends ends', async ({
  openAs,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'walk', host: 'host', start_minutes: 300, members: ['guest', 'stranger'] }],
    chats: [{ room: ['host', 'guest'], messages: [{ from: 'host', body: 'Hello', minutes_ago: 5 }] }],
  })
  const page = await openAs('guest', `/chat/${ids.walk}`)
  const block = async () => {
    await press(page, 'Submit')
    await press(page, 'Done')
  }
  await page.getByRole('heading', { name: 'Coffee' }).click()
  await press(page, 'Block: Maya')
  await block()
  await expect(page.getByRole('dialog').getByText('Blocked')).toBeVisible()

  await page.goto('/friends')
  await row(page, /^Noa.*Hello/).click()
  await press(page, 'User options')
  await press(page, 'Block user')
  await block()
  await expect(page).toHaveURL('/friends')
  await expect(row(page, /Coffee/).first()).toBeVisible()
  await expect(row(page, /Hello/)).toHaveCount(0)
})

test('a group is left with the second press only', async ({ openAs, server }) => {
  const page = await openAs('guest', '/friends')
  await row(page, /Coffee/).click()
  await press(page, 'Leave')
  await expect(page.getByRole('button', { name: 'Delete chat' })).toBeVisible() // nobody has to answer first
  await server.fault({ on: 'POST /intents/*/leave', reply: { status: 500 } })
  await page.getByRole('button', { name: 'Leave the group?' }).click(onceRead)
  await expect(page.getByRole('alert')).toBeVisible()
  await press(page, 'Leave')
  await page.getByRole('button', { name: 'Leave the group?' }).click(onceRead)
  await page.getByRole('tab', { name: 'Chats' }).click() // the first tab asks how it was
  await expect(page.getByText('No active chats right now.')).toBeVisible()
})

test.describe('in Hebrew', () => {
  test.use({ locale: 'he-IL' })

  test('what friends set in their chat, until one of them ends the friendship', async ({
    openAs,
    openBeside,
    server,
  }) => {
    await server.door('POST /seed', {
      chats: [{ room: ['host', 'guest'], messages: [{ from: 'host', body: 'שלום', minutes_ago: 5 }] }],
    })
    const guest = await openAs('guest', '/friends')
    const host = await openBeside('host', '/friends')
    await row(guest, /Noa.*שלום/).click()
    await row(host, /Daniel.*שלום/).click()

    await press(guest, "השתקת הצ'אט הזה")
    await server.fault({ on: 'PUT /chats/*/mute', reply: { status: 500 } })
    await press(guest, 'השתקה לשעה')
    await expect(guest.getByRole('dialog').getByRole('alert')).toBeVisible()
    await press(guest, 'השתקה לשעה')
    await press(guest, "הצ'אט מושתק. ניהול ההשתקה")
    await expect(guest.getByText(/מושתק עד/)).toBeVisible()
    await press(guest, 'ביטול ההשתקה')

    await press(guest, "אפשרויות הצ'אט")
    await press(guest, 'הגדרות שמירת הודעות')
    await guest.getByRole('radio', { name: 'שבוע' }).click()
    await expect(host.getByRole('button', { name: 'ההודעות נעלמות אחרי שבוע' })).toBeVisible()

    await press(guest, "אפשרויות הצ'אט")
    await press(guest, 'הסרה מהחברים')
    await press(guest, 'כן, להסיר')
    await expect(guest).toHaveURL('/friends')
    await expect(row(guest, /Noa.*שלום/)).toHaveCount(0)
    await expect(host.getByText("הצ'אט הזה כבר לא זמין.")).toBeVisible()
  })
})
