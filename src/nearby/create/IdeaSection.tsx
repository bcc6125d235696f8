import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { SeasonalSuggestions } from '../../services/records/activities'
import { activityVisual, CUSTOM_IDEA_ICON } from '../../ui/activityTypes'
import { Chip } from '../../ui/Chip'
import { DictationButton } from '../../ui/DictationButton'
import { insertTranscript } from '../../ui/dictation'
import type { MciName } from '../../ui/Glyph'
import { spacing } from '../../ui/theme'
import { type Idea, ideaFor, ideasForSetting } from '../kinds/ideas'
import { ChipRow } from './ChipRow'
import { DETAILS_MAX, type FormStore } from './createForm'
import { customTitleOf } from './formRules'
import { FormLabel, FormPart, Hint } from './formTexts'
import { SettingChips } from './SettingChips'
import {
  isSuggestionApplied,
  presetsForSetting,
  type SeasonalPreset,
  suggestionDraft,
  weatherLine,
} from './seasonal'

export interface IdeaSectionProps {
  form: FormStore
  ideas: readonly Idea[]
  suggestions: SeasonalSuggestions
  /** The user wants to write an idea of their own. */
  onWrite(): void
}

export const IdeaSection = memo(function IdeaSection({
  form,
  ideas,
  suggestions,
  onWrite,
}: IdeaSectionProps) {
  const { t } = useTranslation()
  const setting = form.use(({ setting }) => setting)
  const activityType = form.use(({ activityType }) => activityType)
  const kind = form.use(({ kind }) => kind)
  const selected = ideaFor(activityType, kind)
  const presets = presetsForSetting(suggestions.presets, setting)
  const weather = weatherLine(suggestions)
  return (
    <FormPart>
      <FormLabel>{t('ideas.title')}</FormLabel>
      {weather ? <Hint>{weather}</Hint> : null}
      <View style={styles.row}>
        <DictationButton
          iconOnly
          onTranscript={said =>
            form.change({ details: insertTranscript(form.get().details, said, DETAILS_MAX) })
          }
        />
        <SettingChips value={setting} onChange={setting => form.change({ setting })} />
      </View>
      {setting ? null : <Hint>{t('ideas.pickSetting')}</Hint>}
      <ChipRow label={t('ideas.title')}>
        {ideasForSetting(ideas, setting, selected).map(({ id, activity, kind }) => (
          <Chip
            key={id}
            icon={activityVisual(activity).icon as MciName}
            label={t(`ideas.items.${id}`)}
            selected={id === selected}
            onPress={() => form.change({ activityType: activity, kind })}
          />
        ))}
        <CustomIdeaChip form={form} onWrite={onWrite} />
      </ChipRow>
      {presets.length > 0 ? (
        <View style={styles.presets}>
          <FormLabel>{t('presets.title')}</FormLabel>
          <ChipRow label={t('presets.title')}>
            {presets.map(preset => (
              <PresetChip key={preset.id} form={form} preset={preset} />
            ))}
          </ChipRow>
        </View>
      ) : null}
      <CustomTitle form={form} />
    </FormPart>
  )
})

// what a letter typed into the details may change stands apart: the other chips are not drawn anew with it

function CustomIdeaChip({ form, onWrite }: Pick<IdeaSectionProps, 'form' | 'onWrite'>) {
  const { t } = useTranslation()
  const isCustom = form.use(all => customTitleOf(all) !== null)
  return (
    <Chip
      icon={CUSTOM_IDEA_ICON}
      label={t('ideas.custom')}
      selected={isCustom}
      onPress={() => {
        form.change({ activityType: null, kind: 'meetup' })
        onWrite()
      }}
    />
  )
}

function CustomTitle({ form }: { form: FormStore }) {
  const { t } = useTranslation()
  const title = form.use(customTitleOf)
  return title ? <Hint>{t('ideas.fromDetails', { title })}</Hint> : null
}

function PresetChip({ form, preset }: { form: FormStore; preset: SeasonalPreset }) {
  const isApplied = form.use(({ activityType, details }) =>
    isSuggestionApplied(preset, activityType, details),
  )
  return (
    <Chip
      icon={activityVisual(preset.activity_type).icon as MciName}
      label={preset.label}
      selected={isApplied}
      onPress={() => {
        const { activity, description } = suggestionDraft(preset)
        form.change({ details: description, ...(activity && { activityType: activity, kind: 'meetup' }) })
      }}
    />
  )
}

const styles = StyleSheet.create({
  presets: { gap: spacing.sm, marginTop: spacing.sm },
  row: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
})
