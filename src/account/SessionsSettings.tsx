import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { currentLanguage, useTranslation } from '../i18n/i18n'
import { securityApi } from '../services/api'
import { codeOf } from '../services/client'
import { errorMessage } from '../services/errorMessage'
import type { DeviceSession } from '../services/records/account'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { EmptyState } from '../ui/EmptyState'
import { Glyph } from '../ui/Glyph'
import { IconText } from '../ui/IconText'
import { IpAttribution } from '../ui/IpAttribution'
import { inAppDirection } from '../ui/isolated'
import { Live, useLiveOnceChanged } from '../ui/Live'
import { NotLoaded } from '../ui/NotLoaded'
import { showError } from '../ui/popups'
import { Screen } from '../ui/Screen'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'
import { useLoaded } from '../ui/useLoaded'
import { useRefresh } from '../ui/useRefresh'
import { useTwoTaps } from '../ui/useTwoTap'
import { formatSessionTime, placeLabel, platformIcon, sortSessions } from './deviceSessions'
import { useSession } from './session'
import { isStepUpCancelled } from './stepUp'

const EVERYWHERE = 'all'

export function SessionsSettings() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { signOutEverywhere } = useSession()
  const { reply, error, load } = useLoaded(securityApi.sessions)
  const { asked, press } = useTwoTaps<string>()
  const [signedOut, setSignedOut] = useState<string[]>([]) // a list that is on its way may still hold them

  const signOut = async (id: string) => {
    setSignedOut(now => [...now, id])
    try {
      await securityApi.revokeSession(id)
    } catch (failure) {
      if (codeOf(failure) !== 'session_not_found') {
        setSignedOut(now => now.filter(one => one !== id))
        showError(errorMessage(t, failure))
      }
      await load()
    }
  }

  const leave = useGuarded(async () => {
    try {
      await signOutEverywhere()
    } catch (failure) {
      if (!isStepUpCancelled(failure)) showError(errorMessage(t, failure))
    }
  })

  const leaveLabel = t(asked === EVERYWHERE ? 'sessions.allConfirm' : 'sessions.allTitle')
  const live = useLiveOnceChanged(leaveLabel)

  const shown = reply && sortSessions(reply.sessions ?? []).filter(({ id }) => !signedOut.includes(id))
  return (
    <Screen scroll {...useRefresh(load)}>
      <Text style={styles.hint}>{t('sessions.intro')}</Text>
      {shown ? null : <NotLoaded error={error} load={load} />}
      {shown?.length === 0 ? <EmptyState icon="phone-portrait-outline" text={t('sessions.empty')} /> : null}
      {shown?.map(session => (
        <Device
          key={session.id}
          session={session}
          armed={asked === session.id}
          onSignOut={() => press(session.id, () => signOut(session.id))}
        />
      ))}

      <Card>
        <IconText icon="information-circle-outline" style={styles.hint}>
          {t('sessions.tip')}
        </IconText>
      </Card>
      <IpAttribution />
      <Card style={styles.everywhere}>
        <Text role="heading" style={styles.title}>
          {t('sessions.allTitle')}
        </Text>
        <Text style={styles.hint}>{t('sessions.allHint')}</Text>
        <Live aria-live={live}>
          <Button
            variant="danger"
            icon="log-out-outline"
            label={leaveLabel}
            busy={leave.busy}
            onPress={() => press(EVERYWHERE, leave.run)}
          />
        </Live>
      </Card>
    </Screen>
  )
}

function Device({
  session,
  armed,
  onSignOut,
}: {
  session: DeviceSession
  armed: boolean
  onSignOut(): void
}) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const now = new Date()
  const { current, app_version: version } = session
  const name = session.device_name?.trim() || t('sessions.unknownDevice')
  const place = placeLabel(session, currentLanguage())
  const signedIn = formatSessionTime(session.created_at, now)
  const lastActive = formatSessionTime(session.last_seen_at, now)
  const signOutLabel = t(armed ? 'sessions.signOutConfirm' : 'profile.signOut')
  return (
    <Card style={current && styles.current}>
      <View style={styles.heading}>
        <Glyph
          name={platformIcon(session.platform)}
          size={22}
          color={current ? palette.primary : palette.muted}
        />
        <Text style={styles.title}>{name}</Text>
      </View>
      {current ? (
        <IconText icon="checkmark-circle" style={styles.thisDevice}>
          {t('sessions.thisDevice')}
        </IconText>
      ) : null}
      {place ? (
        <IconText icon="location-outline" style={styles.hint}>
          {inAppDirection(place)}
        </IconText>
      ) : null}
      {signedIn ? <Text style={styles.hint}>{t('sessions.signedIn', { date: signedIn })}</Text> : null}
      {lastActive ? <Text style={styles.hint}>{t('sessions.lastActive', { date: lastActive })}</Text> : null}
      {version ? <Text style={styles.hint}>{t('sessions.appVersion', { version })}</Text> : null}
      {current ? null : (
        <View style={styles.signOut}>
          <Button
            variant={armed ? 'danger' : 'dangerOutline'}
            icon="log-out-outline"
            label={signOutLabel}
            accessibilityLabel={`${signOutLabel}: ${name}`}
            onPress={onSignOut}
          />
        </View>
      )}
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    current: { borderColor: palette.primary },
    everywhere: { borderColor: palette.danger },
    heading: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    hint: { color: palette.muted, fontSize: 14 },
    signOut: { alignItems: 'flex-end' }, // as wide as its words: one stands below each device
    thisDevice: { color: palette.success, fontSize: 13, fontWeight: '600' },
    title: { color: palette.text, flexShrink: 1, fontSize: 16, fontWeight: '700' },
  })
