import type { Page } from '@playwright/test'
import { he } from '../src/i18n/locales/he.ts'
import { acceptTerms } from './signingIn.ts'
import { expect, test } from './test.ts'

test.use({ viewport: { width: 390, height: 844 } })

interface Choice {
  language?: 'en' | 'he'
  a11y?: Record<string, number | boolean>
}

async function choose(page: Page, { language = 'en', a11y = {} }: Choice): Promise<void> {
  await page.addInitScript(
    ([chosen, prefs]) => {
      localStorage.setItem('mevra.language', chosen)
      localStorage.setItem('mevra.a11y', prefs)
    },
    [language, JSON.stringify(a11y)] as const,
  )
}

async function openControls(page: Page, choice: Choice): Promise<void> {
  await choose(page, choice)
  await page.goto('/controls')
  const { language = 'en' } = choice
  await expect(page.locator('html')).toHaveAttribute('dir', language === 'he' ? 'rtl' : 'ltr')
  await expect(page.locator('html')).toHaveAttribute('lang', language)
  await expect(page.getByRole('region', { name: 'QrCode' })).toBeVisible()
}

const section = (page: Page, name: string) => page.getByRole('region', { name, exact: true })

for (const language of ['en', 'he'] as const) {
  test(`texts of double size fit into their controls: ${language}`, async ({ page }) => {
    await openControls(page, { language, a11y: { textScale: 2, showNavArrows: true } })
    await page.getByRole('button', { name: 'Popup: error' }).click()
    await expect(page.getByRole('alert').filter({ hasText: '(error)' })).toBeVisible()
    const cut = await page.evaluate(() => {
      const scrolls = (element: Element) => element.closest('[aria-label=ArrowScrollRow], [inert]') !== null
      const texts = [...document.querySelectorAll<HTMLElement>('[dir=auto]')].filter(text => !scrolls(text))
      const isCut = (text: HTMLElement) => {
        const { left, right } = text.getBoundingClientRect()
        const tooLong = text.scrollWidth > text.clientWidth + 1 || text.scrollHeight > text.clientHeight + 4
        return tooLong || left < 0 || right > innerWidth
      }
      return texts.filter(isCut).map(text => text.textContent)
    })
    expect(cut).toEqual([])
  })
}

test('with large targets whatever can be pressed measures 44 points', async ({ page }) => {
  await openControls(page, { a11y: { largeTargets: true, showNavArrows: true } })
  await page.getByRole('button', { name: 'Popup: error' }).click()
  await expect(page.getByRole('button', { name: 'Close message' })).toBeVisible()
  const small = await page.evaluate(() => {
    const pressed = document.querySelectorAll(
      'input, textarea, [role=button], [role=radio], [role=tab], [role=switch]',
    )
    return [...pressed]
      .map(element => {
        const name = element.getAttribute('aria-label') ?? ''
        const around = name.startsWith('Scroll ') ? 2 * 8 : 0 // the arrows answer to presses beside them
        const { width, height } = element.getBoundingClientRect()
        return { name, width: width + around, height: height + around }
      })
      .filter(({ width, height }) => Math.min(width, height) < 43.9)
  })
  expect(small).toEqual([])
})

/** Names what was seen in a third place while `act` ran: it did not jump from its old place to its new one. */
async function whatMoves(page: Page, act: () => Promise<void>): Promise<string[]> {
  const watch = await page.evaluateHandle(() => {
    const places = new Map<Element, Set<string>>()
    const look = () => {
      for (const element of document.querySelectorAll('body *')) {
        const { x, y, width } = element.getBoundingClientRect()
        const seen = places.get(element) ?? new Set()
        places.set(element, seen.add([x, y, width].map(Math.round).join()))
      }
      frame = requestAnimationFrame(look)
    }
    let frame = requestAnimationFrame(look)
    return {
      end() {
        cancelAnimationFrame(frame)
        const moving = [...places].filter(([, seen]) => seen.size > 2)
        return moving.map(([element]) => element.getAttribute('aria-label') ?? element.textContent ?? '')
      },
    }
  })
  await act()
  await page.evaluate(() => new Promise(done => setTimeout(done, 300))) // as long as any movement takes
  return watch.evaluate(({ end }) => end())
}

