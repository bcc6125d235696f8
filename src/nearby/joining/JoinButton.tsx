import { type EffectCallback, type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { SafetyTipsModal } from '../../account/safety/SafetyTipsModal'
import { type BareKey, useTranslation } from '../../i18n/i18n'
import type { Id, Iso, Point } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'
import { useRealtime } from '../../shell/realtime/realtime'
import { activityTitle } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import type { IconName } from '../../ui/Glyph'
import { IconText } from '../../ui/IconText'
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
  /** Roughly where people meet, for as long as the activity lasts; not known from a link. */
  spot?: Point & { expiresAt: Iso }
  /** Absent: it runs now. */
  startsAt?: Iso | null
  title?: string
  /** How far the way is, is measured to here. */
  place?: Point | null
  full?: boolean
  /** What `full` comes from. A new one outdates what the server has said of the places since the last. */
  record?: { max_participants: number }
  /** The server knows of no such activity any more. */
  gone?: boolean
  /** Runs while the user is on the way in. The windows on it would close with the button. Must stay the same function. */
  onJoining?(id: Id): ReturnType<EffectCallback>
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
  gone = false,
  onJoining,
}: JoinButtonProps) {
  const { t } = useTranslation()
  const clock = useScreenClock()
  const limits = useActivityLimits()
  const outgoing = useRealtime().outgoingFor(intentId)
  const waitlist = useWaitlist(intentId, { full, record, status: outgoing?.status })
  const request = outgoing?.status === 'full' ? null : outgoing // it has ended without an answer
  const road = useJoinRoad({ intentId, request, target: place ?? spot, onFull: waitlist.noteFull })
  useEffect(() => (road.busy ? onJoining?.(intentId) : undefined), [road.busy, onJoining, intentId])

  if (gone && !road.busy) return <Outcome icon="close-circle-outline" text={t('errors.intent_not_found')} />

  const mayAsk = !request || request.status === 'cancelled'
  const day = activityDayKey({ starts_at: startsAt }, clock.getTime())
  if (mayAsk && !road.busy && joinGate(limits, request?.status, day) === 'limit_reached') {
    return <Outcome icon="lock-closed-outline" text={t('limits.dayJoined')} />
  }

  const status = waitlist.isFull ? outgoing?.status : request?.status
  const { waiting } = waitlist
  const outcome = () => {
    if (waiting?.position != null) return t('waitlist.position', { position: waiting.position })
    if (status && OUTCOMES[status]) return t(OUTCOMES[status].label)
    return waitlist.isShutOut && !road.busy ? t('waitlist.full') : null
  }
  const told = outcome()
  return (
    <View>
      {told ? (
        <Outcome icon={(status && OUTCOMES[status]?.icon) ?? 'people-outline'} text={told}>
          {waiting ? (
            <TextButton
              label={t(waiting.position === null ? 'waitlist.join' : 'waitlist.leave')}
              disabled={waitlist.busy}
              onPress={waiting.position === null ? waitlist.join : waitlist.leave}
            />
          ) : null}
        </Outcome>
      ) : (
        <Button
          label={t(status === 'accepted' ? 'join.openChat' : 'join.ask')}
          busy={road.busy && !road.step}
          onPress={road.join}
        />
      )}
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

function Outcome({ icon, text, children }: { icon: IconName; text: string; children?: ReactNode }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.outcome}>
      <IconText icon={icon} style={styles.pillText} containerStyle={styles.pill}>
        {text}
      </IconText>
      {children}
    </View>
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

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    outcome: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap' },
    pill: {
      borderColor: palette.border,
      borderRadius: 20,
      borderWidth: 1,
      maxWidth: '100%',
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    pillText: { color: palette.muted, fontSize: 14 },
  })
