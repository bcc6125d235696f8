import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { activitiesApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import type { ChangeSuggestion, EditReply } from '../../services/records/myActivities'
import { Answers } from '../../ui/Answers'
import { Avatar } from '../../ui/Avatar'
import { Card } from '../../ui/Card'
import { IconText } from '../../ui/IconText'
import { apart, inAppDirection } from '../../ui/isolated'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { startText } from './changeTexts'
import { isSettled } from './settled'

type Action = 'approve' | 'reject'

interface Handlers {
  titleOf(activityId: Id): string
  /** Once nobody waits for an answer any more, with a confirmation to show; empty: it wasn't this one that counted. */
  onDone(confirmation: string, suggestionId: Id): void
}

export interface SuggestionsCardProps extends Handlers {
  suggestions: ChangeSuggestion[]
}

/** What members would like to change in the user's activities. */
export function SuggestionsCard({ suggestions, ...handlers }: SuggestionsCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  if (suggestions.length === 0) return null
  return (
    <Card style={styles.card}>
      <IconText icon="bulb-outline" style={styles.title}>
        {t('suggest.hostTitle')}
      </IconText>
      {suggestions.map(suggestion => (
        <SuggestionRow key={suggestion.id} suggestion={suggestion} {...handlers} />
      ))}
    </Card>
  )
}

function SuggestionRow({ suggestion, titleOf, onDone }: Handlers & { suggestion: ChangeSuggestion }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { id, intent_id, suggested_by, proposed_window, previous, proposal } = suggestion
  const [given, setGiven] = useState<Action | null>(null)
  const answer = useGuarded(async (action: Action) => {
    if (given) return
    setGiven(action)
    try {
      const reply = await activitiesApi.respondSuggestion(intent_id, id, action)
      onDone(confirmation(action, reply?.edit), id)
    } catch (error) {
      setGiven(null)
      showError(errorMessage(t, error))
      if (isSettled(error)) onDone('', id)
    }
  })
  const confirmation = (action: Action, edit: EditReply | undefined) => {
    if (action === 'reject') return t('suggest.rejectedNote')
    const count = edit?.participants.pending_decision ?? 0
    return count > 0 ? t('suggest.approvedAsked', { count }) : t('suggest.approvedNote')
  }
  const button = (action: Action) => ({
    label: t(`suggest.${action}`),
    busy: given === action,
    onPress: () => void answer.run(action),
  })
  const placeText = (place: { name: string } | null | undefined) =>
    place ? apart(place.name) : t('suggest.noDestination')
  const title = titleOf(intent_id)
  const from = t('suggest.from', { name: apart(suggested_by.display_name || t('nearby.anonymous')) })
  return (
    <View style={styles.row}>
      <View style={styles.sender}>
        <Avatar uri={suggested_by.avatar_url} name={suggested_by.display_name} size={28} />
        <Text style={styles.text}>{inAppDirection(title ? `${apart(title)} · ${from}` : from)}</Text>
      </View>
      {proposed_window ? (
        <IconText icon="time-outline" style={styles.text}>
          {t('suggest.time', {
            old: startText(t, previous.starts_at, 'short'),
            new: startText(t, proposed_window.starts_at, 'short'),
          })}
        </IconText>
      ) : null}
      {proposal.destination === undefined ? null : (
        <IconText icon="flag-outline" style={styles.text}>
          {inAppDirection(
            t('suggest.destination', {
              old: placeText(previous.destination),
              new: placeText(proposal.destination),
            }),
          )}
        </IconText>
      )}
      <Answers yes={button('approve')} no={button('reject')} disabled={given !== null} />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: { gap: spacing.md },
    row: { gap: spacing.sm },
    sender: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    text: { color: palette.text, flexShrink: 1, fontSize: 15, textAlign: textStart },
    title: { color: palette.text, fontSize: 17, fontWeight: '700' },
  })