for (const reduceMotion of [true, false]) {
  test(`pages, pills and windows ${reduceMotion ? 'jump' : 'glide'} to their places`, async ({ page }) => {
    await openControls(page, { a11y: { reduceMotion } })
    const history = section(page, 'SwipePager').getByRole('tab', { name: 'Activity history' })
    await history.click({ trial: true }) // a screen takes no press at first, and each try would scroll it
    const tab = await whatMoves(page, () => history.click())
    expect(tab.length > 0).toBe(!reduceMotion)

    const open = page.getByRole('button', { name: 'Open: sheet' })
    await open.scrollIntoViewIfNeeded()
    const sheet = await whatMoves(page, () => open.click())
    expect(sheet.length > 0).toBe(!reduceMotion)
  })
}

for (const [language, towards, next] of [
  ['en', -1, 'Registered (0)'],
  ['he', 1, 'הצטרפתי (0)'],
] as const) {
  test(`a swipe turns to the next page, which is on the other side in Hebrew: ${language}`, async ({
    page,
  }) => {
    await openControls(page, { language })
    const pager = section(page, 'SwipePager')
    const selected = pager.getByRole('tablist').first().getByRole('tab', { selected: true })
    const swipe = async (by: number) => {
      await pager.scrollIntoViewIfNeeded()
      const box = (await pager.boundingBox())!
      const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
      await page.mouse.move(x, y)
      await page.mouse.down()
      await page.mouse.move(x + by, y, { steps: 8 })
      await page.mouse.up()
    }
    const first = await selected.getAttribute('aria-label')
    await swipe(-towards * 200) // nothing on that side
    await expect(selected).toHaveAccessibleName(first!)
    await swipe(towards * 200)
    await expect(selected).toHaveAccessibleName(next)
  })
}

test('a window takes the focus, keeps it, and gives it back on Escape', async ({ page }) => {
  await openControls(page, {})
  const open = page.getByRole('button', { name: 'Open: dialog' })
  await open.focus()
  await page.keyboard.press('Enter')
  const dialog = page.getByRole('dialog', { name: 'Sign out of all devices' })
  const field = dialog.getByLabel('Your idea')
  await expect(field).toBeFocused()
  for (const control of [
    dialog.getByRole('button', { name: 'Save' }),
    dialog.getByRole('button', { name: 'Cancel' }),
    field,
  ]) {
    await page.keyboard.press('Tab')
    await expect(control).toBeFocused()
  }
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  await expect(open).toBeFocused()
})

test('the focus goes back to where it was once its window or its screen is gone', async ({ openAs }) => {
  const page = await openAs('host', '/activities')
  const menu = page.getByRole('button', { name: 'Actions for Coffee' })
  await menu.press('Enter')
  await page.getByRole('menuitem', { name: 'Share this activity' }).press('Enter')
  await page.getByRole('dialog').getByRole('button', { name: 'Close', exact: true }).press('Enter') // of the second window
  await expect(menu).toBeFocused()

  await page.getByRole('tab', { name: 'Chats' }).press('Enter')
  const chat = page.getByTestId('chats').getByRole('button', { name: /Coffee/ })
  await chat.press('Enter')
  await page.getByLabel('Write a message…').focus()
  await page.goBack()
  await expect(chat).toBeFocused()
})

test('a message that pops up is read once', async ({ page, openAs, server }) => {
  await page.addInitScript(() => {
    const attach = Element.prototype.attachShadow
    Element.prototype.attachShadow = function () {
      return attach.call(this, { mode: 'open' }) // where the app says what isn't on the screen
    }
  })
  await openAs('host', '/settings/ideas')
  await page.getByLabel('Your idea').fill('A bigger map')
  await server.fault({ on: 'POST /feedback/ideas', reply: { status: 500 } })
  await page.getByRole('button', { name: 'Send the idea' }).click()
  const message = 'Something went wrong. Please try again.'
  await expect(page.getByRole('alert').getByText(message)).toBeVisible()
  const isAnnounced = () => __platform.calls.some(({ op }) => op === 'announce')
  await expect.poll(() => page.evaluate(isAnnounced)).toBe(true)
  expect(await page.getByText(message).count()).toBe(1)
})

