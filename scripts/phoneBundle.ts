import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { buildHermesBundleAsync } from '@expo/metro-config/build/serializer/exportHermes.js'
import { expoEnv, root, run, tool } from './run.ts'

/** A server that doesn't exist: the phone of the tests leads its calls to the one of each test. */
export const PHONE_API = 'https://api.mevrando.test'

const SETTINGS = {
  EXPO_PUBLIC_API_URL: PHONE_API,
  EXPO_PUBLIC_LOG_LEVEL: 'info',
  EXPO_PUBLIC_PUSH_PROJECT_ID: 'test-project',
  EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID: 'test-client',
}
const BUILD = join(root, 'journeys/phone/build')

/** Builds the Android app's script into `folder`, as text, and gives its file. */
export async function phoneBundle(folder: string): Promise<string> {
  const file = join(folder, 'app.js')
  const options = {
    platform: 'android',
    dev: 'false',
    minify: 'false',
    'unstable-transform-profile': 'hermes',
    'entry-file': join(BUILD, 'entry.js'),
    'bundle-output': file,
  }
  const told = Object.entries(options).flatMap(([name, value]) => [`--${name}`, value])
  await run(...tool('expo', 'export:embed', ...told), {
    ...expoEnv,
    ...SETTINGS,
    EXPO_OVERRIDE_METRO_CONFIG: join(BUILD, 'metro.config.cjs'),
  })
  return file
}

/** Rejects when the phone's engine does not take the script. */
export async function compileForPhone(file: string): Promise<void> {
  const code = await readFile(file, 'utf8')
  await buildHermesBundleAsync({ projectRoot: root, code, map: null, filename: file })
}
