import { Redirect, router, useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { dayText } from '../../i18n/dates'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import { isDevelopment } from '../../platform/build'
import { api, track } from '../../services/api'
import { labLinkVisible, useLabLinkFlag } from '../../services/appConfig'
import { ApiError } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import { LAB_ENABLED } from '../../services/serverOverride'
import { sessionGuard } from '../../services/sessionGuard'
import { Button } from '../../ui/Button'
import { ErrorBanner } from '../../ui/ErrorBanner'
import { IconText } from '../../ui/IconText'
import { showError } from '../../ui/popups'
import { Screen } from '../../ui/Screen'
import { Text } from '../../ui/Text'
import { TextField } from '../../ui/TextField'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { emailFromIdToken } from '../consentMemory'
import { useDeletionNotice } from '../deletion'
import { useSession } from '../session'
import { TermsModal } from '../TermsModal'
import { agreeFor } from './agreement'
import { emailAddress, filterEmailInput, isEmailAddress } from './emailInput'
import { GoogleSignInButton, googleSignInAvailable } from './GoogleSignInButton'
import { InviteTeaser } from './InviteTeaser'
import { openingAfter } from './openingTimes'
import { SamplePeople } from './SamplePeople'
import { SignInLanguageSwitch } from './SignInLanguageSwitch'
import { SuspendedAccountModal } from './SuspendedAccountModal'
import { type Suspension, suspensionFrom } from './suspension'
import { useConsent } from './useConsent'

export function SignIn() {
  const { pending } = useSession()
  return pending ? <Redirect href="/profile-setup" /> : <WaysIn />
}

function WaysIn() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { completeSignIn } = useSession()
  const consent = useConsent()
  const isFocused = useIsFocused()
  const { scheduledAt } = useDeletionNotice()
  const labLink = useLabLinkFlag(LAB_ENABLED)
  const [isEmailOpen, setIsEmailOpen] = useState(!googleSignInAvailable)
  const [email, setEmail] = useState('')
  const [suspension, setSuspension] = useState<Suspension | null>(null)
  useEffect(() => track('onboarding.sign_in_shown'), [])

  const signInWithGoogle = useGuarded(async (idToken: string) => {
    const again = () => void signInWithGoogle.run(idToken)
    if (!(await consent.ensure(emailFromIdToken(idToken), again))) return
    const isMine = sessionGuard()
    try {
      const reply = await api.signInWithGoogle(idToken)
      if (isMine()) await completeSignIn(reply) // else somebody else has signed in meanwhile
    } catch (error) {
      const refused = suspensionFrom(error)
      if (!isMine()) return
      if (refused) setSuspension(refused)
      else showError(errorMessage(t, error))
    }
  })

  const link = (label: string, href: '/legal/terms' | '/legal/privacy') => (
    <Text role="link" style={styles.link} onPress={() => router.navigate(href)}>
      {label}
    </Text>
  )
  return (
    <Screen scroll title={t('onboarding.signIn.title')} subtitle={t('onboarding.signIn.subtitle')}>
      <SignInLanguageSwitch />
      <InviteTeaser />
      {scheduledAt ? (
        <ErrorBanner
          tone="info"
          message={t('account.delete.scheduledNotice', { date: dayText(scheduledAt) })}
        />
      ) : null}
      {consent.termsChanged ? <ErrorBanner tone="info" message={t('legal.reauth.notice')} /> : null}
      <TermsModal
        visible={isFocused && consent.isMissing}
        updated={consent.termsChanged}
        onAccept={consent.accept}
      />
      {consent.isGiven ? (
        <View style={styles.accepted}>
          <Text style={styles.note}>{t('legal.modal.accepted')}</Text>
          <View style={styles.links}>
            {link(t('legal.links.terms'), '/legal/terms')}
            {link(t('legal.links.privacy'), '/legal/privacy')}
          </View>
        </View>
      ) : null}
      {googleSignInAvailable ? (
        <>
          <GoogleSignInButton
            onIdToken={signInWithGoogle.run}
            onError={code => showError(errorMessage(t, new ApiError(0, code)))}
            disabled={signInWithGoogle.busy}
            blocked={!consent.isGiven}
            onBlocked={() => showError(t('onboarding.signIn.consentFirst'))}
          />
          {signInWithGoogle.busy ? (
            <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
          ) : null}
          <View style={styles.divider}>
            <View style={styles.line} />
            <Text style={styles.note}>{t('onboarding.signIn.or')}</Text>
            <View style={styles.line} />
          </View>
          <Pressable
            role="button"
            aria-label={t('onboarding.signIn.emailToggle')}
            aria-expanded={isEmailOpen}
            onPress={() => setIsEmailOpen(!isEmailOpen)}
            style={styles.toggle}
          >
            <Text style={styles.toggleText}>{t('onboarding.signIn.emailToggle')}</Text>
            <Text style={styles.toggleText}>{isEmailOpen ? '▴' : '▾'}</Text>
          </Pressable>
        </>
      ) : null}
      {isEmailOpen ? <ByEmail consent={consent} text={email} onText={setEmail} /> : null}
      <SuspendedAccountModal suspension={suspension} onClose={() => setSuspension(null)} />
      {labLinkVisible(LAB_ENABLED, labLink) ? (
        <Pressable
          role="link"
          aria-label={t('lab.title')}
          onPress={() => router.navigate('/settings/lab')}
          style={styles.lab}
        >
          <IconText icon="flask-outline" style={styles.note}>
            {t('lab.title')}
          </IconText>
        </Pressable>
      ) : null}
      {isDevelopment ? <SamplePeople /> : null}
    </Screen>
  )
}

