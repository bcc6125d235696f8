import { router } from 'expo-router'
import { useCallback, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useRequiredSession } from '../account/session'
import { useTranslation } from '../i18n/i18n'
import { friendsApi, profileApi } from '../services/api'
import { smsVerificationOffered, useAppConfig } from '../services/appConfig'
import { errorMessage } from '../services/errorMessage'
import type { Interest, TagKind, UserProfile } from '../services/records/profile'
import { Avatar } from '../ui/Avatar'
import { Card } from '../ui/Card'
import { GlowIcon } from '../ui/GlowIcon'
import { Glyph } from '../ui/Glyph'
import { IconText } from '../ui/IconText'
import { LoadErrorState } from '../ui/LoadErrorState'
import { RowButton } from '../ui/RowButton'
import { Screen } from '../ui/Screen'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../ui/theme'
import { useFresh } from '../ui/useFresh'
import { useRefresh } from '../ui/useRefresh'
import { useRuns } from '../ui/useRuns'
import { loadInterests } from './interests/interestLists'
import { ProfileTagsCard } from './interests/ProfileTagsCard'
import { PhoneVerifyModal } from './PhoneVerifyModal'
import { ProfileStats } from './ProfileStats'
import { ThemeSelector } from './ThemeSelector'

const LISTED = ['activity', 'topic_love'] as const satisfies TagKind[]

export function Profile() {
  const { t } = useTranslation()
  const beginProfile = useRuns()
  const beginRest = useRuns()
  const offersVerification = smsVerificationOffered(useAppConfig())
  const [profile, setProfile] = useState<UserProfile | null>(null)
  const [error, setError] = useState('')
  const [hasPhone, setHasPhone] = useState<boolean>()
  const [lists, setLists] = useState<Partial<Record<TagKind, Interest[]>>>({})
  const [verifying, setVerifying] = useState(false)

  const loadProfile = useCallback(async () => {
    const isNewest = beginProfile()
    try {
      const reply = await profileApi.me()
      if (!isNewest()) return
      setProfile(reply)
      setError('')
    } catch (failure) {
      if (isNewest()) setError(errorMessage(t, failure))
    }
  }, [beginProfile, t])

  const setList = useCallback(
    (kind: TagKind, tags: Interest[]) => setLists(latest => ({ ...latest, [kind]: tags })),
    [],
  )

  useFresh(
    useCallback(() => {
      const isNewest = beginRest()
      const quietly = <T,>(call: Promise<T>, show: (reply: T) => void) => {
        call.then(
          reply => {
            if (isNewest()) show(reply)
          },
          () => undefined, // what is shown stays
        )
      }
      void loadProfile()
      quietly(friendsApi.phone(), ({ has_phone, phone }) => setHasPhone(has_phone ?? Boolean(phone)))
      for (const kind of LISTED) quietly(loadInterests(kind), tags => setList(kind, tags))
    }, [beginRest, loadProfile, setList]),
  )

  const verified = () => {
    setVerifying(false)
    setHasPhone(true)
    void loadProfile()
  }
  const card = (kind: TagKind, href: '/settings/activities' | '/settings/topics-love') => (
    <ProfileTagsCard
      kind={kind}
      href={href}
      tags={lists[kind] ?? []}
      loaded={lists[kind] !== undefined}
      onChange={tags => setList(kind, tags)}
    />
  )

  return (
    <Screen scroll title={t('profile.title')} {...useRefresh(loadProfile)}>
      {!profile && error ? <LoadErrorState message={error} onRetry={loadProfile} /> : null}
      <Header
        profile={profile}
        hasPhone={hasPhone}
        onVerify={offersVerification ? () => setVerifying(true) : undefined}
      />
      <ProfileStats />
      {card('activity', '/settings/activities')}
      {card('topic_love', '/settings/topics-love')}
      <Card rows>
        <RowButton
          icon="shield-checkmark-outline"
          label={t('profile.avoidTopics.open')}
          hint={t('profile.avoidTopics.hint')}
          href="/settings/topics-to-avoid"
        />
        <RowButton
          icon="people-outline"
          label={t('friendGroups.open')}
          hint={t('friendGroups.openHint')}
          href="/settings/friend-groups"
        />
        <RowButton
          icon="ban-outline"
          tone="danger"
          label={t('blockedScreen.open')}
          hint={t('blockedScreen.openHint')}
          href="/settings/blocked"
        />
      </Card>
      <ThemeSelector />
      <PhoneVerifyModal
        visible={verifying && offersVerification}
        onClose={() => setVerifying(false)}
        onVerified={verified}
      />
    </Screen>
  )
}

