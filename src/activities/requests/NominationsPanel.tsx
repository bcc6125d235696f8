import { useCallback, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { nominationsApi } from '../../services/api'
import type { Nomination } from '../../services/records/joining'
import { useRealtime } from '../../shell/realtime/realtime'
import { Answers } from '../../ui/Answers'
import { Avatar } from '../../ui/Avatar'
import { activityTitle } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { IconText } from '../../ui/IconText'
import { inAppDirection } from '../../ui/isolated'
import { showError } from '../../ui/popups'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useFresh } from '../../ui/useFresh'
import { useGuarded } from '../../ui/useGuarded'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { useRuns } from '../../ui/useRuns'
import { nominationError, nominationErrorText } from './nominationRules'

interface Lists {
  to_approve: Nomination[]
  invitations: Nomination[]
}

export interface NominationsPanelProps {
  whenOf(nomination: Nomination): string
  onAnswer(): void
  /** The user has accepted an invitation. */
  onJoined(): void
}

/** Friends whom members would like to bring along, and those who would like to bring the user. */
export function NominationsPanel({ whenOf, onAnswer, onJoined }: NominationsPanelProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { lists, load } = useNominations()
  const [hasClash, setClash] = useState(false)

  const rowProps = {
    whenOf,
    onAnswer,
    onSettled: load,
    onFailed: (error: unknown) => {
      if (nominationError(error) === 'overlap') setClash(true)
      else showError(nominationErrorText(t, error))
    },
  }
  const { to_approve, invitations } = lists
  const untouchable = useRowsMoved([...invitations, ...to_approve].map(({ id }) => id))
  return (
    <>
      {to_approve.length + invitations.length > 0 ? (
        <Card style={[styles.panel, untouchable]}>
          <IconText role="heading" mci="handshake-outline" style={styles.title}>
            {t('nominations.title')}
          </IconText>
          {invitations.map(nomination => (
            <Invitation key={nomination.id} nomination={nomination} onJoined={onJoined} {...rowProps} />
          ))}
          {to_approve.map(nomination => (
            <Proposal key={nomination.id} nomination={nomination} {...rowProps} />
          ))}
        </Card>
      ) : null}
      <Dialog visible={hasClash} title={t('nominations.overlapTitle')} onBack={() => setClash(false)}>
        <Text style={styles.text}>{t('nominations.overlapBody')}</Text>
        <Button label={t('nominations.ok')} onPress={() => setClash(false)} />
      </Dialog>
    </>
  )
}

function useNominations(): { lists: Lists; load(): Promise<void> } {
  const { socket, activitiesVersion } = useRealtime()
  const begin = useRuns()
  const [lists, setLists] = useState<Lists>({ to_approve: [], invitations: [] })
  const load = useCallback(async () => {
    const isNewest = begin()
    const reply = await nominationsApi.list().catch(() => null) // the old lists are better than none
    if (reply && isNewest()) setLists(reply)
  }, [begin])
  // biome-ignore lint/correctness/useExhaustiveDependencies: nobody tells what has come while the connection was lost
  useFresh(useCallback(() => void load(), [load, activitiesVersion]))
  useEffect(() => {
    if (!socket) return
    socket.on('nomination:updated', load)
    return () => void socket.off('nomination:updated', load)
  }, [socket, load])
  return { lists, load }
}

interface RowProps {
  nomination: Nomination
  whenOf(nomination: Nomination): string
  onAnswer(): void
  onSettled(): Promise<void>
  onFailed(error: unknown): void
}

/** One answer at a time for each row, until the lists are there anew. */
function useAnswer({ onAnswer, onSettled, onFailed }: RowProps) {
  return useGuarded(async (give: () => Promise<unknown>) => {
    onAnswer()
    try {
      await give()
    } catch (error) {
      onFailed(error)
    }
    await onSettled()
  })
}

/** A member would like the user to come along, and the host agrees. */
function Invitation({ onJoined, ...row }: RowProps & { onJoined(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const answer = useAnswer(row)
  const { id, nominator, intent } = row.nomination
  const nameOf = ({ display_name }: { display_name?: string | null }) => display_name || t('nearby.anonymous')
  const accept = async () => {
    await nominationsApi.respond(id, 'accept')
    onJoined()
  }
  const invited = t('nominations.invited', { name: nameOf(nominator), activity: activityTitle(t, intent) })
  return (
    <View style={styles.row}>
      <View style={styles.person}>
        <Avatar uri={nominator.avatar_url} name={nominator.display_name} size={40} />
        <Text style={[styles.text, styles.beside]}>{invited}</Text>
      </View>
      <IconText icon="time-outline" style={styles.text}>
        {inAppDirection(
          `${row.whenOf(row.nomination)} · ${t('nominations.host', { name: nameOf(intent.host) })}`,
        )}
      </IconText>
      <Text style={styles.note}>{t('nominations.twoStepNominee')}</Text>
      {intent.full ? <Text style={styles.strong}>{t('nominations.fullApproved')}</Text> : null}
      <Answers
        question={invited}
        disabled={answer.busy}
        yes={{ label: t('nominations.accept'), onPress: () => void answer.run(accept) }}
        no={{
          label: t('nominations.decline'),
          onPress: () => void answer.run(() => nominationsApi.respond(id, 'decline')),
        }}
      />
    </View>
  )
}

/** A member would like to bring a friend to an activity of the user's. */
function Proposal(row: RowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const answer = useAnswer(row)
  const { id, nominator, nominee, intent } = row.nomination
  const nameOf = ({ display_name }: { display_name?: string | null }) => display_name || t('nearby.anonymous')
  const respond = (action: 'approve' | 'decline') => () =>
    void answer.run(() => nominationsApi.hostRespond(id, action))
  const wants = t('nominations.wantsToInvite', { name: nameOf(nominator), friend: nameOf(nominee) })
  return (
    <View style={styles.row}>
      <View style={styles.person}>
        <Avatar uri={nominee.avatar_url} name={nominee.display_name} size={40} />
        <Text style={[styles.text, styles.beside]}>{wants}</Text>
      </View>
      <IconText icon="time-outline" style={styles.text}>
        {inAppDirection(`${activityTitle(t, intent)} · ${row.whenOf(row.nomination)}`)}
      </IconText>
      <Text style={styles.note}>{t('nominations.twoStepHost')}</Text>
      {intent.full ? (
        <Text style={styles.warning}>{t('nominations.fullOverride', { max: intent.max_participants })}</Text>
      ) : null}
      <Answers
        question={wants}
        disabled={answer.busy}
        yes={{ label: t('nominations.approve'), onPress: respond('approve') }}
        no={{ label: t('nominations.reject'), onPress: respond('decline') }}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    beside: { flex: 1 },
    note: { color: palette.muted, fontSize: 13, textAlign: textStart },
    panel: { gap: spacing.md },
    person: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    row: { gap: spacing.sm },
    strong: { color: palette.text, fontSize: 15, fontWeight: '700', textAlign: textStart },
    text: { color: palette.text, fontSize: 15, textAlign: textStart },
    title: { color: palette.text, fontSize: 17, fontWeight: '700' },
    warning: { color: palette.warning, fontSize: 14, fontWeight: '600', textAlign: textStart },
  })
