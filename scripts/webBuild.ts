import { createHash, randomUUID } from 'node:crypto'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { cp, mkdtemp, rename, rm, symlink, writeFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expoEnv, root, run, tool } from './run.ts'

const SOURCES = [
  'src',
  'assets',
  'app.json',
  'app.config.ts',
  'metro.config.cjs',
  'package.json',
  'package-lock.json',
]
const EMPTY_SOURCES = ['bench/empty', 'package-lock.json']

/** As it ships, but for the hook that lets a journey play the phone. The page talks to where it came from. */
const SETTINGS = {
  EXPO_PUBLIC_API_URL: '',
  EXPO_PUBLIC_LOG_LEVEL: 'trace',
  EXPO_PUBLIC_PLATFORM_HOOK: '1',
  EXPO_PUBLIC_PUSH_PROJECT_ID: 'test-project',
  EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID: 'test-client',
}

function hashOf(sources: string[], settings: object): string {
  const hash = createHash('sha256').update(JSON.stringify(settings))
  for (const source of sources) {
    const path = join(root, source)
    const files = source.includes('.')
      ? [path]
      : readdirSync(path, { recursive: true, withFileTypes: true })
          .filter(entry => entry.isFile() && !/\.test\.tsx?$/.test(entry.name))
          .map(entry => join(entry.parentPath, entry.name))
          .sort()
    for (const file of files) hash.update(file.slice(root.length)).update(readFileSync(file))
  }
  return hash.digest('hex').slice(0, 16)
}

/** Makes a folder in `.stage`, unless it is there already. */
async function once(name: string, make: (folder: string) => Promise<unknown>): Promise<string> {
  const folder = join(root, '.stage', name)
  if (existsSync(folder)) return folder
  const making = join(root, '.stage', `making-${randomUUID()}`)
  try {
    await make(making)
    await rename(making, folder).catch(error => {
      if (!existsSync(folder)) throw error // else somebody else built the same at the same time
    })
  } finally {
    await rm(making, { recursive: true, force: true })
  }
  return folder
}

const exportWeb = (project: string, folder: string, env: Record<string, string>) =>
  run(...tool('expo', 'export', '--platform', 'web', '--output-dir', folder, project), { ...expoEnv, ...env })

/** The folder with the browser app built from the sources as they stand; an unchanged one is used again. */
export async function webBuild(changes: Partial<typeof SETTINGS> = {}): Promise<string> {
  createRequire(import.meta.url)('./licenses.cjs').writeLicenses() // it lies among the sources
  const settings = { ...SETTINGS, ...changes }
  return once(hashOf(SOURCES, settings), folder => exportWeb(root, folder, settings))
}

/** An app on the same framework that does nothing, to measure ours by. */
export async function emptyBuild(): Promise<string> {
  return once(`empty-${hashOf(EMPTY_SOURCES, {})}`, async folder => {
    const project = await mkdtemp(join(tmpdir(), 'empty-'))
    try {
      await cp(join(root, 'bench/empty'), project, { recursive: true })
      await symlink(join(root, 'node_modules'), join(project, 'node_modules'))
      const about = { name: 'empty', version: '1.0.0', main: 'expo-router/entry', private: true }
      await writeFile(join(project, 'package.json'), JSON.stringify(about))
      await exportWeb(project, folder, { TMPDIR: project }) // a cache of its own: it knows the folder of the routes
    } finally {
      await rm(project, { recursive: true, force: true })
    }
  })
}
