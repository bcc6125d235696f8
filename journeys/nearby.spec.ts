import type { Page } from '@playwright/test'
import { he } from '../src/i18n/locales/he.ts'
import { answer, expect, leaveAndReturn, type Server, test } from './test.ts'

test.use({ viewport: { width: 390, height: 844 } })

const north = (km: number) => ({ lat: 32.0013703 + km / 111.195, lng: 34.7327201 })
const opened = (activity_type: string, start_minutes: number, km: number, part = {}) => ({
  key: activity_type,
  host: 'stranger',
  start_minutes,
  draft: { activity_type, ...north(km), destination: { name: 'The corner', ...north(km) } },
  ...part,
})
/** Beside a coffee and a game half a kilometre away. */
const openMore = (server: Server) =>
  server.door('POST /seed', {
    activities: [opened('walk', 60, 1.5), opened('running', 90, 4), opened('study', 100, 9)],
  })

const title = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
const hide = (page: Page, name: string) => page.getByRole('button', { name: `Hide ${name} from Nearby` })

/** A finger that goes from one part of the width to another. */
async function drag(page: Page, what: ReturnType<Page['locator']>, from: number, to: number) {
  await what.evaluate(element => element.scrollIntoView({ block: 'center' }))
  await what.hover() // once it stands still
  const { x, y, width, height } = (await what.boundingBox())!
  await page.mouse.move(x + from * width, y + height / 2)
  await page.mouse.down()
  await page.mouse.move(x + to * width, y + height / 2, { steps: 10 })
  await page.mouse.up()
}

test('what is near is found and narrowed', async ({ openAs, server }) => {
  await openMore(server)
  const page = await openAs('guest')
  await expect(page.getByText('Showing 3 of 5 activities for this day')).toBeVisible()
  await expect(title(page, 'Study')).toBeHidden()

  const onlyStudy = page.getByRole('radio', { name: 'Study, 1 activity' })
  await onlyStudy.click()
  await expect(title(page, 'Study')).toBeVisible()
  await expect(title(page, 'Walk')).toBeHidden()
  await onlyStudy.click()
  const pin = page.getByRole('button', { name: 'Study, Maya' })
  await pin.press('Enter')
  await expect(page.getByRole('button', { name: /^Hide / }).first()).toHaveAccessibleName(/Study/)
  await pin.press('Enter')

  const range = page.getByRole('slider', { name: 'Maximum distance to the destination' })
  const ends = [range, range.locator(':last-child').last()].map(async part => {
    const { x, width } = (await part.boundingBox())!
    return x + width
  })
  expect(await ends[1]).toBe(await ends[0]) // all of the knob can be taken
  await range.press('ArrowLeft')
  await expect(page.getByText('Up to 8.5 km (of 9 km)')).toBeVisible()
  await expect(pin).toBeHidden()
  await drag(page, range, 0.95, 0)
  await expect(page.getByText('Nothing matches these filters')).toBeVisible()
  await page.getByRole('button', { name: 'Clear filters' }).click()
  await expect(title(page, 'Walk')).toBeVisible()
})

test('whoever frees a map whose upper edge is out of view can lock it again, and turning the phone does it', async ({
  openAs,
}) => {
  const page = await openAs('guest')
  const locked = page.getByRole('button', { name: /^Map locked/ })
  const lock = page.getByRole('button', { name: /^Lock the map/ })
  await locked.hover()
  await locked.dispatchEvent('touchstart') // else what is told at the top would be brought into view
  const { x, height } = (await locked.boundingBox())!
  const scrollTo = async () => {
    const { y } = (await locked.boundingBox())!
    await page.mouse.wheel(0, y)
    return y
  }
  await expect.poll(scrollTo).toBe(0)
  await page.mouse.dblclick(x + 60, height - 20)
  await expect(lock).toBeInViewport({ ratio: 1 }) // the page doesn't scroll until it is pressed
  await page.setViewportSize({ width: 740, height: 360 })
  await expect(locked).toBeVisible()
})

