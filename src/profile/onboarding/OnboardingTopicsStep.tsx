import { Redirect } from 'expo-router'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { sessionGuard } from '../../services/sessionGuard'
import { Button } from '../../ui/Button'
import { Screen } from '../../ui/Screen'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { ActivityTagsField } from '../interests/ActivityTagsField'
import { TagSuggestionsRow } from '../interests/TagSuggestionsRow'
import { addSuggestion } from '../interests/tags'
import { useActivityTags } from '../interests/useActivityTags'
import { useOnboardingNav } from './onboardingSteps'

export function OnboardingTopicsStep() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { pending, subtitle, goOn } = useOnboardingNav('topics')
  const love = useActivityTags({ load: false, kind: 'topic_love' })
  const avoid = useActivityTags({ load: false, kind: 'topic_avoid' })

  const leave = useGuarded(async (saving: boolean) => {
    const isMine = sessionGuard()
    for (const list of saving ? [love, avoid] : []) {
      if (list.complete.length > 0 && !(await list.save())) return
      if (!isMine()) return
    }
    await goOn()
  })
  if (!pending) return <Redirect href="/sign-in" />

  const isEmpty = love.complete.length === 0 && avoid.complete.length === 0
  return (
    <Screen scroll title={t('onboarding.tagSteps.topics.title')} subtitle={subtitle}>
      <Text style={styles.hint}>{t('onboarding.tagSteps.topics.hint')}</Text>
      <Text role="heading" style={styles.heading}>
        {t('onboarding.tagSteps.topics.love')}
      </Text>
      <ActivityTagsField bare list={love} disabled={leave.busy} />
      <TagSuggestionsRow
        grid
        kind="topic_love"
        current={love.tags}
        onAdd={suggestion => love.setTags(latest => addSuggestion(latest, suggestion))}
        disabled={leave.busy}
      />
      <Text role="heading" style={styles.heading}>
        {t('onboarding.tagSteps.topics.avoid')}
      </Text>
      <ActivityTagsField bare list={avoid} disabled={leave.busy} />
      <Button
        label={t(leave.busy ? 'common.loading' : 'onboarding.tagSteps.finish')}
        disabled={leave.busy || isEmpty}
        onPress={() => void leave.run(true)}
      />
      <TextButton
        label={t('onboarding.tagSteps.skip')}
        disabled={leave.busy}
        onPress={() => void leave.run(false)}
      />
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    heading: {
      color: palette.text,
      fontSize: 17,
      fontWeight: '600',
      paddingTop: spacing.sm,
      textAlign: textStart,
    },
    hint: { color: palette.muted, fontSize: 14, textAlign: textStart },
  })
