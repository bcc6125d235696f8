/**
 * Times what has to stay fast, in a browser slowed down as far as a cheap phone: each scenario in two situations, in
 * turn, since other work on the machine changes every figure. `npm run bench -- start --runs 31`
 */
import { readdirSync } from 'node:fs'
import { basename, join } from 'node:path'
import { parseArgs } from 'node:util'
import { type Browser, type CDPSession, chromium, type Page } from '@playwright/test'
import { startServer } from '../devserver/server.ts'
import { type Client, clientOf } from '../devserver/testServer.ts'
import { findBrowser } from '../scripts/browser.ts'
import { emptyBuild, webBuild } from '../scripts/webBuild.ts'
import { enginePiece, engineStart, pieceScript } from './engine/engine.ts'
import type { Piece, Scenario, Situation } from './scenario.ts'

const SLOWER = 4
/** Whatever a press asks the server for has gone out by then. */
const CALLS_MS = 700

interface Figures {
  timeMs: number
  /** Only a browser tells them. */
  scriptMs?: number
  memoryMb?: number
  /** To the server, of what a press begins. */
  calls?: number
}

/** In the page: when `text` is first drawn, since the start of the page or since the next press. */
function watch({ text, fromPress }: { text: string; fromPress: boolean }) {
  let began = fromPress ? Number.NaN : 0
  if (fromPress) {
    const begin = (event: Event) => {
      if (Number.isNaN(began)) began = event.timeStamp
    }
    for (const type of ['click', 'keydown']) addEventListener(type, begin, { capture: true })
  }
  const drawn = new Promise<number>(done => {
    const observer = new MutationObserver(() => {
      if (Number.isNaN(began) || !document.body?.textContent?.includes(text)) return
      observer.disconnect()
      requestAnimationFrame(() => setTimeout(() => done(performance.now() - began)))
    })
    observer.observe(document, { childList: true, subtree: true, characterData: true })
  })
  Object.assign(globalThis, { drawn })
}
const drawn = (page: Page) => page.evaluate(() => (globalThis as unknown as { drawn: Promise<number> }).drawn)

/** What the phone has kept of an earlier visit. */
async function keptFor(server: Client, user: string | undefined): Promise<Record<string, string>> {
  const never = Number.MAX_SAFE_INTEGER
  const kept = { 'mevra.permissionPrimer': JSON.stringify({ notifications: never, location: never }) }
  if (!user) return kept
  const reply = await server.signIn(user)
  const session = {
    userId: reply.user_id,
    token: reply.token,
    expiresAt: Date.now() + reply.expires_in * 1000,
    refreshToken: reply.refresh_token,
  }
  return { ...kept, 'insecure-dev-only:mevra.auth.session': JSON.stringify(session) }
}

async function metric(devtools: CDPSession, name: string): Promise<number> {
  const { metrics } = await devtools.send('Performance.getMetrics')
  return metrics.find(found => found.name === name)!.value
}

async function measure(browser: Browser, url: string, situation: Situation): Promise<Figures> {
  const { prepare, user, path = '/', ready, press, until } = situation
  const server = clientOf(url)
  await server.door('POST /reset')
  await prepare?.(server)
  const context = await browser.newContext({ baseURL: url, locale: 'en-US', timezoneId: 'Asia/Jerusalem' })
  try {
    const page = await context.newPage()
    await page.addInitScript(kept => Object.assign(localStorage, kept), await keptFor(server, user))
    const devtools = await context.newCDPSession(page)
    await devtools.send('Performance.enable', { timeDomain: 'threadTicks' }) // leaves out what others do meanwhile
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
    let scriptBefore = 0
    let lastCall = 0
    const callsSince = async (): Promise<{ n: number }[]> =>
      (await server.door(`GET /calls?after=${lastCall}`)).calls
    if (press) {
      await page.goto(path, { waitUntil: 'networkidle' })
      await ready?.(page, server)
      lastCall = (await callsSince()).at(-1)?.n ?? 0
      scriptBefore = await metric(devtools, 'ScriptDuration')
      await page.evaluate(watch, { text: until, fromPress: true })
      await press(page)
    } else {
      await page.addInitScript(watch, { text: until, fromPress: false })
      await page.goto(path, { waitUntil: 'commit' })
    }
    const timeMs = await drawn(page)
    const scriptMs = ((await metric(devtools, 'ScriptDuration')) - scriptBefore) * 1000
    if (press) await page.waitForTimeout(CALLS_MS)
    const calls = press && (await callsSince()).length
    await devtools.send('HeapProfiler.collectGarbage')
    return { timeMs, scriptMs, memoryMb: (await metric(devtools, 'JSHeapUsedSize')) / 2 ** 20, calls }
  } finally {
    await context.close()
  }
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1]!
}