test.describe('on a touch screen', () => {
  test.use({ hasTouch: true })

  test('a finger that scrolls over a slider leaves the list alone; sideways or with a tap it narrows it', async ({
    openAs,
    server,
  }) => {
    await openMore(server)
    const page = await openAs('guest')
    const all = page.getByRole('radio', { name: /^All/ })
    const range = page.getByRole('slider', { name: 'Maximum distance to the destination' })
    const finger = await page.context().newCDPSession(page)
    const swipe = async (dx: number, dy: number) => {
      const { x, y, width, height } = (await range.boundingBox())!
      const at = (part: number) => [{ x: x + width / 3 + dx * part, y: y + height / 2 + dy * part }]
      const tell = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: ReturnType<typeof at>) =>
        finger.send('Input.dispatchTouchEvent', { type, touchPoints })
      await tell('touchStart', at(0))
      for (let step = 1; step <= 10; step++) await tell('touchMove', at(step / 10))
      await tell('touchEnd', [])
    }
    await expect(all).toHaveText('All (5)')
    await swipe(0, 200) // the page is at its top already
    await expect(range).toHaveAttribute('aria-valuenow', '9000')
    await swipe(0, -400)
    await expect(title(page, 'Happening near you')).not.toBeInViewport()
    await expect(all).toHaveText('All (5)')

    await range.click({ trial: true }) // once the page stands still
    await swipe(100, 10)
    await expect(all).toHaveText('All (4)')
    await swipe(0, 0)
    await expect(all).toHaveText('All (3)')
  })
})

for (const [locale, name] of [
  ['en-US', 'Coffee'],
  ['he-IL', he.activities.coffee],
] as const) {
  test.describe(locale, () => {
    test.use({ locale })

    test('the first screen tells what is on first, and when', async ({ page, openAs, server }) => {
      await page.addInitScript(
        fix => {
          const permission = { granted: true, canAskAgain: true, answer: true }
          globalThis.__platformPreset = { location: { permission, fix } }
        },
        { ...north(1), accuracy: 10, timestamp: null, mocked: false },
      )
      await openMore(server)
      await openAs('guest')
      const when = page.getByText(/ \d\d:\d\d$/).first()
      await expect(title(page, name)).toBeVisible()
      const end = async (what: typeof when) => {
        const { y, height } = (await what.boundingBox())!
        return y + height
      }
      const bar = (await page.getByRole('tablist').last().boundingBox())!
      expect(await end(when)).toBeLessThanOrEqual(bar.y)
    })
  })
}

test('the user’s own activities are none that are missing from the list', async ({ openAs }) => {
  const page = await openAs('host') // of a coffee; there is a game too
  await expect(title(page, 'Games')).toBeVisible()
  await expect(page.getByText(/activities for this day$/)).toBeHidden()
})

test('what was dismissed can come back, or stays away after a reload', async ({ openAs, server }) => {
  await openMore(server)
  const page = await openAs('guest')
  await hide(page, 'Walk').click()
  await expect(title(page, 'Walk')).toBeHidden()
  await page.getByRole('button', { name: 'Undo' }).click()
  await hide(page, 'Walk').dblclick() // the next card has moved up by the second
  await expect(title(page, 'Running')).toBeVisible()
  await hide(page, 'Running').click()
  const told = async () => (await server.calls('?path=/feedback/card-dismissed')).map(({ body }) => body)
  await expect.poll(told).toEqual([{ activity_type: 'walk' }]) // the other can still be undone
  await page.reload()
  await expect(title(page, 'Study')).toBeVisible()
  await expect(title(page, 'Walk').or(title(page, 'Running'))).toHaveCount(0)
})

test('the list follows what others do, also while the connection was lost', async ({ openAs, server }) => {
  const waiting = { moderation: 'pending_review' }
  await server.door('POST /seed', {
    activities: [opened('festival', 30, 1, waiting), opened('concert', 20, 1, waiting)],
  })
  const page = await openAs('guest')
  await expect(title(page, 'Coffee')).toBeVisible()
  await server.door('PATCH /activities/festival', { moderation: 'approved' })
  await expect(title(page, 'Festival')).toBeVisible()

  await server.door('POST /sockets/close', { user: 'guest', lost: true })
  await server.door('PATCH /activities/concert', { moderation: 'approved' })
  await expect(title(page, 'Concert')).toBeVisible({ timeout: 20_000 })

  const { token } = await server.signIn('host')
  await server.call(`DELETE /intents/${server.ids.coffee}`, undefined, token)
  await expect(page.getByRole('alert').filter({ hasText: 'The meetup was cancelled' })).toBeVisible()
  await expect(title(page, 'Coffee')).toBeHidden()
})

