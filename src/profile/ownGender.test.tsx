import { act, useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { profileApi } from '../services/api'
import type { UserProfile } from '../services/records/profile'
import { runResets } from '../services/resets'
import { updateProfile, useOwnGender } from './ownGender'

vi.mock('../platform/log')
vi.mock('../ui/useFresh', () => ({ useFresh: (load: () => void) => useEffect(load, [load]) }))
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

function Reader() {
  const gender = useOwnGender()
  return gender === undefined ? 'unknown' : (gender ?? 'none')
}

/** What so many screens show that open at once. */
async function open(count = 1): Promise<string | null> {
  const place = document.createElement('div')
  const root = createRoot(place)
  await act(async () => root.render(Array.from({ length: count }, (_, i) => <Reader key={i} />)))
  const text = place.textContent
  await act(async () => root.unmount())
  return text
}

test('the own gender is asked for once, until a call fails or somebody else signs in', async () => {
  const me = vi.spyOn(profileApi, 'me')
  me.mockRejectedValueOnce(new Error('offline'))
  expect(await open()).toBe('unknown')
  me.mockResolvedValue({ gender: 'female' } as UserProfile)
  expect(await open(2)).toBe('femalefemale')
  expect(await open()).toBe('female')
  expect(me).toHaveBeenCalledTimes(2)

  runResets()
  me.mockResolvedValue({} as UserProfile)
  expect(await open()).toBe('none')
  expect(await open()).toBe('none')
  expect(me).toHaveBeenCalledTimes(3)
})

test('a profile that was asked for before a sign-out is nobody else’s', async () => {
  runResets()
  let arrive: (profile: UserProfile) => void = () => undefined
  const me = vi.spyOn(profileApi, 'me').mockReturnValueOnce(
    new Promise(resolve => {
      arrive = resolve
    }),
  )
  await open()
  runResets()
  arrive({ gender: 'male' } as UserProfile)
  me.mockResolvedValue({ gender: 'female' } as UserProfile)
  expect(await open()).toBe('female')
})

test('a gender that is added counts once it is saved, also for who asked meanwhile', async () => {
  runResets()
  vi.spyOn(profileApi, 'me').mockResolvedValue({ gender: null } as UserProfile)
  const update = vi.spyOn(profileApi, 'update').mockImplementationOnce(async () => {
    expect(await open()).toBe('none')
    return { gender: 'male' } as UserProfile
  })
  await updateProfile({ gender: 'male' })
  expect(await open()).toBe('male')

  update.mockRejectedValueOnce(new Error('offline'))
  await expect(updateProfile({ gender: 'female' })).rejects.toThrow()
  expect(await open()).toBe('male')
})
