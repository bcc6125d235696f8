import { act } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { StepUpCancelled } from '../account/stepUp'
import { initI18n } from '../i18n/i18n'
import { setSettings } from '../platform/hook'
import { friendsApi } from '../services/api'
import { ApiError } from '../services/client'
import { showError } from '../ui/popups'
import * as phoneAuth from './phoneAuth'
import { usePhoneVerification } from './usePhoneVerification'

vi.mock('../platform/log')
vi.mock('../ui/popups')
vi.mock('./phoneAuth')
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const ofService = Object.assign(new Error('no'), { code: 'auth/invalid-verification-code' })
const verified = vi.fn()
let shown: ReturnType<typeof usePhoneVerification>
let root: Root

function Screen() {
  shown = usePhoneVerification(verified)
  return null
}

beforeEach(async () => {
  vi.clearAllMocks()
  setSettings('locale', { timeZone: 'Asia/Jerusalem', locales: [{ language: 'en', region: 'US' }] })
  await initI18n()
  vi.mocked(phoneAuth.sendCode).mockResolvedValue()
  vi.mocked(phoneAuth.confirmCode).mockResolvedValue('token')
  vi.mocked(phoneAuth.phoneAuthError).mockReturnValue('invalid_code')
  root = createRoot(document.createElement('div'))
  await act(async () => root.render(<Screen />))
  await act(async () => shown.setNumber('050-1234567'))
  await act(() => shown.send.run())
})
afterEach(() => act(async () => root.unmount()))

test('a number, its code, and the token goes to the server', async () => {
  expect(phoneAuth.sendCode).toHaveBeenCalledWith('+972501234567')
  expect(shown.step).toBe('code')
  const verifyPhone = vi.spyOn(friendsApi, 'verifyPhone').mockResolvedValueOnce(null)
  await act(async () => shown.setCode('123456'))
  await act(() => shown.verify.run())
  expect(phoneAuth.confirmCode).toHaveBeenCalledWith('123456')
  expect(verifyPhone).toHaveBeenCalledWith('token')
  expect(verified).toHaveBeenCalledTimes(1)
})

test.each([
  ['a wrong code', ofService, 'Wrong code. Try again.'],
  [
    'a refusal of the server',
    new ApiError(404, 'profile_not_found'),
    "We couldn't find your profile. Please try again.",
  ],
  ['a step-up that the user closed', new StepUpCancelled(), null],
])('%s keeps the code step', async (_, error, message) => {
  vi.mocked(phoneAuth.confirmCode).mockRejectedValueOnce(error)
  await act(() => shown.verify.run())
  expect(verified).not.toHaveBeenCalled()
  expect(shown.step).toBe('code')
  expect(vi.mocked(showError).mock.calls).toEqual(message ? [[message]] : [])
})