test('what others open doesn’t interrupt whoever is joining', async ({ page, openAs, server }) => {
  await page.addInitScript(() => localStorage.setItem('mevra.safetyTipsSeen', '1'))
  const { ids } = await openMore(server)
  await openAs('guest')
  await page.getByRole('button', { name: 'Ask to join' }).last().click()
  const way = page.getByRole('dialog', { name: 'How will you get there?' })
  await expect(way).toBeVisible()
  await server.door('POST /seed', {
    activities: [opened('festival', 30, 1, { moderation: 'pending_review' })],
  })
  await server.door('PATCH /activities/festival', { moderation: 'approved' })
  await expect(page.getByText('Festival', { exact: true })).toBeVisible()
  await way.getByRole('button', { name: 'Send request' }).click()
  await expect.poll(() => server.calls(`?path=/intents/${ids.running}/join`)).toHaveLength(1)
})

test('a press that meets an activity which has only just come asks nobody to join', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest')
  const join = page.getByRole('button', { name: 'Ask to join' }).first()
  await join.scrollIntoViewIfNeeded()
  const { x, y, width, height } = (await join.boundingBox())!
  const hit = page.evaluate(
    ([left, top]) =>
      new Promise<string>(resolve => {
        new MutationObserver(() => {
          const titles = [...document.querySelectorAll('h2')].map(({ textContent }) => textContent)
          if (!titles.includes('Festival')) return
          resolve(document.elementFromPoint(left!, top!)?.closest('[role=button]')?.textContent ?? '')
        }).observe(document.body, { childList: true, subtree: true })
      }),
    [x + width / 2, y + height / 2],
  )
  await server.door('POST /seed', {
    activities: [opened('festival', 30, 0.1, { moderation: 'pending_review' })],
  })
  await server.door('PATCH /activities/festival', { moderation: 'approved' })
  expect(await hit).toBe('')
})

test('a list that can’t be loaded can be asked for again, and today’s never stands for tomorrow', async ({
  openAs,
  server,
}) => {
  await server.fault({ on: 'GET /intents/nearby', times: 0, reply: { status: 500 } })
  const page = await openAs('guest')
  const retry = page.getByRole('button', { name: 'Try again' }).last()
  await expect(retry).toBeVisible()
  await server.door('DELETE /faults')
  await retry.click()
  await expect(title(page, 'Coffee')).toBeVisible()

  await server.fault({ on: 'GET /intents/nearby', reply: { status: 500 } })
  const days = page.getByRole('slider').filter({ has: page.getByText('Today', { exact: true }) })
  await days.last().press('ArrowRight')
  await expect(retry).toBeVisible()
  await expect(title(page, 'Coffee')).toBeHidden()
  await retry.click()
  await expect(title(page, 'Hike')).toBeVisible()
})

test('where nothing is open, a refresh that fails leaves a way to try again', async ({ openAs, server }) => {
  await server.door('POST /reset', {
    seed: { users: [{ key: 'guest', profile: { display_name: 'Daniel' } }] },
  })
  const page = await openAs('guest')
  const nothing = page.getByText('No activities around you')
  await expect(nothing).toBeVisible()
  await server.fault({ on: 'GET /intents/nearby', reply: { status: 500 } })
  await page.getByRole('button', { name: 'Refresh' }).click()
  await page.getByRole('button', { name: 'Close message' }).click() // it goes by itself, and its "Try again" with it
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(nothing).toBeVisible()
})

test('a group of friends that was deleted elsewhere gives way to all friends', async ({ openAs, server }) => {
  const { ids } = await server.door('POST /seed', {
    groups: [{ key: 'climbers', owner: 'guest', name: 'Climbers', members: ['host'] }],
  })
  const page = await openAs('guest')
  await expect(title(page, 'Games')).toBeVisible()
  const friendsOnly = page.getByRole('radio', { name: 'Friends only' })
  await friendsOnly.click()
  await expect(title(page, 'Games')).toBeHidden()
  const climbers = page.getByRole('radio', { name: 'Climbers' })
  await climbers.click()
  await expect(climbers).toBeChecked()

  const { token } = await server.signIn('guest')
  await server.call(`DELETE /friends/groups/${ids.climbers}`, undefined, token)
  await leaveAndReturn(page)
  await expect(climbers).toHaveCount(0)
  await expect(friendsOnly).toBeChecked()
  await expect(title(page, 'Coffee')).toBeVisible()
})