test('whoever presses what then goes is not taken back into a field: windows would wait for them to write', async ({
  openAs,
  server,
}) => {
  await server.door('POST /seed', { friend_requests: [['stranger', 'host']] })
  const page = await openAs('host', '/friends')
  const search = page.getByLabel('Search chats')
  await search.click()
  const decline = page.getByRole('button', { name: /^Decline: Maya/ })
  await decline.press('Enter')
  await expect(decline).toBeHidden()
  await expect(page.locator('input:focus')).toHaveCount(0)
})

test('who takes something away with a key goes on beside it', async ({ openAs, server }) => {
  const page = await openAs('guest', `/chat/${server.ids.coffee}`)
  await page.getByRole('button', { name: 'Leave' }).focus()
  await page.getByRole('button', { name: 'Record a voice message' }).press('Enter')
  await expect(page.getByRole('button', { name: 'Send voice message' })).toBeVisible()
  await expect(page.locator(':focus')).toHaveCount(0) // one more press would leave the group
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Delete recording' })).toBeFocused()
})

test('a key that is held down presses nothing more once its window is gone', async ({ openAs }) => {
  const page = await openAs('host', '/activities')
  const menu = page.getByRole('button', { name: 'Actions for Coffee' })
  await menu.press('Enter')
  await page.getByRole('menuitem', { name: 'Share this activity' }).press('Enter')
  await page.getByRole('dialog').getByRole('button', { name: 'Close', exact: true }).focus()
  await page.keyboard.down('Enter')
  await expect(menu).toBeFocused()
  await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await page.keyboard.press('Tab') // a menu would keep the focus
  await expect(page.getByRole('button', { name: "Noa's card" }).first()).toBeFocused()
})

test('whoever clicks something away scrolls on with the space bar', async ({ openAs }) => {
  const page = await openAs('host')
  await page.getByRole('tab', { name: 'Nearby' }).click()
  const hide = page.getByRole('button', { name: 'Hide Games from Nearby' })
  await hide.click()
  await expect(hide).toBeHidden()
  await expect(page.locator(':focus')).toHaveCount(0) // it would be pressed
})

test('text stays marked when what was pressed before leaves the page', async ({ openAs, server }) => {
  const page = await openAs('guest')
  const coffee = page.getByRole('heading', { name: 'Coffee', exact: true })
  await expect(coffee).toBeVisible()
  await page.getByRole('button', { name: 'Why am I seeing this?' }).first().click()
  await page.getByRole('heading', { name: 'Happening near you' }).dblclick()
  const marked = () => page.evaluate(() => getSelection()?.toString().trim())
  const text = await marked()
  expect(text).toBeTruthy()
  const { token } = await server.signIn('host')
  await server.call(`DELETE /intents/${server.ids.coffee}`, undefined, token)
  await expect(coffee).toBeHidden()
  expect(await marked()).toBe(text)
})

test('the space bar presses what has the focus, and scrolls nothing', async ({ page }) => {
  await openControls(page, {})
  const rows = section(page, 'SwitchRow')
  for (const control of [
    rows.getByRole('switch').first(),
    rows.getByRole('radio', { name: '5 minutes' }),
    section(page, 'Chip').getByRole('radio', { name: 'Dancing / salsa' }).first(),
    section(page, 'SwipePager').getByRole('tab', { name: 'Activity history' }),
  ]) {
    await control.focus()
    const height = async () => (await control.boundingBox())?.y
    const place = await height()
    const state = () => control.evaluate(({ ariaChecked, ariaSelected }) => ariaChecked ?? ariaSelected)
    const before = await state()
    await page.keyboard.press('Space')
    await expect.poll(state).not.toBe(before)
    expect(await height()).toBe(place)
  }
})

