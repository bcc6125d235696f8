import { rmSync } from 'node:fs'
import { test as journey } from '../test.ts'
import { type Phone, type PhoneOptions, startPhone } from './phone.ts'

interface Fixtures {
  /** A phone that has just been switched on: its script has run, the app hasn't drawn anything yet. */
  start(options?: Partial<PhoneOptions>): Phone
  /** With somebody signed in, as after an earlier visit. */
  startAs(user: string, options?: Partial<PhoneOptions>): Promise<Phone>
}

export const test = journey.extend<Fixtures>({
  start: async ({ server }, use, info) => {
    const phones: Phone[] = []
    await use(options => {
      const phone = startPhone({ script: process.env.PHONE_SCRIPT!, server: server.url, ...options })
      phones.push(phone)
      return phone
    })
    for (const phone of phones) {
      phone.end()
      rmSync(phone.state.folder, { recursive: true, force: true })
    }
    if (info.status !== info.expectedStatus) {
      const log = phones.map(phone => phone.log.join('\n')).join('\n\n')
      await info.attach('app.log', { body: log, contentType: 'text/plain' })
    }
    const errors = phones.flatMap(phone => phone.errors)
    if (errors.length > 0) throw new Error(`Nobody caught:\n${errors.map(readable).join('\n')}`)
  },
  startAs: async ({ server, start }, use) => {
    await use(async (user, options) => {
      const reply = await server.signIn(user)
      const session = {
        userId: reply.user_id,
        email: reply.email ?? '',
        token: reply.token,
        expiresAt: Date.now() + reply.expires_in * 1000,
        refreshToken: reply.refresh_token,
      }
      const answered = { notifications: Number.MAX_SAFE_INTEGER, location: Number.MAX_SAFE_INTEGER }
      return start({
        ...options,
        store: { 'mevra.permissionPrimer': JSON.stringify(answered), ...options?.store },
        secure: { 'mevra.auth.session': JSON.stringify(session), ...options?.secure },
      })
    })
  },
})

/** What comes out of the app's own world is no Error here. */
const readable = (error: unknown) => (Object(error) as Error).stack ?? String(error)

export { expect } from '@playwright/test'
