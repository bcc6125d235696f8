import { expect, test, vi } from 'vitest'
import { getCachedSuggestions, setCachedSuggestions } from '../../profile/contactSuggestions'
import { ApiError } from '../../services/client'
import { setAuthSession } from '../../services/tokens'
import {
  canSubmit,
  outcomeNotice,
  planReportBlock,
  type ReportForm,
  type ReportPlan,
  runReportBlock,
} from './reportBlock'

vi.mock('expo-router', () => ({ useIsFocused: () => true }))

const form: ReportForm = { block: false, report: true, reason: 'harassment', details: '' }

test.each<[string, Partial<ReportForm>, boolean]>([
  ['nothing ticked', { report: false }, false],
  ['a report without a reason', { reason: null }, false],
  ['a block needs none', { block: true, report: false, reason: null }, true],
  ['the longest note, with blanks around it', { details: `  ${'x'.repeat(500)} ` }, true],
  ['a longer one', { details: 'x'.repeat(501) }, false],
])('canSubmit: %s', (_, change, expected) => {
  expect(canSubmit({ ...form, ...change })).toBe(expected)
})

test('a report carries only what there is to say', () => {
  const bare = planReportBlock({ ...form, details: '   ' }, { roomId: '' })
  expect(bare).toEqual({ kind: 'report', input: { reason: 'harassment', block: false } })
  const full = planReportBlock(
    { ...form, block: true, details: ' He shouted. ' },
    { source: 'group_chat', roomId: 'r1' },
  )
  expect(full).toEqual({
    kind: 'report',
    input: {
      reason: 'harassment',
      block: true,
      details: 'He shouted.',
      source: 'group_chat',
      room_id: 'r1',
    },
  })
})

const both: ReportPlan = { kind: 'report', input: { reason: 'other', block: true } }
const reportOnly: ReportPlan = { kind: 'report', input: { reason: 'other', block: false } }
const refusal = (body: object) => new ApiError(409, 'already_reported', undefined, undefined, body)

test.each([
  ['block and report: one call does both', both, {}, 'reported', true],
  ['the server knows better whether it blocked', both, { blocked: false }, 'reported', false],
  ['reported before', reportOnly, refusal({ blocked: true }), 'already_reported', false],
  ['reported before, and now to be blocked', both, refusal({ blocked: true }), 'already_reported', true],
])('runReportBlock: %s', async (_, plan, answer, notice, blocked) => {
  const calls = {
    report: vi.fn(async () => {
      if (answer instanceof ApiError) throw answer
      return answer
    }),
    block: vi.fn(),
  }
  const outcome = await runReportBlock(plan, 'u1', calls)
  expect([outcomeNotice(outcome), outcome.blocked]).toEqual([notice, blocked])
  expect(calls.report).toHaveBeenCalledOnce()
  expect(calls.block).toHaveBeenCalledTimes(notice === 'already_reported' && blocked ? 1 : 0)
})

test('who is blocked, wherever that is, is no longer suggested as a friend from the contacts', async () => {
  const match = (id: string) => ({ id, display_name: id, avatar_url: null, friendship: 'none' as const })
  setCachedSuggestions([match('u1'), match('u2')])
  await runReportBlock({ kind: 'block' }, 'u1', { report: vi.fn(), block: vi.fn() })
  expect(getCachedSuggestions()?.map(({ id }) => id)).toEqual(['u2'])
})

test('nobody is blocked by the user who signs in meanwhile', async () => {
  const session = { token: 't', refreshToken: null, expiresAt: Date.now() + 3_600_000 }
  setAuthSession({ ...session, userId: 'noa' })
  const block = vi.fn()
  const report = async () => {
    setAuthSession({ ...session, userId: 'maya' })
    throw refusal({})
  }
  await expect(runReportBlock(both, 'u1', { report, block })).rejects.toThrow('unauthorized')
  expect(block).not.toHaveBeenCalled()
})

test('a refusal of any other kind is no outcome', async () => {
  const failure = new ApiError(429, 'report_limit_reached')
  const calls = { report: () => Promise.reject(failure), block: () => Promise.reject(failure) }
  await expect(runReportBlock(both, 'u1', calls)).rejects.toBe(failure)
  await expect(runReportBlock({ kind: 'block' }, 'u1', calls)).rejects.toBe(failure)
})
