import { useState } from 'react'
import { isStepUpCancelled, withStepUp } from '../account/stepUp'
import { useTranslation } from '../i18n/i18n'
import { friendsApi } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import { sessionGuard } from '../services/sessionGuard'
import { showError } from '../ui/popups'
import { useGuarded } from '../ui/useGuarded'
import { confirmCode, phoneAuthError, sendCode } from './phoneAuth'
import { deviceDialCode, toE164 } from './phoneNumbers'

function isFromService(error: unknown): boolean {
  return String(Object(error).code).startsWith('auth/')
}

/** A number, then the code sent to it. */
export function usePhoneVerification(onVerified: () => void) {
  const { t } = useTranslation()
  const [step, setStep] = useState<'phone' | 'code'>('phone')
  const [number, setNumber] = useState('')
  const [code, setCode] = useState('')
  const e164 = toE164(number, deviceDialCode())

  const send = useGuarded(async () => {
    if (!e164) {
      showError(t('phoneVerify.errors.invalid_phone'))
      return
    }
    try {
      await sendCode(e164)
      setStep('code')
    } catch (error) {
      showError(t(`phoneVerify.errors.${phoneAuthError(error)}`))
    }
  })

  const verify = useGuarded(async () => {
    const isMine = sessionGuard()
    try {
      const token = await confirmCode(code)
      if (!isMine()) return
      await withStepUp(() => friendsApi.verifyPhone(token))
    } catch (error) {
      if (isStepUpCancelled(error) || !isMine()) return
      showError(
        isFromService(error) ? t(`phoneVerify.errors.${phoneAuthError(error)}`) : errorMessage(t, error),
      )
      return
    }
    onVerified()
  })

  return { step, number, setNumber, e164, code, setCode, send, verify, changeNumber: () => setStep('phone') }
}