interface ByEmailProps {
  consent: ReturnType<typeof useConsent>
  text: string
  onText(text: string): void
}

function ByEmail({ consent, text, onText }: ByEmailProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [hasForeign, setHasForeign] = useState(false)
  const [touched, setTouched] = useState(false)
  const begin = useRuns()
  const address = emailAddress(text)
  const isValid = isEmailAddress(address)

  const send = useGuarded(async () => {
    if (!isValid || !(await consent.ensure(address, () => void send.run()))) return
    const isHere = begin()
    const opening = await api.requestEmailOtp(address, currentLanguage()).then(
      reply => ({ resendIn: String(reply.resend_in) }),
      error => {
        const instead = openingAfter(error, Date.now())
        if (!instead) showError(errorMessage(t, error))
        return instead
      },
    )
    if (!opening || !isHere()) return
    agreeFor(address)
    router.push({ pathname: '/verify', params: { email: address, ...opening } })
  })

  const change = (typed: string) => {
    begin() // a code that is on its way goes to another address
    const { value, dropped } = filterEmailInput(typed)
    onText(value)
    setHasForeign(dropped || (hasForeign && value !== ''))
  }

  const isWrong = touched && text !== '' && !isValid
  return (
    <>
      <TextField
        label={t('onboarding.signIn.emailLabel')}
        placeholder={t('onboarding.signIn.emailPlaceholder')}
        value={text}
        onChangeText={change}
        onBlur={() => setTouched(text !== '')} // not for who has only passed by, and would hear of it while typing
        onSubmitEditing={send.run}
        inputMode="email"
        autoComplete="email"
        autoCapitalize="none"
        autoCorrect={false}
        ltr
        error={
          hasForeign
            ? t('onboarding.signIn.emailEnglishOnly')
            : isWrong && t('onboarding.signIn.emailInvalid')
        }
      />
      <Text style={styles.note}>{t('onboarding.signIn.emailHint')}</Text>
      <Button
        label={t(send.busy ? 'common.loading' : 'onboarding.signIn.sendCode')}
        disabled={!isValid || !consent.isGiven || send.busy}
        onPress={send.run}
      />
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    accepted: { alignItems: 'center', columnGap: spacing.md, flexDirection: 'row', flexWrap: 'wrap' },
    divider: { alignItems: 'center', flexDirection: 'row', gap: spacing.md },
    lab: { alignSelf: 'center', justifyContent: 'center', minHeight: 44 },
    line: { backgroundColor: palette.border, flex: 1, height: 1 },
    link: {
      color: palette.primary,
      fontSize: 14,
      maxWidth: '100%',
      paddingVertical: 14,
      textDecorationLine: 'underline',
    },
    links: { columnGap: spacing.md, flexDirection: 'row', flexWrap: 'wrap', maxWidth: '100%' },
    note: { color: palette.muted, fontSize: 14, textAlign: textStart },
    toggle: {
      alignItems: 'center',
      flexDirection: 'row',
      gap: spacing.sm,
      justifyContent: 'center',
      minHeight: 44,
    },
    toggleText: { color: palette.primary, fontSize: 16, fontWeight: '600' },
  })
