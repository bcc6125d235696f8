import { beforeEach, expect, test, vi } from 'vitest'

const start = async () => {
  vi.resetModules()
  return import('./hook')
}

beforeEach(() => {
  localStorage.clear()
  globalThis.__platformPreset = undefined
})

test('what was set outlives a restart, over the preset that comes again', async () => {
  globalThis.__platformPreset = { localAuth: { answers: ['lockout'], level: 1 } }
  const first = await start()
  expect(first.settingsOf('localAuth')).toEqual({
    hardware: true,
    enrolled: true,
    level: 1,
    answers: ['lockout'],
  })
  first.setSettings('localAuth', { answers: [] })
  const second = await start()
  expect(second.settingsOf('localAuth')).toMatchObject({ level: 1, answers: [] })
  localStorage.clear()
  expect((await start()).settingsOf('localAuth').answers).toEqual(['lockout'])
})

test('the app does not find the hook or its secrets among its own keys', async () => {
  ;(await start()).setSettings('share', { fails: true })
  const { setSecureItem } = await import('./secureStorage')
  await setSecureItem('session', 'secret')
  const { storage } = await import('./storage')
  await storage.set('mevra.theme', 'dark')
  expect(await storage.keys()).toEqual(['mevra.theme'])
})

test('a permission is asked for once, and only while it can be', async () => {
  const hook = await start()
  const asked = vi.fn()
  hook.onSettings('location', asked)
  expect(hook.askGrant('location', 'permission')).toEqual({ granted: true, canAskAgain: true })
  hook.askGrant('location', 'permission')
  expect(asked).toHaveBeenCalledTimes(1)

  globalThis.__platform.set('camera', { camera: { granted: false, canAskAgain: false, answer: true } })
  expect(hook.askGrant('camera', 'camera')).toEqual({ granted: false, canAskAgain: false })
})

test('a loader gives null for what the build lacks, and keeps its answer', async () => {
  globalThis.__platformPreset = { build: { lacks: ['clipboard'] } }
  const hook = await start()
  const { loadClipboard } = await import('./clipboard')
  const { loadNetwork } = await import('./network')
  expect(loadClipboard()).toBeNull()
  expect(loadNetwork()).not.toBeNull()
  hook.setSettings('build', { lacks: ['network'] })
  expect(loadClipboard()).toBeNull()
  expect(loadNetwork()).not.toBeNull()
})

test('a watch follows the phone, and waits while it has no position', async () => {
  const hook = await start()
  const { currentFix, watchFix } = await import('./location')
  await expect(currentFix('high')).rejects.toThrow('permission')
  hook.askGrant('location', 'permission')

  hook.setSettings('location', { fix: null })
  const found = currentFix('high')
  const seen: number[] = []
  const stop = await watchFix({ accuracy: 'high', intervalMs: 0, distanceM: 0 }, ({ lat }) => seen.push(lat))
  const fix = { lng: 35, accuracy: 5, timestamp: null, mocked: false }
  hook.setSettings('location', { fix: { lat: 32, ...fix } })
  expect(await found).toMatchObject({ lat: 32 })
  stop()
  hook.setSettings('location', { fix: { lat: 33, ...fix } })
  expect(seen).toEqual([32])
})
