import { afterEach, expect, test, vi } from 'vitest'
import { writeLog } from '../platform/log'
import { log, logClock, offsetFromIsrael, parseLogLevel, responseLogLevel, shouldLog } from './log'

vi.mock('../platform/log')
afterEach(() => vi.clearAllMocks())

test.each([
  ['blanks and capitals do not count', '  DEBUG ', 'trace'],
  ['a number counts from the most severe', '3', 'warn'],
  ['a number past the last level', '6', 'error'],
  ['a name', 'info', 'info'],
  ['an unknown word', 'loud', 'error'],
  ['nothing', ' ', 'error'],
] as const)('parseLogLevel: %s', (_, text, expected) => {
  expect(parseLogLevel(text, 'error')).toBe(expected)
})

test('a level lets through everything more severe', () => {
  expect(
    ['fatal', 'error', 'warn', 'info', 'trace'].map(level => shouldLog('warn', level as 'warn')),
  ).toEqual([true, true, true, false, false])
})

test.each([
  [0, 'error'],
  [503, 'error'],
  [499, 'warn'],
  [302, 'info'],
])('a reply with status %i is logged as %s', (status, level) => {
  expect(responseLogLevel(status)).toBe(level)
})

test.each([
  ['summer', '2026-07-01T23:59:59.999Z', undefined, '02:59:59.999+03:00'],
  ['winter', '2026-01-01T23:59:59.999Z', undefined, '01:59:59.999+02:00'],
  ['local midnight', '2026-01-01T22:00:00.000Z', undefined, '00:00:00.000+02:00'],
  [
    'west of Greenwich, half an hour off',
    '2026-01-01T12:00:00.000Z',
    'America/St_Johns',
    '08:30:00.000-03:30',
  ],
  ['an unknown zone', '2026-01-01T12:00:00.000Z', 'Mars/Olympus', '12:00:00.000Z'],
])('logClock: %s', (_, time, zone, expected) => {
  expect(logClock(Date.parse(time), zone)).toBe(expected)
})

test.each([
  ['Asia/Jerusalem', '0h'],
  ['Europe/Paris', '-1h'],
  ['Asia/Kolkata', '+3:30h'],
  ['Mars/Olympus', null],
  [null, null],
])('offsetFromIsrael in winter: %s', (zone, expected) => {
  expect(offsetFromIsrael(zone, Date.parse('2026-01-01T12:00:00Z'))).toBe(expected)
})

test('a line has its clock, level and tag; an empty record adds nothing, a failing device log hurts nobody', () => {
  const logger = log('chat')
  logger.warn('3 messages', {})
  const [priority, line, ...rest] = vi.mocked(writeLog).mock.calls[0]!
  expect([priority, ...rest]).toEqual(['warn'])
  expect(line).toMatch(/^\[\d\d:\d\d:\d\d\.\d{3}\+0[23]:00\] WARN {2}\[chat\] 3 messages$/)

  logger.info('not at this level')
  expect(writeLog).toHaveBeenCalledOnce()

  vi.mocked(writeLog).mockImplementationOnce(() => {
    throw new Error('full')
  })
  expect(() => logger.fatal('end', { count: 1 })).not.toThrow()
})
