import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { useOwnGender } from '../../profile/ownGender'
import { errorMessage } from '../../services/errorMessage'
import type { JoinRequest } from '../../services/records/joining'
import { useRealtime } from '../../shell/realtime/realtime'
import { Answers } from '../../ui/Answers'
import { Avatar } from '../../ui/Avatar'
import { Card } from '../../ui/Card'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { useTakeOut } from '../../ui/useTakeOut'

const keepsItself = () => undefined

/** Who would like to join the user's activities. */
export function JoinRequestsPanel() {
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
          accept={() => respond(request, 'accept')}
          decline={() => takeOut(request.id, () => respond(request, 'decline'))}
        />
      ))}
    </Card>
  )
}

interface PendingRowProps {
  request: JoinRequest
  accept(): Promise<unknown>
  decline(): Promise<unknown>
}

function PendingRow({ request, accept, decline }: PendingRowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const context = useOwnGender() ?? undefined
  const answer = useGuarded(async (give: () => Promise<unknown>) => {
    try {
      await give()
    } catch (error) {
      showError(errorMessage(t, error))
    }
  })
  const { display_name, avatar_url } = request.requester
  return (
    <View style={styles.row}>
      <View style={styles.person}>
        <Avatar uri={avatar_url} name={display_name} size={36} />
        <Text numberOfLines={1} style={styles.text}>
          {t('join.wantsToJoin', { name: display_name || t('nearby.anonymous') })}
        </Text>
      </View>
      <Answers
        disabled={answer.busy}
        yes={{ label: t('join.accept'), onPress: () => void answer.run(accept) }}
        no={{ label: t('join.notInterested', { context }), onPress: () => void answer.run(decline) }}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    panel: { gap: spacing.md },
    person: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    row: { gap: spacing.sm },
    text: { color: palette.text, flex: 1, fontSize: 15, textAlign: textStart },
    title: { color: palette.text, fontSize: 17, fontWeight: '700', textAlign: textStart },
  })
