import type { Page } from '@playwright/test'
import type { SignInReply } from '../src/services/records/account.ts'
import type { ActivityQr } from '../src/services/records/activities.ts'
import { test as base, expect, type Server } from './test.ts'

// The app under test logs all it can. Whatever it and its server tell each other is searched for in that log.

const HARMLESS = [
  /^[a-z]+(_[a-z]+)*$/, // the words of the protocol
  /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/,
  /^\d{4}-\d\d-\d\dT[\d:.]+Z$/,
  /^\d+\.\d+\.\d+$/, // a version
]

/** Every text and every broken number in a message, as coordinates are. */
function valuesOf(message: unknown): string[] {
  if (typeof message === 'number') return Number.isInteger(message) ? [] : [String(message)]
  if (typeof message === 'string') return HARMLESS.some(form => form.test(message)) ? [] : [message]
  return message && typeof message === 'object' ? Object.values(message).flatMap(valuesOf) : []
}

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? '')
  } catch {
    return null
  }
}

/** All that went between the page and its server, tokens and the values in addresses too. */
function listen(page: Page): Promise<unknown>[] {
  const heard: Promise<unknown>[] = []
  const hear = (message: unknown) => heard.push(Promise.resolve(message))
  page.on('request', request => {
    const url = new URL(request.url())
    if (!url.pathname.startsWith('/api/')) return
    const { authorization, 'x-install-id': installId } = request.headers()
    hear([authorization?.replace('Bearer ', ''), installId, ...url.searchParams.values()])
    hear(parse(request.postData()))
  })
  page.on('response', response => {
    if (response.url().includes('/api/')) heard.push(response.json().catch(() => null))
  })
  page.on('websocket', socket => {
    for (const event of ['framesent', 'framereceived'] as const) {
      socket.on(event, ({ payload }) => hear(parse(String(payload).replace(/^\d+/, ''))))
    }
  })
  return heard
}

const isWordOf = (text: string, word: string) =>
  new RegExp(`(?<![\\p{L}\\d])${RegExp.escape(word)}(?![\\p{L}\\d])`, 'u').test(text)

const test = base.extend<{ log: string[] }>({
  log: [
    async ({ page }, use) => {
      const log: string[] = []
      await page.exposeFunction('keepLine', (line: string) => log.push(line))
      await page.addInitScript(() => {
        const { keepLine } = globalThis as unknown as { keepLine(line: string): void }
        const asText = (part: unknown) =>
          part instanceof Error ? String(part.stack) : typeof part === 'string' ? part : JSON.stringify(part)
        for (const level of ['debug', 'log', 'info', 'warn', 'error'] as const) {
          console[level] = (...parts: unknown[]) => keepLine(parts.map(asText).join(' '))
        }
      })
      const heard = listen(page)
      await use(log)
      const text = log.join('\n')
      const values = new Set(valuesOf(await Promise.all(heard)))
      expect([...values].filter(value => isWordOf(text, value))).toEqual([])
      expect(text).toContain('TRACE [api] → GET /api/v1/')
    },
    { auto: true },
  ],
})
