/** Whether the phone gets an app: its script compiles for its engine and runs, and the app config makes a project. */
import { copyFile, mkdtemp, readFile, rm, symlink } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { compileForPhone, phoneBundle } from './phoneBundle.ts'
import { expoEnv, root, run, tool } from './run.ts'

/** The script is built once for both. */
async function script(folder: string): Promise<void> {
  const file = await phoneBundle(folder)
  const [journeys] = await Promise.all([
    run(tool('playwright'), ['test', '-c', 'journeys/phone'], { PHONE_SCRIPT: file }),
    compileForPhone(file),
  ])
  console.log(journeys.trim())
}

/** Apart from the checkout, since it writes a whole native project. */
async function project(folder: string): Promise<void> {
  for (const file of ['package.json', 'app.json', 'app.config.ts', 'tsconfig.json']) {
    await copyFile(join(root, file), join(folder, file))
  }
  for (const linked of ['node_modules', 'assets', 'src'])
    await symlink(join(root, linked), join(folder, linked))
  await run(tool('expo'), ['prebuild', '--platform', 'android', '--no-install', folder], expoEnv)
  const manifest = await readFile(join(folder, 'android/app/src/main/AndroidManifest.xml'), 'utf8')
  for (const permission of ['BLUETOOTH_ADVERTISE', 'READ_CONTACTS', 'RECORD_AUDIO']) {
    if (!manifest.includes(permission)) throw new Error(`The manifest lacks ${permission}.`)
  }
}

const folders = await Promise.all([1, 2].map(() => mkdtemp(join(tmpdir(), 'mevrando-'))))
try {
  await Promise.all([script(folders[0]!), project(folders[1]!)])
  console.log('The Android script compiles and runs, and the app config makes a project.')
} finally {
  await Promise.all(folders.map(folder => rm(folder, { recursive: true, force: true })))
}
