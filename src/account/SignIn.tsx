import { useTranslation } from '../i18n/i18n'
import { isDevelopment } from '../platform/build'
import { restart } from '../platform/direction'
import { setSecureItem } from '../platform/secureStorage'
import { apiBaseUrl } from '../services/baseUrl'
import type { SignInReply } from '../services/records/account'
import { Button } from '../ui/Button'
import { Screen } from '../ui/Screen'

const SAMPLE_PEOPLE = ['host', 'guest', 'stranger', 'newcomer']

async function signInAs(user: string): Promise<void> {
  const reply = await fetch(`${apiBaseUrl()}/__dev/sign-in`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ user }),
  })
  const signedIn: SignInReply = await reply.json()
  const session = {
    userId: signedIn.user_id,
    email: signedIn.email ?? '',
    token: signedIn.token,
    expiresAt: Date.now() + signedIn.expires_in * 1000,
    refreshToken: signedIn.refresh_token || null,
  }
  await setSecureItem('mevra.auth.session', JSON.stringify(session))
  await restart('Signed in')
}

export function SignIn() {
  const { t } = useTranslation()
  return (
    <Screen title={t('onboarding.signIn.title')}>
      {isDevelopment
        ? SAMPLE_PEOPLE.map(user => <Button key={user} label={user} onPress={() => signInAs(user)} />)
        : null}
    </Screen>
  )
}
