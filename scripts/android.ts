/** Whether the phone gets an app: its bundle compiled for its engine, and a project made from the app config. */
import { copyFile, mkdtemp, readdir, readFile, rm, symlink } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expoEnv, root, run, tool } from './run.ts'

async function bundle(folder: string): Promise<void> {
  await run(tool('expo'), ['export', '--platform', 'android', '--output-dir', folder], expoEnv)
  const files = await readdir(folder, { recursive: true })
  if (!files.some(file => file.endsWith('.hbc')))
    throw new Error('The bundle was not compiled for the phone.')
}

/** Apart from the checkout, since it writes a whole native project. */
async function project(folder: string): Promise<void> {
  for (const file of ['package.json', 'app.json', 'app.config.ts', 'tsconfig.json']) {
    await copyFile(join(root, file), join(folder, file))
  }
  await symlink(join(root, 'node_modules'), join(folder, 'node_modules'))
  await symlink(join(root, 'assets'), join(folder, 'assets'))
  await run(tool('expo'), ['prebuild', '--platform', 'android', '--no-install', folder], expoEnv)
  const manifest = await readFile(join(folder, 'android/app/src/main/AndroidManifest.xml'), 'utf8')
  for (const permission of ['BLUETOOTH_ADVERTISE', 'READ_CONTACTS', 'RECORD_AUDIO']) {
    if (!manifest.includes(permission)) throw new Error(`The manifest lacks ${permission}.`)
  }
}

const folders = await Promise.all([1, 2].map(() => mkdtemp(join(tmpdir(), 'mevrando-'))))
try {
  await Promise.all([bundle(folders[0]!), project(folders[1]!)])
  console.log('The Android bundle compiles, and the app config makes a project.')
} finally {
  await Promise.all(folders.map(folder => rm(folder, { recursive: true, force: true })))
}
