/**
 * The work of the app's script in the phone's own engine: a start, without a screen and without an answer from the
 * server, or a piece of it. `HERMES_PATH` names the engine, as built from its public sources for this machine.
 */
import { execFile } from 'node:child_process'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { buildHermesBundleAsync } from '@expo/metro-config/build/serializer/exportHermes.js'
import { rolldown } from 'rolldown'
import { phoneBundle } from '../../scripts/phoneBundle.ts'
import { root } from '../../scripts/run.ts'
import type { Piece, Situation } from '../scenario.ts'

export interface Given {
  until: string
  /** What the phone has stored, in the clear and encrypted. */
  store: Record<string, string>
  secure: Record<string, string>
}

function givenBy({ until, user: userId }: Situation): Given {
  const never = Number.MAX_SAFE_INTEGER
  const session = { userId, token: 'token', refreshToken: 'refresh', expiresAt: never }
  return {
    until,
    store: { 'mevra.permissionPrimer': JSON.stringify({ notifications: never, location: never }) },
    secure: userId ? { 'mevra.auth.session': JSON.stringify(session) } : {},
  }
}

/** The phone takes these away from the app, and goes on using them itself. */
const KEPT =
  'atob, btoa, clearTimeout, Date, fetch, performance, Promise, queueMicrotask, setTimeout, TextEncoder'

/** What the engine lacks without the system around it. */
const SYSTEM = `
globalThis.performance = { now: () => Date.now(), timeOrigin: 0 }
globalThis.fetch = () => new Promise(() => {})
globalThis.queueMicrotask = (Promise => work => void Promise.resolve().then(work))(Promise)
globalThis.clearTimeout = (clear => id => void (id == null || clear(id)))(clearTimeout)
`

/** The phone of the journeys, in one script. */
async function phoneScript(): Promise<string> {
  const standIns = join(import.meta.dirname, 'node.ts')
  const bundle = await rolldown({
    input: join(import.meta.dirname, 'start.ts'),
    plugins: [{ name: 'alone', resolveId: id => (/^(\.?\/|.*\/phone\/)/.test(id) ? null : standIns) }],
    shimMissingExports: true,
    transform: { define: { 'import.meta': '{}' } },
    logLevel: 'silent',
  })
  const { output } = await bundle.generate({ format: 'iife', intro: `const { ${KEPT} } = globalThis` })
  return output[0].code
}

const folder = join(root, '.stage/engine')
let scripts: Promise<[app: string, phone: string]> | undefined

async function buildScripts(): Promise<[app: string, phone: string]> {
  await mkdir(folder, { recursive: true })
  return Promise.all([readFile(await phoneBundle(folder), 'utf8'), phoneScript()])
}

/** Gives what runs the code once, and how many milliseconds it says that it `took`. */
async function timerOf(name: string, code: string): Promise<() => Promise<number>> {
  await mkdir(folder, { recursive: true })
  const filename = `${name}.hbc`
  const { hbc } = await buildHermesBundleAsync({ projectRoot: root, code, map: null, filename, minify: true })
  const file = join(folder, filename)
  await writeFile(file, hbc)
  return async () => {
    // a start ends with an error, since something is always on its way
    const { stdout, stderr } = await promisify(execFile)(process.env.HERMES_PATH!, [file]).catch(
      ended => ended,
    )
    const took = /^took (\d+)/m.exec(stdout)
    if (!took) throw new Error(`It didn't run in the phone's engine:\n${stdout}${stderr}`)
    return Number(took[1])
  }
}

export async function engineStart(situation: Situation): Promise<() => Promise<number>> {
  scripts ??= buildScripts()
  const [app, phone] = await scripts
  return timerOf(
    situation.user ?? 'nobody',
    `
globalThis.given = ${JSON.stringify(givenBy(situation))}
globalThis.runApp = function () {${app}
}
${SYSTEM};${phone}`,
  )
}

/** An expression: the milliseconds that the piece takes. */
export async function pieceScript({ piece, given }: Piece): Promise<string> {
  const bundle = await rolldown({ input: join(root, 'bench/pieces', `${piece}.ts`), logLevel: 'silent' })
  const { output } = await bundle.generate({ format: 'iife', name: 'makeReady', exports: 'default' })
  return `(() => {
${output[0].code}
const run = makeReady(${JSON.stringify(given)})
const began = Date.now()
run()
return Date.now() - began
})()`
}

export async function enginePiece(piece: Piece): Promise<() => Promise<number>> {
  const name = JSON.stringify(piece).replace(/\W+/g, '-')
  return timerOf(name, `print('took ' + ${await pieceScript(piece)})`)
}
