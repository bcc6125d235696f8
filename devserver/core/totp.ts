import { createHmac, randomInt } from 'node:crypto'

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
const STEP_MS = 30_000

export function newSecret(): string {
  return Array.from({ length: 32 }, () => LETTERS[randomInt(32)]).join('')
}

/** The code that an authenticator shows at a moment. */
export function totp(secret: string, moment: number): string {
  const bits = [...secret].map(letter => LETTERS.indexOf(letter).toString(2).padStart(5, '0')).join('')
  const key = Buffer.from((bits.match(/.{8}/g) ?? []).map(byte => Number.parseInt(byte, 2)))
  const counter = Buffer.alloc(8)
  counter.writeBigUInt64BE(BigInt(Math.floor(moment / STEP_MS)))
  const hash = createHmac('sha1', key).update(counter).digest()
  const number = hash.readUInt32BE(hash.at(-1)! & 15) & 0x7fffffff
  return String(number % 1_000_000).padStart(6, '0')
}

/** Clocks differ: the codes just before and after count too. */
export function isTotp(secret: string, code: string, moment: number): boolean {
  return [-STEP_MS, 0, STEP_MS].some(shift => totp(secret, moment + shift) === code)
}
