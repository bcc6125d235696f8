import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateText } from '../../i18n/dates'
import { type Translate, useTranslation } from '../../i18n/i18n'
import { activityQrApi } from '../../services/api'
import type { ShareTeaser } from '../../services/records/activities'
import { claimInstallReferrer, onPendingInvite, peekPendingInvite } from '../../shell/invites/pendingInvite'
import { ActivityIcon } from '../../ui/ActivityIcon'
import { activityTitle } from '../../ui/activityTypes'
import { Card } from '../../ui/Card'
import { onComeback } from '../../ui/comeback'
import { GlowIcon } from '../../ui/GlowIcon'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useRuns } from '../../ui/useRuns'

const ICON_SIZE = 44

function useInviteCode(): string | null {
  const [code, setCode] = useState<string | null>(null)
  useEffect(() => {
    let here = true
    void claimInstallReferrer()
      .then(peekPendingInvite)
      .then(waiting => {
        if (here && waiting) setCode(waiting)
      })
    const stop = onPendingInvite(setCode)
    return () => {
      here = false
      stop()
    }
  }, [])
  return code
}

function useTeaser(code: string | null): ShareTeaser | null {
  const begin = useRuns()
  const [teaser, setTeaser] = useState<ShareTeaser | null>(null)
  useEffect(() => {
    const isNewest = begin()
    setTeaser(null)
    if (!code) return
    const ask = () =>
      void activityQrApi.teaser(code).then(
        reply => {
          if (isNewest()) setTeaser(reply.teaser)
        },
        () => undefined, // the invitation stands, whatever it is to
      )
    ask()
    return onComeback(ask)
  }, [begin, code])
  return teaser
}

function startText(t: Translate, startsAt: string | null | undefined): string {
  if (!startsAt) return t('invite.now')
  return dateText(startsAt, {
    weekday: 'short',
    day: 'numeric',
    month: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  })
}

/** What the card says under its heading. */
function describe(t: Translate, teaser: ShareTeaser | null): { title: string; lines: string[] } {
  if (teaser?.state === 'public' && teaser.activity_type) {
    const { activity_type, custom_title, starts_at, spots_left: spots } = teaser
    const lines = [startText(t, starts_at)]
    if (typeof spots === 'number')
      lines.push(spots > 0 ? t('activityPreview.spotsLeft', { count: spots }) : t('activityPreview.full'))
    return { title: activityTitle(t, { activity_type, custom_title }), lines }
  }
  if (teaser?.state === 'private')
    return { title: t('invite.privateTitle'), lines: [t('invite.privateHint')] }
  if (teaser?.state === 'ended') return { title: t('invite.endedTitle'), lines: [t('invite.endedHint')] }
  return { title: t('invite.title'), lines: [] }
}

/** Tells a visitor who came through an invitation what it is to. Without one it draws nothing. */
export function InviteTeaser() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const code = useInviteCode()
  const teaser = useTeaser(code)
  if (!code) return null

  const { title, lines } = describe(t, teaser)
  const activity = teaser?.state === 'public' && teaser.activity_type
  return (
    <Card>
      <Text style={styles.heading}>{t('invite.title')}</Text>
      <View style={styles.row}>
        {activity ? (
          <ActivityIcon activityType={activity} size={ICON_SIZE} />
        ) : (
          <GlowIcon name="mail-open-outline" />
        )}
        <View style={styles.texts}>
          <Text style={styles.title} numberOfLines={2}>
            {title}
          </Text>
          {lines.map(line => (
            <Text key={line} style={styles.line}>
              {line}
            </Text>
          ))}
        </View>
      </View>
      {teaser?.state === 'ended' ? null : <Text style={styles.signIn}>{t('invite.signInToJoin')}</Text>}
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    heading: { color: palette.muted, fontSize: 13, fontWeight: '600', textAlign: textStart },
    line: { color: palette.muted, fontSize: 14, textAlign: textStart },
    row: { alignItems: 'center', flexDirection: 'row', gap: spacing.md },
    signIn: { color: palette.primary, fontSize: 15, fontWeight: '600', textAlign: textStart },
    texts: { alignItems: 'flex-start', flex: 1, gap: 2 }, // beside the icon, also in other letters
    title: { color: palette.text, fontSize: 17, fontWeight: '600', textAlign: textStart },
  })