interface HeaderProps {
  profile: UserProfile | null
  /** Undefined: not known yet. */
  hasPhone?: boolean
  /** Absent: phones can't be verified at the moment. */
  onVerify?: () => void
}

function Header({ profile, hasPhone, onVerify }: HeaderProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { email } = useRequiredSession()
  const isVerified = profile?.is_phone_verified === true
  const offer = isVerified ? hasPhone === false && 'verified.addPhone' : profile && 'verified.verifyNow'
  return (
    <View style={styles.header}>
      <Pressable
        role="button"
        aria-label={t('profileEdit.open')}
        onPress={() => router.navigate('/profile-edit')}
        style={({ pressed }) => pressed && styles.pressed}
      >
        <Avatar uri={profile?.avatar_url} name={profile?.display_name} size={72} />
        <View style={styles.badge}>
          <GlowIcon name="person-outline" size="xs" variant="filled" />
        </View>
      </Pressable>
      <View style={styles.about}>
        {profile ? (
          <Text role="heading" style={styles.name}>
            {[profile.display_name, profile.last_name].filter(Boolean).join(' ')}
          </Text>
        ) : null}
        {profile?.name_pending_review ? (
          <Text style={styles.note}>{t('profile.namePendingReview')}</Text>
        ) : null}
        {isVerified ? (
          <IconText
            icon="checkmark-circle"
            iconColor={palette.success}
            style={styles.verified}
            containerStyle={styles.pill}
          >
            {t('verified.badge')}
          </IconText>
        ) : null}
        {offer && onVerify ? <VerifyLink label={t(offer)} onPress={onVerify} /> : null}
        {email ? <Text style={styles.note}>{email}</Text> : null}
        {profile?.phone ? (
          <View accessible aria-label={`${t('profilePhone.label')}: ${profile.phone}`} style={styles.line}>
            <Glyph name="call-outline" size={15} color={palette.muted} />
            <Text style={[styles.note, styles.number]}>{profile.phone}</Text>
          </View>
        ) : null}
      </View>
    </View>
  )
}

function VerifyLink({ label, onPress }: { label: string; onPress(): void }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.line, styles.verify, pressed && styles.pressed]}
    >
      <GlowIcon name="phone-portrait-outline" size="xs" />
      <Text style={styles.link}>{label}</Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    // each line as wide as its text, so that a Latin name stays beside the photo in Hebrew too
    about: { alignItems: 'flex-start', flex: 1, gap: spacing.xs },
    badge: { bottom: -4, end: -4, position: 'absolute' },
    header: { alignItems: 'center', flexDirection: 'row', gap: spacing.md },
    line: { alignItems: 'center', flexDirection: 'row', gap: 6 },
    link: { color: palette.primary, flexShrink: 1, fontSize: 14, fontWeight: '600' },
    name: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: textStart },
    note: { color: palette.muted, fontSize: 14, maxWidth: '100%', textAlign: textStart },
    number: { writingDirection: 'ltr' },
    pill: {
      alignSelf: 'flex-start',
      backgroundColor: palette.successBg,
      borderRadius: 999,
      paddingHorizontal: spacing.sm,
      paddingVertical: 2,
    },
    pressed: { opacity: 0.6 },
    verified: { color: palette.text, fontSize: 13, fontWeight: '600' },
    verify: { minHeight: 44 },
  })
