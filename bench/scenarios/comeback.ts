import type { Page } from '@playwright/test'
import type { Client } from '../../devserver/testServer.ts'
import type { Scenario } from '../scenario.ts'

const NEWS = 'Late tea'

/** The news, of which nobody tells the app, and time enough for what was read before to be out of date. */
async function newsFor(page: Page, server: Client): Promise<void> {
  await page.waitForTimeout(10_500)
  const draft = { activity_type: 'custom' as const, custom_title: NEWS }
  await server.door('POST /seed', { activities: [{ key: 'tea', host: 'guest', start_minutes: 30, draft }] })
}

const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click()

/** Whoever comes back finds the present, for about what another tab costs. */
export default {
  title: 'Back in the app, on the Activities tab',
  situations: {
    'after a while': {
      user: 'guest',
      path: '/activities',
      ready: newsFor,
      async press(page) {
        await page.evaluate(() => __platform.set('appState', { state: 'background' }))
        await page.keyboard.press('Shift') // the time begins
        await page.evaluate(() => __platform.set('appState', { state: 'active' }))
      },
      until: NEWS,
    },
    'from another tab': {
      user: 'guest',
      path: '/activities',
      async ready(page, server) {
        await openTab(page, 'Nearby')
        await newsFor(page, server)
      },
      press: page => openTab(page, 'Activities'),
      until: NEWS,
    },
  },
} satisfies Scenario
