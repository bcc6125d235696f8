import type { Page } from '@playwright/test'
import { acceptTerms, signInAs } from './signingIn.ts'
import { expect, onceRead, test } from './test.ts'

/** What belongs to the phone and not to the account. */
const KEPT = [
  'mevra.installId',
  'mevra.wellbeingShownAt',
  'mevra.meetBle',
  'mevra.language',
  'mevra.languageAsked',
  'mevra.device.consent',
  'mevra.theme',
  'mevra.a11y',
  'mevra.lab.server',
  'mevra.permissionPrimer',
  'mevra.broadcastsSeen',
  'mevra.holidaySeen',
  'insecure-dev-only:mevra.appLock',
].sort()

/** Without the mark of the welcome screen, which looks for an invitation as soon as nobody is signed in. */
const stored = (page: Page) =>
  page.evaluate(() =>
    Object.keys(localStorage)
      .filter(key => key.includes('mevra.') && key !== 'mevra.deferredInviteChecked')
      .sort(),
  )

test('a returning user stays signed in, signs out, and leaves only what is of the phone', async ({
  page,
  openAs,
  server,
}) => {
  await openAs('guest')
  await page.getByRole('button', { name: 'Menu and profile' }).click()
  await expect(page.getByRole('menuitem', { name: 'Sign out' })).toBeVisible()
  await page.evaluate(keys => {
    for (const key of keys) localStorage[key] ??= 'null'
    localStorage['mevra.chatOutbox:1:2'] = '[]'
    localStorage['mevra.session'] = '{}'
  }, KEPT)
  await page.reload()
  await signOut(page)
  await expect(page.getByText('Welcome to Mevrando')).toBeVisible()
  await expect.poll(() => stored(page)).toEqual(KEPT)

  await expect // it goes out after the phone has forgotten
    .poll(async () => (await server.calls('?user=guest')).map(({ on }) => on))
    .toContain('POST /users/me/logout')
  await page.reload()
  await expect(page.getByText('Welcome to Mevrando')).toBeVisible()
})

test('who signs out on a bad network is out at once, also after closing the app', async ({
  page,
  openAs,
}) => {
  await openAs('guest')
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await page.route(/push-token|logout/, () => undefined) // they never get through
  await signOut(page)
  await expect(page.getByText('Welcome to Mevrando')).toBeVisible({ timeout: 2500 })
  await page.reload()
  await expect(page.getByText('Welcome to Mevrando')).toBeVisible()
})

async function signOut(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu and profile' }).click()
  await page.getByRole('menuitem', { name: 'Sign out' }).click()
  await page.getByRole('menuitem', { name: 'Tap again to sign out' }).click(onceRead)
}

test('the date of a deletion is for whoever asked for it, and not for the next user', async ({
  page,
  server,
}) => {
  await server.door('PATCH /users/guest', { deletion_at: new Date(Date.now() + 604_800_000).toISOString() })
  await page.goto('/')
  await page.getByRole('button', { name: 'Get started' }).click()
  await signInAs(page, 'guest')
  await page.getByRole('button', { name: 'No, keep the deletion' }).click()
  const notice = page.getByText('permanently deleted on')
  await expect(notice).toBeVisible()

  await page.getByRole('button', { name: 'stranger', exact: true }).click()
  await signOut(page)
  await page.getByRole('button', { name: 'Get started' }).click()
  await expect(page.getByLabel('Email address')).toBeVisible()
  await expect(notice).toHaveCount(0)
})

test('a session that the phone cannot delete is not opened again, and if it must be, the user reads it', async ({
  page,
  openAs,
}) => {
  await page.addInitScript(() => {
    const remove = Storage.prototype.removeItem
    Storage.prototype.removeItem = function removeItem(key) {
      if (key.endsWith('mevra.auth.session')) throw new Error('locked')
      remove.call(this, key)
    }
  })
  await openAs('guest')
  await signOut(page)
  await page.getByRole('button', { name: 'Get started' }).click()
  await expect(page.getByLabel('Email address')).toBeVisible()
  await page.reload()
  await signInAs(page, 'stranger')
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await page.evaluate(() => {
    const set = Storage.prototype.setItem
    Storage.prototype.setItem = function setItem(key, value) {
      if (key.endsWith('mevra.auth.session')) throw new Error('locked')
      set.call(this, key, value)
    }
  })
  await signOut(page)
  await expect(page.getByRole('alert')).toContainText('Something went wrong')
})

test('the next user begins at the start, not on the screen where the last one was signed out', async ({
  page,
  openAs,
  server,
}) => {
  await openAs('guest', '/settings')
  await expect(page.getByRole('heading', { name: 'Settings' }).first()).toBeVisible()
  await server.door('POST /sockets/close', { user: 'guest', revoke: true })
  await page.getByRole('button', { name: 'Get started' }).click()
  await signInAs(page, 'stranger')
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await expect(page).toHaveURL('/')
})

test('a change of language turns every text and the layout, with one restart', async ({ page }) => {
  await page.goto('/')
  await page.getByRole('button', { name: 'Get started' }).click()
  const middle = page.viewportSize()!.width / 2
  await expect(page.getByText('Before you continue')).toBeVisible()
  await acceptTerms(page)
  const toHebrew = page.getByRole('button', { name: /עברית/ })
  expect((await toHebrew.boundingBox())!.x).toBeGreaterThan(middle)
  await toHebrew.click()
  await page.getByRole('button', { name: 'בואו נתחיל' }).click() // it starts anew where it was opened

  const toEnglish = page.getByRole('button', { name: /English/ })
  await expect(toEnglish).toBeVisible()
  expect((await toEnglish.boundingBox())!.x).toBeLessThan(middle)
  await expect(page.getByRole('heading', { name: /^התחברות ל/ })).toBeVisible()
  await expect(page.getByText(/Sign in|Email|Terms/)).toHaveCount(0)
  const restarts = await page.evaluate(() => __platform.calls.filter(({ op }) => op === 'restart').length)
  expect(restarts).toBe(1)

  await page.getByRole('checkbox').first().click()
  await page.getByRole('checkbox').nth(1).click()
  await page.getByRole('button', { name: 'אישור והמשך' }).click()
  await page.getByRole('button', { name: 'guest' }).click()
  for (const tab of ['בסביבה', 'בא לי…', 'פעילויות', "צ'אטים", 'חברים']) {
    await expect(page.getByRole('tab', { name: tab })).toBeVisible()
  }
})

test('after a restart for the language the settings are open again, once', async ({ page, openAs }) => {
  await openAs('guest')
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await page.evaluate(() => {
    localStorage.setItem('mevra.returnAfterReload', JSON.stringify({ route: '/settings', at: Date.now() }))
  })
  await page.reload()
  await expect(page).toHaveURL(/settings/)
  await page.getByRole('link', { name: 'Back' }).click()
  await expect(page).toHaveURL('/')
  await page.reload()
  await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  await expect(page).toHaveURL('/')
})
