import { createHash, randomUUID } from 'node:crypto'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { expoEnv, root, run, tool } from './run.ts'

const SOURCES = ['src', 'assets', 'app.json', 'app.config.ts', 'package.json', 'package-lock.json']

/** As it ships, but for the hook that lets a journey play the phone. The page talks to where it came from. */
const SETTINGS = {
  EXPO_PUBLIC_API_URL: '',
  EXPO_PUBLIC_LOG_LEVEL: 'trace',
  EXPO_PUBLIC_PLATFORM_HOOK: '1',
  EXPO_PUBLIC_PUSH_PROJECT_ID: 'test-project',
  EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID: 'test-client',
}

function sourcesHash(): string {
  const hash = createHash('sha256').update(JSON.stringify(SETTINGS))
  for (const source of SOURCES) {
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

/** The folder with the browser app built from the sources as they stand; an unchanged one is used again. */
export async function webBuild(): Promise<string> {
  const folder = join(root, '.stage', sourcesHash())
  if (existsSync(folder)) return folder
  const making = join(root, '.stage', `making-${randomUUID()}`)
  try {
    await run(tool('expo'), ['export', '--platform', 'web', '--output-dir', making], {
      ...expoEnv,
      ...SETTINGS,
    })
    await rename(making, folder).catch(error => {
      if (!existsSync(folder)) throw error // else somebody else built the same at the same time
    })
  } finally {
    await rm(making, { recursive: true, force: true })
  }
  return folder
}
