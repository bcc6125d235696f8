import { execFileSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'
import { run, tool } from './run.ts'

/** Chromium without a window of its own: the others draw one beside each page, and take twice as long. */
const SHELL = 'chromium-headless-shell'
const NAMES = [SHELL, 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

function onPath(): string | undefined {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of NAMES) {
      const path = join(folder, name)
      try {
        accessSync(path, constants.X_OK)
        return path
      } catch {} // not here: the next folder
    }
  }
}

const ownStarts = () =>
  chromium.launch().then(
    browser => browser.close().then(() => true),
    () => false,
  )

/** From the system's packages, among which only Debian has it. */
function installPackage(): boolean {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const aptGet = (...args: string[]) => execFileSync('apt-get', args, { stdio: 'ignore', env })
  try {
    aptGet('update', '-qq')
    aptGet('install', '-y', '-qq', SHELL, 'fonts-noto-core')
    return true
  } catch {
    return false
  }
}

async function install(): Promise<void> {
  const isRoot = process.getuid?.() === 0
  if (isRoot && installPackage()) return
  await run(...tool('playwright', 'install', ...(isRoot ? ['--with-deps'] : []), SHELL))
}

/** The browser for the journeys, installed first where the machine has none; without a path it is Playwright's own. */
export async function findBrowser(): Promise<string | undefined> {
  const found = process.env.CHROMIUM_PATH || onPath()
  if (found || (await ownStarts())) return found
  console.log('No Chromium here: installing one…')
  await install().catch(() => undefined) // what follows says what to do
  const now = onPath()
  if (now || (await ownStarts())) return now
  throw new Error('No browser: install Chromium and put it on PATH, or name it in CHROMIUM_PATH.')
}
