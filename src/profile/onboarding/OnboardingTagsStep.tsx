import { Redirect } from 'expo-router'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { IDEAS } from '../../nearby/kinds/ideas'
import { Button } from '../../ui/Button'
import { Screen } from '../../ui/Screen'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { ActivityTagsField } from '../interests/ActivityTagsField'
import { TagSuggestionsRow } from '../interests/TagSuggestionsRow'
import { addSuggestion } from '../interests/tags'
import { useActivityTags } from '../interests/useActivityTags'
import { useOnboardingNav } from './onboardingSteps'

const MIN_ONBOARDING_ACTIVITIES = 3

export function OnboardingTagsStep() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { pending, subtitle, goOn } = useOnboardingNav('activity')
  const list = useActivityTags({ load: false })
  const { complete, save, busy } = list
  const goOnSaved = useGuarded(async () => {
    if (await save()) await goOn()
  })
  if (!pending) return <Redirect href="/sign-in" />

  const ideas = IDEAS.map(({ id, activity }) => ({
    id: `idea-${id}`,
    label: t(`ideas.items.${id}`),
    activity_type: activity,
  }))
  const isEnough = complete.length >= MIN_ONBOARDING_ACTIVITIES
  return (
    <Screen scroll title={t('onboarding.tagSteps.activity.title')} subtitle={subtitle}>
      <ActivityTagsField
        bare
        list={list}
        beforeInput={
          <TagSuggestionsRow
            grid
            kind="activity"
            current={list.tags}
            leading={ideas}
            onAdd={suggestion => list.setTags(latest => addSuggestion(latest, suggestion))}
            disabled={busy}
          />
        }
      />
      <Button
        label={t(busy ? 'common.loading' : 'onboarding.tagSteps.continue')}
        disabled={busy || !isEnough}
        onPress={goOnSaved.run}
      />
      {isEnough ? null : (
        <Text aria-live="polite" style={styles.hint}>
          {t('onboarding.tagSteps.activity.minHint', {
            min: MIN_ONBOARDING_ACTIVITIES,
            picked: complete.length,
          })}
        </Text>
      )}
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 14, textAlign: 'center' },
  })
