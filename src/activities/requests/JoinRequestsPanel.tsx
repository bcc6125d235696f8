import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import { useOwnGender } from '../../profile/ownGender'
import { errorMessage } from '../../services/errorMessage'
import type { JoinRequest } from '../../services/records/joining'
import { useRealtime } from '../../shell/realtime/realtime'
import { Answers } from '../../ui/Answers'
import { Avatar } from '../../ui/Avatar'
import { Card } from '../../ui/Card'
import { inAppDirection } from '../../ui/isolated'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { useTakeOut } from '../../ui/useTakeOut'

const keepsItself = () => undefined

export interface JoinRequestsPanelProps {
  /** Which of the user's activities it is about. */
  aboutOf(request: JoinRequest): string
  onAnswer(): void
}

/** Who would like to join the user's activities. */
export function JoinRequestsPanel({ aboutOf, onAnswer }: JoinRequestsPanelProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { incoming, respond } = useRealtime()
  const pending = incoming.filter(({ status }) => status === 'pending')
  const { shown, takeOut } = useTakeOut(pending, keepsItself, keepsItself)
  const untouchable = useRowsMoved(shown.map(({ id }) => id))
  if (shown.length === 0) return null
  return (
    <Card style={[styles.panel, untouchable]}>
      <Text role="heading" style={styles.title}>
        {t('join.incomingTitle', { count: shown.length })}
      </Text>
      {shown.map(request => (
        <PendingRow
          key={request.id}
          request={request}
          about={aboutOf(request)}
          onAnswer={onAnswer}
          accept={() => respond(request, 'accept')}
          decline={() => takeOut(request.id, () => respond(request, 'decline'))}
        />
      ))}
    </Card>
  )
}

interface PendingRowProps {
  request: JoinRequest
  about: string
  onAnswer(): void
  accept(): Promise<unknown>
  decline(): Promise<unknown>
}

function PendingRow({ request, about, onAnswer, accept, decline }: PendingRowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const context = useOwnGender() ?? undefined
  const { display_name, avatar_url } = request.requester
  const name = display_name || t('nearby.anonymous')
  const wants = t('join.wantsToJoin', { name })
  const answer = useGuarded(async (give: () => Promise<unknown>, outcome: string) => {
    onAnswer()
    try {
      await give()
      announce(outcome) // the row is gone, and with it the button that was pressed
    } catch (error) {
      showError(errorMessage(t, error))
    }
  })
  const button = (label: string, give: () => Promise<unknown>, outcome: string) => ({
    label,
    onPress: () => void answer.run(give, outcome),
  })
  return (
    <View style={styles.row}>
      <View style={styles.person}>
        <Avatar uri={avatar_url} name={display_name} size={36} />
        <View style={styles.words}>
          <Text numberOfLines={2} style={styles.who}>
            {wants}
          </Text>
          <Text style={styles.about}>{inAppDirection(about)}</Text>
        </View>
      </View>
      <Answers
        question={wants}
        disabled={answer.busy}
        yes={button(t('join.accept'), accept, t('chat.system_joined', { name }))}
        no={button(t('join.notInterested', { context }), decline, t('join.declined'))}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    about: { color: palette.muted, fontSize: 14, textAlign: textStart },
    panel: { gap: spacing.md },
    person: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    row: { gap: spacing.sm },
    title: { color: palette.text, fontSize: 17, fontWeight: '700', textAlign: textStart },
    who: { color: palette.text, fontSize: 16, fontWeight: '600', textAlign: textStart },
    words: { flex: 1, gap: 2 },
  })
