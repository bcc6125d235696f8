import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '../../platform/storage'

async function fresh() {
  vi.resetModules() // as after a restart of the app
  return import('./sharePromptPref')
}

beforeEach(() => localStorage.clear())

test('"never" outlives a restart, for this user alone; "ask" leaves nothing behind', async () => {
  const first = await fresh()
  await first.setSharePromptPref('a', 'never')
  const later = await fresh()
  expect([await later.loadSharePromptPref('a'), await later.loadSharePromptPref('b')]).toEqual([
    'never',
    'ask',
  ])
  await later.setSharePromptPref('a', 'ask')
  expect(await storage.keys()).toEqual([])
})

test('a choice made while the stored one is read wins', async () => {
  await storage.set('mevra.sharePrompt:a', 'never')
  const { loadSharePromptPref, setSharePromptPref, sharePromptPref } = await fresh()
  const loading = loadSharePromptPref('a')
  void setSharePromptPref('a', 'ask')
  await loading
  expect(sharePromptPref('a')).toBe('ask')
})

test('the way through the prompt', async () => {
  const { nextSharePromptStep } = await fresh()
  expect(nextSharePromptStep('ask', 'yes')).toEqual({ step: 'share' })
  expect(nextSharePromptStep('ask', 'no')).toEqual({ step: 'future' })
  expect(nextSharePromptStep('future', 'keep_asking')).toEqual({ step: 'closed', store: 'ask' })
  expect(nextSharePromptStep('future', 'stop_asking')).toEqual({ step: 'off', store: 'never' })
  expect(nextSharePromptStep('future', 'dismiss')).toEqual({ step: 'closed' })
  expect(nextSharePromptStep('share', 'no')).toEqual({ step: 'share' })
})

test('what waits for its approval is not offered', async () => {
  const { shouldOfferShare } = await fresh()
  expect(shouldOfferShare('ask', { moderation: { status: 'pending_review' } })).toBe(false)
  expect(shouldOfferShare('ask', { moderation: { status: 'approved' } })).toBe(true)
  expect(shouldOfferShare('never', { moderation: { status: 'approved' } })).toBe(false)
  expect(shouldOfferShare('ask', null)).toBe(false)
})