function print({ title, situations }: Scenario, figures: Figures[][]): void {
  const rows = [
    ['time', 'timeMs', 'ms'],
    ['script', 'scriptMs', 'ms'],
    ['memory', 'memoryMb', 'MB'],
    ['calls', 'calls', ''],
  ] as const
  const columns = Object.keys(situations)
  console.log(
    `\n${title}\n${''.padEnd(8)}${columns.map(name => name.padStart(20)).join('')}${'ratio'.padStart(8)}`,
  )
  for (const [name, key, unit] of rows) {
    if (figures[0]![0]![key] === undefined) continue
    const medians = figures.map(runs => median(runs.map(run => run[key]!)))
    const cells = medians.map(value => `${value.toFixed(unit === 'MB' ? 1 : 0)} ${unit}`.padStart(20))
    console.log(`${name.padEnd(8)}${cells.join('')}${(medians[0]! / medians[1]!).toFixed(2).padStart(8)}`)
  }
}

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { runs: { type: 'string', default: '15' } },
})
const folder = join(import.meta.dirname, 'scenarios')
const names = readdirSync(folder).map(file => basename(file, '.ts'))
const unknown = positionals.find(name => !names.includes(name))
if (unknown) throw new Error(`No scenario ${unknown}. There are: ${names.join(', ')}`)

console.log('Building the app and an empty one…')
const [ours, empty] = await Promise.all(
  [webBuild({ EXPO_PUBLIC_LOG_LEVEL: 'warn' }), emptyBuild()].map(async build =>
    startServer({ port: 0, webRoot: await build }),
  ),
)
const browser = await chromium.launch({
  executablePath: await findBrowser(),
  args: [
    '--enable-unsafe-swiftshader', // draws maps without a graphics card
    // else each error in a page that is driven from outside, also one that is caught, has the whole script read again
    '--js-flags=--no-enable-lazy-source-positions',
  ],
})

async function pieceInBrowser(piece: Piece): Promise<() => Promise<number>> {
  const script = await pieceScript(piece)
  return async () => {
    const page = await browser.newPage()
    try {
      const devtools = await page.context().newCDPSession(page)
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
      return await page.evaluate<number>(script)
    } finally {
      await page.close()
    }
  }
}

async function measureOf(situation: Situation | Piece): Promise<() => Promise<Figures>> {
  if ('piece' in situation) {
    const run = await (process.env.HERMES_PATH ? enginePiece : pieceInBrowser)(situation)
    return async () => ({ timeMs: await run() })
  }
  if (situation.app === 'engine') {
    const start = await engineStart(situation)
    return async () => ({ timeMs: await start() })
  }
  const { url } = situation.app === 'empty' ? empty! : ours!
  return () => measure(browser, url, situation)
}
try {
  for (const name of positionals.length > 0 ? positionals : names) {
    const scenario: Scenario = (await import(join(folder, `${name}.ts`))).default
    const situations = Object.values(scenario.situations)
    if (situations.some(one => 'app' in one && one.app === 'engine') && !process.env.HERMES_PATH) {
      console.log(`\n${scenario.title}\nNot measured: HERMES_PATH names no engine.`)
      continue
    }
    const measures = await Promise.all(situations.map(measureOf))
    const figures: Figures[][] = situations.map(() => [])
    for (let run = 0; run < Number(values.runs); run += 1) {
      for (const [n, measureOnce] of measures.entries()) figures[n]!.push(await measureOnce())
    }
    print(scenario, figures)
  }
} finally {
  await browser.close()
  await Promise.all([ours!.close(), empty!.close()])
}
