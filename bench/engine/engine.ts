/**
 * A start in the phone's own engine, without a screen and without an answer from the server: what is timed is the work
 * of the app's script. `HERMES_PATH` names the engine, as built from its public sources for this machine.
 */
import { execFile } from 'node:child_process'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { buildHermesBundleAsync } from '@expo/metro-config/build/serializer/exportHermes.js'
import { rolldown } from 'rolldown'
import { phoneBundle } from '../../scripts/phoneBundle.ts'
import { root } from '../../scripts/run.ts'
import type { Situation } from '../scenario.ts'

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

/** Gives what times one start, in milliseconds. */
export async function engineStart(situation: Situation): Promise<() => Promise<number>> {
  scripts ??= buildScripts()
  const [app, phone] = await scripts
  const filename = `${situation.user ?? 'nobody'}.hbc`
  const code = `
globalThis.given = ${JSON.stringify(givenBy(situation))}
globalThis.runApp = function () {${app}
}
${SYSTEM};${phone}`
  const { hbc } = await buildHermesBundleAsync({ projectRoot: root, code, map: null, filename, minify: true })
  const file = join(folder, filename)
  await writeFile(file, hbc)
  return async () => {
    // it ends with an error, since something is always on its way
    const { stdout, stderr } = await promisify(execFile)(process.env.HERMES_PATH!, [file]).catch(
      ended => ended,
    )
    const took = /^took (\d+)/m.exec(stdout)
    if (!took) throw new Error(`The app didn't start in the phone's engine:\n${stdout}${stderr}`)
    return Number(took[1])
  }
}
