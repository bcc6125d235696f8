import { type EffectCallback, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { SafetyTipsModal } from '../../account/safety/SafetyTipsModal'
import { type BareKey, useTranslation } from '../../i18n/i18n'
import { rememberMeetupSpot } from '../../location/meetupSpots'
import type { Id, Iso, Point } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'
import { useRealtime } from '../../shell/realtime/realtime'
import { activityTitle } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import type { IconName } from '../../ui/Glyph'
import { IconText } from '../../ui/IconText'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { activityDayKey, joinGate, useActivityLimits } from '../days/dayLimits'
import { useScreenClock } from '../days/useScreenClock'
import { ConflictReplaceModal } from './ConflictReplaceModal'
import { conflictWhen } from './conflicts'
import { FarJoinModal } from './FarJoinModal'
import { TravelModeModal } from './TravelModeModal'
import { type JoinStep, useJoinRoad } from './useJoinRoad'
import { useWaitlist } from './useWaitlist'

export interface JoinButtonProps {
  intentId: Id
  /** Where people meet, for as long as the activity lasts; not known from a link. */
  spot?: Point & { expiresAt: Iso }
  /** Absent: it runs now. */
  startsAt?: Iso | null
  title?: string
  /** How far the way is, is measured to here. */
  place?: Point | null
  full?: boolean
  /** What `full` comes from. A new one outdates what the server has said of the places since the last. */
  record?: object
  /** Runs while the user is on the way in. The windows on it would close with the button. */
  onJoining?: EffectCallback
}

/** What a request has come to, where there is nothing to press. */
const OUTCOMES: Partial<Record<JoinRequest['status'], { label: BareKey; icon: IconName }>> = {
  declined: { label: 'join.declined', icon: 'close-circle-outline' },
  full: { label: 'join.full', icon: 'people-outline' },
  pending: { label: 'join.pending', icon: 'hourglass-outline' },
  removed: { label: 'join.removed', icon: 'close-circle-outline' },
}

/** Asks for a place in somebody else's activity, and says what has become of it. */
export function JoinButton({
  intentId,
  spot,
  startsAt = null,
  title = '',
  place,
  full = false,
  record,
  onJoining,
}: JoinButtonProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const clock = useScreenClock()
  const limits = useActivityLimits()
  const outgoing = useRealtime().outgoingFor(intentId)
  const waitlist = useWaitlist(intentId, { full, record, status: outgoing?.status })
  const request = outgoing?.status === 'full' ? null : outgoing // it has ended without an answer
  const road = useJoinRoad({ intentId, request, target: place ?? spot, onFull: waitlist.noteFull })
  useRememberedSpot(intentId, outgoing !== null, spot)
  useEffect(() => (road.busy ? onJoining?.() : undefined), [road.busy, onJoining])

  const mayAsk = !request || request.status === 'cancelled'
  const day = activityDayKey({ starts_at: startsAt }, clock.getTime())
  if (mayAsk && !road.busy && joinGate(limits, request?.status, day) === 'limit_reached') {
    return <Pill icon="lock-closed-outline">{t('limits.dayJoined')}</Pill>
  }

  const status = waitlist.isFull ? outgoing?.status : request?.status
  const outcome = status && OUTCOMES[status]
  const { waiting } = waitlist
  return (
    <View style={styles.place}>
      {outcome ? (
        <Pill icon={outcome.icon}>{t(outcome.label)}</Pill>
      ) : (
        <Button
          label={t(status === 'accepted' ? 'join.openChat' : 'join.ask')}
          busy={road.busy && !road.step}
          onPress={road.join}
        />
      )}
      {waiting ? (
        <View style={styles.waitlist}>
          <Text style={styles.waitlistText}>
            {waiting.position === null
              ? t('waitlist.full')
              : t('waitlist.position', { position: waiting.position })}
          </Text>
          <View style={styles.link}>
            <TextButton
              label={t(waiting.position === null ? 'waitlist.join' : 'waitlist.leave')}
              disabled={waitlist.busy}
              onPress={waiting.position === null ? waitlist.join : waitlist.leave}
            />
          </View>
        </View>
      ) : null}
      <JoinQuestions
        step={road.step}
        incoming={{
          title,
          when: spot ? conflictWhen({ starts_at: startsAt, expires_at: spot.expiresAt }, new Date()) : '',
        }}
      />
    </View>
  )
}

function Pill({ icon, children }: { icon: IconName; children: string }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <IconText icon={icon} style={styles.pillText} containerStyle={styles.pill}>
      {children}
    </IconText>
  )
}

function JoinQuestions({
  step,
  incoming,
}: {
  step: JoinStep | null
  incoming: { title: string; when: string }
}) {
  const { t } = useTranslation()
  switch (step?.kind) {
    case 'tips':
      return <SafetyTipsModal visible onDone={step.answer} />
    case 'far':
      return (
        <FarJoinModal km={step.km} onConfirm={() => step.answer(true)} onCancel={() => step.answer(false)} />
      )
    case 'travel':
      return (
        <TravelModeModal initial={step.initial} onConfirm={step.answer} onCancel={() => step.answer(null)} />
      )
    case 'swap': {
      const { conflict, sending, answer } = step
      const existing = {
        role: conflict.role,
        title: activityTitle(t, conflict),
        when: conflictWhen(conflict, new Date()),
      }
      return (
        <ConflictReplaceModal
          action="join"
          existing={existing}
          incoming={incoming}
          busy={sending}
          onKeep={() => answer(false)}
          onReplace={() => answer(true)}
        />
      )
    }
    default:
      return null
  }
}

/** An accepted request doesn't say where people meet: whoever has seen it keeps it. */
function useRememberedSpot(intentId: Id, asked: boolean, spot: JoinButtonProps['spot']): void {
  const { lat, lng, expiresAt } = spot ?? {}
  useEffect(() => {
    if (!asked || lat === undefined || lng === undefined || expiresAt === undefined) return
    rememberMeetupSpot(intentId, { lat, lng }, expiresAt)
  }, [asked, intentId, lat, lng, expiresAt])
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    link: { marginHorizontal: -spacing.md }, // it begins where the text above it does
    pill: {
      alignSelf: 'flex-start',
      borderColor: palette.border,
      borderRadius: 20,
      borderWidth: 1,
      maxWidth: '100%',
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    pillText: { color: palette.muted, fontSize: 14 },
    place: { gap: spacing.xs },
    waitlist: { alignItems: 'center', columnGap: spacing.md, flexDirection: 'row', flexWrap: 'wrap' },
    waitlistText: { color: palette.muted, fontSize: 14 },
  })