test('all groups of friends can be reached', async ({ openAs, server }) => {
  const names = ['Climbers', 'The reading circle', 'People from work', 'Old neighbours']
  await server.door('POST /seed', {
    groups: names.map(name => ({ key: name, owner: 'guest', name, members: ['host'] })),
  })
  const page = await openAs('guest')
  await page.getByRole('radio', { name: 'Friends only' }).click()
  for (const name of names) {
    await expect(page.getByRole('radio', { name })).toBeInViewport({ ratio: 1 })
  }
})

test('a wish that can’t be stopped stays', async ({ openAs, server }) => {
  await server.door('POST /seed', { wishes: [{ user: 'guest', activity_type: 'beer', minutes: 40 }] })
  const page = await openAs('guest')
  const wish = page.getByText(/^Looking for Beer for you · \d+ min left/)
  const stop = page.getByRole('button', { name: 'Stop looking for Beer' })
  await server.fault({ on: 'DELETE /wishes/*', reply: { status: 500 } })
  await stop.click()
  await expect(page.getByRole('alert').filter({ hasText: 'Something went wrong' })).toBeVisible()
  await expect(wish).toBeVisible()
  await stop.click()
  await expect(wish).toBeHidden()
  await page.reload()
  await expect(title(page, 'Coffee')).toBeVisible()
  await expect(wish).toHaveCount(0)
})

test('after a meetup each companion can be rated once', async ({ openAs, server }) => {
  await server.door('POST /seed', {
    activities: [opened('beach', -120, 0, { members: ['guest', 'host'] })],
  })
  const page = await openAs('guest')
  await page.getByRole('button', { name: 'Add Maya as a friend' }).click()
  await expect(page.getByRole('button', { name: 'Add Noa as a friend' })).toHaveCount(0) // she is one
  await expect(page.getByRole('button', { name: 'Friend request sent to Maya' })).toBeDisabled()
  const good = page.getByRole('button', { name: 'Good meetup with Maya', exact: true })
  await server.fault({ on: 'POST /meetups/*/rate', reply: { status: 500 } })
  await good.click()
  await expect(page.getByRole('alert').filter({ hasText: 'Something went wrong' })).toBeVisible()
  await good.dblclick() // Noa moves up, but that press wasn't for her
  await expect(good).toHaveCount(0)
  await page.getByRole('button', { name: 'Not a good meetup with Noa' }).click()
  await expect(title(page, 'How was the Beach?')).toHaveCount(0)
  await page.getByRole('button', { name: 'Do it again' }).click()
  await expect(page).toHaveURL(/create/)
})

test('who had scrolled on before the meetup sees the question about it', async ({ openAs, server }) => {
  await openMore(server)
  const page = await openAs('guest')
  await page.getByText(/activities for this day$/).hover()
  await expect(title(page, 'Coffee')).toBeVisible() // before, the page is too short to scroll
  await page.mouse.wheel(0, 900)
  await expect(title(page, 'Happening near you')).not.toBeInViewport()
  await leaveAndReturn(page, () =>
    server.door('POST /seed', { activities: [opened('beach', -120, 0, { members: ['guest'] })] }),
  )
  await expect(title(page, 'How was the Beach?')).toBeInViewport()
})

test('who reads on while the line comes back is not taken to that question', async ({ openAs, server }) => {
  await openMore(server)
  const page = await openAs('guest')
  const more = page.getByText(/activities for this day$/)
  await more.hover()
  await more.dispatchEvent('touchstart')
  await expect(title(page, 'Coffee')).toBeVisible() // before, the page is too short to scroll
  await page.mouse.wheel(0, 900)
  await expect(title(page, 'Happening near you')).not.toBeInViewport()
  await server.door('POST /sockets/close', { user: 'guest', lost: true })
  await server.door('POST /seed', { activities: [opened('beach', -120, 0, { members: ['guest'] })] })
  const question = title(page, 'How was the Beach?')
  await expect(question).toBeAttached({ timeout: 20_000 })
  await expect(question).not.toBeInViewport()
})

