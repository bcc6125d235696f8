/**
 * Whether the phone gets an app: its packages fit together, its script compiles for its engine and runs, and the app
 * config makes a project.
 */
import { copyFile, mkdtemp, readFile, rm, symlink } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { compileForPhone, phoneBundle } from './phoneBundle.ts'
import { expoEnv, root, run, tool } from './run.ts'

/** Where a package leaves the version of another one open, npm takes the newest, which may need a newer Expo. */
async function packages(): Promise<void> {
  const query = ['verify', '--platform', 'android', '--json', '--project-root', root]
  const [linked] = await Promise.all([
    run(...tool('expo-modules-autolinking', ...query)),
    run(...tool('expo', 'install', '--check'), expoEnv),
  ])
  const twice = JSON.parse(linked).duplicates.map(({ name }: { name: string }) => name)
  if (twice.length === 0) return
  throw new Error(`The build takes one of each: ${twice.join(', ')}. See expo-modules-autolinking verify.`)
}

/** The script is built once for both. */
async function script(folder: string): Promise<void> {
  const file = await phoneBundle(folder)
  const [journeys] = await Promise.all([
    run(...tool('playwright', 'test', '-c', 'journeys/phone'), { PHONE_SCRIPT: file }),
    compileForPhone(file),
  ])
  console.log(journeys.trim())
}

/** What nobody would miss before it is on a phone. */
const EXPECTED = {
  '../../../gradle.properties': ['android.enableMinifyInReleaseBuilds=false'],
  'AndroidManifest.xml': [
    'BLUETOOTH_ADVERTISE',
    'READ_CONTACTS',
    'RECORD_AUDIO',
    'usesCleartextTraffic="true"', // the local server's
    '|navigation',
  ],
  'java/com/mevrando/app/MainActivity.kt': ['fun onNewIntent', '|| isRecent) setIntent'],
}
const OWN_MODULES = ['audio-compress', 'ble-advertiser', 'crash-reporter', 'recent-apps', 'video-trim']

/** Apart from the checkout, since it writes a whole native project. */
async function project(folder: string): Promise<void> {
  for (const file of ['package.json', 'app.json', 'app.config.ts', 'tsconfig.json']) {
    await copyFile(join(root, file), join(folder, file))
  }
  for (const shared of ['node_modules', 'assets', 'src', 'modules'])
    await symlink(join(root, shared), join(folder, shared), 'junction') // on Windows, others need rights
  const local = { ...expoEnv, EXPO_PUBLIC_API_URL: '' }
  await run(...tool('expo', 'prebuild', '--platform', 'android', '--no-install', folder), local)
  const made = join(folder, 'android/app/src/main')
  for (const [file, parts] of Object.entries(EXPECTED)) {
    const text = await readFile(join(made, file), 'utf8')
    for (const part of parts) if (!text.includes(part)) throw new Error(`${file} lacks ${part}`)
  }
  const query = ['resolve', '--platform', 'android', '--json', '--project-root', folder]
  const { modules } = JSON.parse(await run(...tool('expo-modules-autolinking', ...query)))
  const linked = modules.map(({ packageName }: { packageName: string }) => packageName)
  for (const name of OWN_MODULES) {
    if (!linked.includes(name)) throw new Error(`The app would be built without ${name}.`)
  }
}

await packages()
const folders = await Promise.all([1, 2].map(() => mkdtemp(join(tmpdir(), 'mevrando-'))))
try {
  await Promise.all([script(folders[0]!), project(folders[1]!)])
  console.log('The Android script compiles and runs, and the app config makes a project.')
} finally {
  await Promise.all(folders.map(folder => rm(folder, { recursive: true, force: true })))
}
