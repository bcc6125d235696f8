import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { phoneBundle } from '../../scripts/phoneBundle.ts'
import { MORNING } from '../test.ts'

/** Once, before the workers start. `npm run test:android` has built the script already. */
export default async function setup(): Promise<(() => Promise<void>) | undefined> {
  process.env.TZ = MORNING // a phone without a screen has this machine's clock
  if (process.env.PHONE_SCRIPT) return
  const folder = await mkdtemp(join(tmpdir(), 'mevrando-'))
  process.env.PHONE_SCRIPT = await phoneBundle(folder)
  return () => rm(folder, { recursive: true, force: true })
}