test.describe('the own activity is cancelled for another one', () => {
  /** Daniel's, as soon as Maya lets him join hers. */
  const open = async (server: Server) => {
    await openMore(server)
    const { ids } = await server.door('POST /seed', {
      activities: [opened('dance', 60, 0, { host: 'guest' }), opened('beach', 60, 0, { pending: ['guest'] })],
    })
    return () => answer(server, 'stranger', ids.beach, 'accept')
  }
  const notice = (page: Page) => page.getByText(/so we cancelled yours/)
  const leaveAndComeBack = async (page: Page) => {
    await page.getByRole('tab', { name: 'Chats' }).click()
    await page.getByRole('tab', { name: 'Nearby' }).click()
  }

  test('who had scrolled on is told as soon as they are back', async ({ openAs, server }) => {
    const cancel = await open(server)
    const page = await openAs('guest')
    const lastCard = page.getByRole('button', { name: 'Ask to join' }).last()
    await lastCard.dispatchEvent('touchstart')
    await lastCard.scrollIntoViewIfNeeded()
    await cancel()
    await expect(notice(page)).toBeAttached()
    await expect(notice(page)).not.toBeInViewport() // nobody is interrupted
    await leaveAndComeBack(page)
    await expect(notice(page)).toBeInViewport()
  })

  test('who has seen it and scrolled on finds their place again', async ({ openAs, server }) => {
    const cancel = await open(server)
    const page = await openAs('guest')
    const lastCard = page.getByRole('button', { name: 'Ask to join' }).last()
    await lastCard.dispatchEvent('touchstart')
    await cancel()
    await expect(notice(page)).toBeInViewport()
    await lastCard.scrollIntoViewIfNeeded()
    await expect(notice(page)).not.toBeInViewport()
    await leaveAndComeBack(page)
    await expect(lastCard).toBeInViewport()
  })
})

test('after a meetup nobody is asked to befriend whom they have blocked', async ({ openAs, server }) => {
  await server.door('POST /seed', {
    activities: [opened('beach', -120, 0, { members: ['guest'] })],
    blocks: [['guest', 'stranger']],
  })
  const page = await openAs('guest')
  await expect(page.getByRole('button', { name: 'Not a good meetup with Maya' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Add Maya as a friend' })).toBeHidden()
})

test.describe('in Hebrew', () => {
  test.use({ locale: 'he-IL' })

  test('ranges and swipes run from the right', async ({ openAs, server }) => {
    await openMore(server)
    const page = await openAs('guest')
    const range = page.getByRole('slider', { name: he.nearby.range.sliderA11y })
    await drag(page, range, 0.05, 0.5)
    await expect(range).toHaveAttribute('aria-valuenow', '4500')
    await range.press('ArrowLeft')
    await expect(range).toHaveAttribute('aria-valuenow', '5000')

    const coffee = title(page, he.activities.coffee)
    const walk = title(page, he.activities.walk)
    await drag(page, coffee, 0.2, 3) // to the right: the next category
    await expect(walk).toBeHidden()
    await expect(coffee).toBeVisible()
    await drag(page, coffee, 0.2, 3)
    await expect(walk).toBeVisible()
    await expect(coffee).toBeHidden()
  })

  test('the categories stay where they begin when another one comes', async ({ openAs, server }) => {
    await openMore(server)
    const waiting = opened('festival', 30, 1, { moderation: 'pending_review' })
    await server.door('POST /seed', { activities: [waiting] })
    const page = await openAs('guest')
    const all = page.getByRole('radio', { name: he.nearby.filters.allActivities })
    await expect(all).toBeInViewport({ ratio: 1 })
    await page.getByRole('tab', { name: he.tabs.activities }).click()
    await server.door('PATCH /activities/festival', { moderation: 'approved' })
    await page.getByRole('tab', { name: he.tabs.nearby }).click()
    await expect(page.getByRole('radio', { name: he.activities.festival })).toBeAttached()
    await expect(all).toBeInViewport({ ratio: 1 })
  })
})
