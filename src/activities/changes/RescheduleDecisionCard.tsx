import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { activitiesApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { RescheduleDecision } from '../../services/records/myActivities'
import { activityTitle } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import { IconText } from '../../ui/IconText'
import { apart, inAppDirection } from '../../ui/isolated'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { startText } from './changeTexts'
import { tellRescheduleAnswered } from './rescheduleAnswers'
import { isSettled } from './settled'

type Action = 'accept' | 'decline'

export interface RescheduleDecisionCardProps {
  decision: RescheduleDecision
  /** Called with a confirmation to show once the answer has been accepted. */
  onDone?(confirmation: string): void
}

/** A host has moved an activity into the user's other plans: which of them is it to be? */
export function RescheduleDecisionCard({ decision, onDone }: RescheduleDecisionCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { intent_id, starts_at, conflicts } = decision
  const [given, setGiven] = useState<Action | null>(null)
  const answer = useGuarded(async (action: Action) => {
    if (given) return
    setGiven(action)
    try {
      await activitiesApi.respondReschedule(intent_id, action)
    } catch (error) {
      setGiven(null)
      showError(errorMessage(t, error))
      if (isSettled(error)) tellRescheduleAnswered(intent_id)
      return
    }
    onDone?.(t(action === 'accept' ? 'reschedule.accepted' : 'reschedule.declined'))
    tellRescheduleAnswered(intent_id)
  })
  return (
    <View role="alert" style={styles.card}>
      <IconText icon="repeat-outline" style={styles.title}>
        {t('reschedule.title')}
      </IconText>
      <Text style={styles.text}>
        {t('reschedule.body', {
          title: apart(activityTitle(t, decision)),
          when: startText(t, starts_at, 'long'),
        })}
      </Text>
      {conflicts.length > 0 ? (
        <View>
          <Text style={styles.label}>{t('reschedule.willLeave')}</Text>
          {conflicts.map(conflict => (
            <Text key={conflict.id} style={styles.text}>
              {inAppDirection(
                `• ${
                  conflict.role === 'owner'
                    ? t('reschedule.willCancel', { title: t('reschedule.yourActivity') })
                    : `${apart(activityTitle(t, conflict))} · ${startText(t, conflict.starts_at, 'long')}`
                }`,
              )}
            </Text>
          ))}
        </View>
      ) : null}
      <Button
        label={t('reschedule.accept')}
        busy={given === 'accept'}
        disabled={given !== null}
        onPress={() => void answer.run('accept')}
      />
      <Button
        variant="secondary"
        label={t('reschedule.decline')}
        busy={given === 'decline'}
        disabled={given !== null}
        onPress={() => void answer.run('decline')}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: { gap: spacing.md },
    label: { color: palette.text, fontSize: 15, fontWeight: '700', textAlign: textStart },
    text: { color: palette.text, fontSize: 15, textAlign: textStart },
    title: { color: palette.text, fontSize: 18, fontWeight: '700' },
  })
