import { execFileSync } from 'node:child_process'
import { accessSync, constants, existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'
import { run, tool } from './run.ts'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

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

function installed(): string | undefined {
  const own = chromium.executablePath()
  return process.env.CHROMIUM_PATH || onPath() || (existsSync(own) ? own : undefined)
}

function isDebian(): boolean {
  return (
    existsSync('/etc/os-release') &&
    /^ID(_LIKE)?=.*(debian|ubuntu)/m.test(readFileSync('/etc/os-release', 'utf8'))
  )
}

/** The browser for the journeys; installed first where the machine has none. */
export async function findBrowser(): Promise<string> {
  const found = installed()
  if (found) return found
  console.log('No Chromium here: installing one…')
  try {
    if (process.getuid?.() === 0 && isDebian()) {
      execFileSync('apt-get', ['update', '-qq'], { stdio: 'ignore' })
      execFileSync('apt-get', ['install', '-y', '-qq', 'chromium', 'fonts-noto-core'], {
        stdio: 'ignore',
        env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      })
    } else {
      await run(...tool('playwright', 'install', 'chromium'))
    }
  } catch {} // what follows says what to do
  const now = installed()
  if (now) return now
  throw new Error('No browser: install Chromium and put it on PATH, or name it in CHROMIUM_PATH.')
}
