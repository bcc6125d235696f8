import { randomInt } from 'node:crypto'
import type { Iso } from '../../src/services/records/common'
import type { World } from '../world'

export interface SentCode {
  kind: 'sign_in' | 'mfa' | 'step_up'
  code: string
  sent_at: Iso
}

/** The codes that an e-mail would carry. */
export function createCodes(world: World, talk: boolean) {
  const sent = world.keep([] as (SentCode & { email: string })[])
  return {
    send(kind: SentCode['kind'], email: string): string {
      const code = String(randomInt(1_000_000)).padStart(6, '0')
      sent.unshift({ kind, code, sent_at: world.clock.iso(), email })
      if (talk) console.log(`Code for ${email} (${kind.replace('_', ' ')}): ${code}`)
      return code
    },
    of: (email: string): SentCode[] =>
      sent.filter(one => one.email === email).map(({ kind, code, sent_at }) => ({ kind, code, sent_at })),
  }
}

export type Codes = ReturnType<typeof createCodes>