for (const [language, onwards] of [
  ['en', 'ArrowRight'],
  ['he', 'ArrowLeft'],
] as const) {
  test(`arrows lead from one choice to the next: ${language}`, async ({ page, openAs }) => {
    await choose(page, { language })
    await openAs('guest')
    const tabs = page.getByRole('tablist').getByRole('tab')
    await tabs.first().focus()
    await page.keyboard.press(onwards)
    await expect(tabs.nth(1)).toBeFocused()
    await expect(tabs.first()).toHaveAttribute('aria-selected', 'true') // until it is pressed
    await page.keyboard.press('ArrowUp')
    await page.keyboard.press('ArrowUp')
    await expect(tabs.last()).toBeFocused()
  })
}

test('hints are read with their rows, and the focus has the colour of the theme', async ({ page }) => {
  await openControls(page, {})
  const rows = section(page, 'SwitchRow')
  await expect(rows.getByRole('switch').first()).toHaveAccessibleDescription(/^You confirm it's you/)
  await expect(rows.getByRole('switch').nth(1)).toHaveAccessibleDescription(
    'On because of your device settings',
  )
  await expect(rows.getByRole('radio').first()).toHaveAccessibleDescription(/^How long Mevrando/)

  const primary = 'rgb(159, 122, 234)'
  const field = section(page, 'TextField').getByLabel('Your idea')
  await field.click()
  await expect(field).toHaveCSS('border-color', primary)
  await page.keyboard.press('Tab')
  await expect(page.locator(':focus')).toHaveCSS('outline', `${primary} solid 2px`)
})

test('a row that scrolls sideways ends at the edge of what it stands in', async ({ page }) => {
  await openControls(page, {})
  const edges = await section(page, 'ArrowScrollRow')
    .getByRole('radio', { name: 'Coffee' })
    .evaluate(chip => {
      let row: Element = chip
      while (row.scrollWidth <= row.clientWidth || getComputedStyle(row).overflowX !== 'auto') {
        row = row.parentElement!
      }
      const { left, right } = row.getBoundingClientRect()
      return [left, chip.getBoundingClientRect().left, right]
    })
  expect(edges).toEqual([0, 16, 390])
})

test('a row that scrolls sideways follows a mouse as it does a finger', async ({ page }) => {
  await openControls(page, {})
  const chip = section(page, 'ArrowScrollRow').getByRole('radio', { name: 'Coffee' })
  await chip.hover()
  const { x, y } = (await chip.boundingBox())!
  await page.mouse.down()
  await page.mouse.move(x - 50, y + 10, { steps: 5 })
  await page.mouse.up()
  await expect.poll(async () => (await chip.boundingBox())!.x).toBeLessThan(x - 50)
})

test('in Hebrew a row still begins on the right once it has arrows', async ({ page }) => {
  await openControls(page, { language: 'he' })
  const row = section(page, 'ArrowScrollRow')
  const first = row.getByRole('radio').first()
  await row.scrollIntoViewIfNeeded()
  await expect(first).toBeInViewport({ ratio: 1 })
  await page.getByRole('switch', { name: he.a11y.showNavArrows.title }).click()
  await row.scrollIntoViewIfNeeded()
  await expect(first).toBeInViewport({ ratio: 1 })
})

test('an icon stays beside the words of its button when they take two lines', async ({ page }) => {
  await openControls(page, { a11y: { textScale: 2 } })
  const button = section(page, 'Button').getByRole('button', { name: 'Sign out of all devices' }).first()
  const { lines, gap } = await button.evaluate(element => {
    const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
    const rects: DOMRect[] = []
    while (walker.nextNode()) {
      const range = document.createRange()
      range.selectNodeContents(walker.currentNode)
      rects.push(...[...range.getClientRects()].filter(({ width }) => width))
    }
    const [icon, ...words] = rects
    return {
      lines: new Set(words.map(({ top }) => top)).size,
      gap: Math.min(...words.map(({ left }) => left)) - icon!.right,
    }
  })
  expect(lines).toBe(2)
  expect(gap).toBeLessThan(20)
})

test.describe('on a narrow phone, with texts of double size', () => {
  test.use({ viewport: { width: 320, height: 640 } })

  const beyondTheEdge = (page: Page) =>
    page.evaluate(() =>
      [...document.querySelectorAll<HTMLElement>('[dir=auto]')]
        .filter(text => text.getBoundingClientRect().right > innerWidth)
        .map(text => text.textContent),
    )

  test('a long address and the links of the terms stay inside, and a header grows', async ({
    page,
    openAs,
  }) => {
    await choose(page, { a11y: { textScale: 2 } })
    await page.goto('/sign-in')
    await acceptTerms(page)
    await expect(page.getByRole('dialog')).toBeHidden()
    await expect(page.getByRole('link', { name: 'Privacy Policy' })).toBeVisible()
    expect(await beyondTheEdge(page)).toEqual([])

    await openAs('host')
    await page.evaluate(() => {
      const key = 'insecure-dev-only:mevra.auth.session'
      const session = JSON.parse(localStorage.getItem(key)!)
      localStorage.setItem(key, JSON.stringify({ ...session, email: 'maria.magdalena.long@dev.test' }))
    })
    await page.goto('/profile')
    await expect(page.getByText('maria.magdalena.long@dev.test')).toBeVisible()
    const title = page.getByRole('heading', { name: 'Profile', exact: true })
    expect((await title.boundingBox())!.height).toBeGreaterThan(30)
    // suggestions scroll on
    expect((await beyondTheEdge(page)).filter(text => text?.includes('@'))).toEqual([])
  })

  test('a long name stays inside the window that has found it, and in its birthday card', async ({
    page,
    openAs,
    server,
  }) => {
    const birth_date = `1996-${new Date().toISOString().slice(5, 10)}`
    const named = (key: string) => ({ key, profile: { display_name: 'Konstantinopoulos', birth_date } })
    await server.door('POST /seed', {
      users: [named('friend'), named('found')],
      friends: [['guest', 'friend']],
    })
    const [friend, found] = await Promise.all(['friend', 'found'].map(user => server.signIn(user)))
    await server.call('PUT /user/privacy', { share_birthday: true }, friend!.token)
    const { code } = (await server.call('GET /friends/qr', undefined, found!.token)).body

    await choose(page, { a11y: { textScale: 2 } })
    await openAs('guest', `/friend/${code}`)
    const title = page.getByRole('heading', { name: 'Found Konstantinopoulos!' })
    await expect(title).toBeVisible()
    const [text, window] = await Promise.all(
      [title, page.getByRole('dialog')].map(part => part.boundingBox()),
    )
    expect(text!.x).toBeGreaterThan(window!.x)
    expect(text!.x + text!.width).toBeLessThan(window!.x + window!.width)

    await page.getByRole('button', { name: 'Not now' }).click()
    const birthday = page.getByText("Today is Konstantinopoulos's birthday")
    expect(await birthday.evaluate(all => all.scrollHeight - all.clientHeight)).toBe(0)
  })

  test('a Hebrew prefix stays on the line of its word', async ({ page }) => {
    await choose(page, { language: 'he', a11y: { textScale: 2 } })
    await page.goto('/')
    const lines = await page.getByRole('heading', { name: /^ברוכים הבאים/ }).evaluate(heading => {
      const text = heading.firstChild as Text
      const range = document.createRange()
      range.setStart(text, text.data.indexOf('ל-'))
      range.setEnd(text, text.length)
      return new Set([...range.getClientRects()].map(({ top }) => top)).size
    })
    expect(lines).toBe(1)
  })
})

test('the first screen has its title where the next one has its own', async ({ page }) => {
  await page.goto('/')
  const heightOf = async (name: string) => (await page.getByText(name, { exact: true }).boundingBox())!.y
  const first = await heightOf('Welcome to Mevrando')
  await page.getByRole('button', { name: 'Get started' }).click()
  await expect(page.getByText('Before you continue')).toBeVisible()
  await expect.poll(() => heightOf('Sign in to Mevrando')).toBe(first)
})
