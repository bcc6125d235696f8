import { findBrowser } from '../scripts/browser.ts'
import { webBuild } from '../scripts/webBuild.ts'

/** Once, before the workers start; they find both in the environment. */
export default async function setup(): Promise<void> {
  const browser = await findBrowser()
  if (browser) process.env.JOURNEY_BROWSER = browser
  process.env.JOURNEY_BUILD = await webBuild()
}
