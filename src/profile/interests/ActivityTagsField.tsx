import { type ReactNode, type Ref, useImperativeHandle, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { translateIn, useTranslation } from '../../i18n/i18n'
import { INTEREST_LABEL_MAX, MAX_INTERESTS, type TagKind } from '../../services/records/profile'
import { useAccessibility } from '../../ui/accessibility'
import { ACTIVITIES } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import { DictationButton } from '../../ui/DictationButton'
import { FieldLabel } from '../../ui/FieldLabel'
import { Input } from '../../ui/Input'
import { RemoveButton } from '../../ui/RemoveButton'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { TagChip } from './TagChip'
import {
  type ActivityTitles,
  addTags,
  filterText,
  type InterestTag,
  splitActivities,
  uniqueTags,
} from './tags'

/** Several tags can be typed in one go. */
const DRAFT_MAX = 4 * INTEREST_LABEL_MAX
/** What the placeholder takes. With less than that the button stands below; in full, the microphone would. */
const INPUT_ROOM = 160
const INPUT_ROOM_MAX = 200

/** People write their interests in either language, whatever the app speaks. */
function activityTitles(): ActivityTitles {
  const languages = [translateIn('he'), translateIn('en')]
  return ACTIVITIES.map(activity => ({
    activity,
    titles: languages.map(t => t(`activities.${activity}`)),
  }))
}

export interface ActivityTagsFieldProps {
  kind?: TagKind
  value: InterestTag[]
  /** Takes a change of the latest list, so that something typed and something said at once are both kept. */
  onChange(change: (latest: InterestTag[]) => InterestTag[]): void
  /** Whoever saves the list takes along what is typed. */
  typed?: Ref<(list: InterestTag[]) => InterestTag[]>
  disabled?: boolean
  /** Between the chips and the line to type in. */
  beforeInput?: ReactNode
  /** The chips and the line alone. */
  bare?: boolean
}

/** A list of tags, to be typed or said: "running, coffee and salsa" adds three. */
export function ActivityTagsField({
  kind = 'activity',
  value,
  onChange,
  typed,
  disabled = false,
  beforeInput,
  bare = false,
}: ActivityTagsFieldProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { textScale } = useAccessibility().effective
  const titles = useMemo(() => (kind === 'activity' ? activityTitles() : []), [kind])
  const [draft, setDraft] = useState('')
  const tags = uniqueTags(value)
  const isFull = tags.length >= MAX_INTERESTS
  const placeholder = isFull ? t('interests.full', { max: MAX_INTERESTS }) : t(`tags.${kind}.placeholder`)

  const add = (text: string) => {
    const labels = splitActivities(filterText(text))
    if (labels.length > 0) onChange(latest => addTags(latest, labels, titles))
  }
  const commit = () => {
    add(draft)
    setDraft('')
  }
  useImperativeHandle(typed, () => list => {
    const labels = splitActivities(filterText(draft))
    setDraft('')
    return labels.length > 0 ? addTags(list, labels, titles) : list
  })
  const remove = (id: string) => onChange(latest => uniqueTags(latest).filter(tag => tag.id !== id))

  return (
    <View style={styles.field}>
      {bare ? null : (
        <View style={styles.texts}>
          <FieldLabel>{t(`tags.${kind}.label`)}</FieldLabel>
          <Text style={styles.hint}>{t(`tags.${kind}.hint`)}</Text>
        </View>
      )}
      {tags.length > 0 ? (
        <View style={styles.chips}>
          {tags.map(tag => (
            <TagChip key={tag.id} tag={tag} kind={kind}>
              <RemoveButton
                label={t('interests.remove', { label: tag.label })}
                disabled={disabled}
                onPress={() => remove(tag.id)}
              />
            </TagChip>
          ))}
        </View>
      ) : bare ? null : (
        <Text style={styles.hint}>{t(`tags.${kind}.empty`)}</Text>
      )}
      {beforeInput}
      <View style={styles.line}>
        <DictationButton iconOnly disabled={disabled || isFull} onTranscript={add} />
        <Input
          aria-label={t(`tags.${kind}.inputA11y`)}
          editable={!disabled && !isFull}
          maxLength={DRAFT_MAX}
          onChangeText={text => setDraft(filterText(text, DRAFT_MAX))}
          onSubmitEditing={commit}
          placeholder={placeholder}
          returnKeyType="done"
          submitBehavior="submit"
          value={draft}
          style={[styles.input, { flexBasis: Math.min(INPUT_ROOM * textScale, INPUT_ROOM_MAX) }]}
        />
        <View style={styles.add}>
          <Button label={t('interests.add')} disabled={disabled || draft.trim() === ''} onPress={commit} />
        </View>
      </View>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    add: { flexGrow: 1 }, // fills a line of its own, where the letters are large
    chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    field: { gap: spacing.sm + 4 },
    hint: { color: palette.muted, fontSize: 14, textAlign: textStart },
    input: {
      alignSelf: 'stretch', // as high as the button beside it
      flexGrow: 99,
      flexShrink: 1,
      minHeight: 48,
      minWidth: 0, // a browser would keep it as wide as twenty letters
      paddingVertical: 0,
    },
    line: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    texts: { gap: spacing.xs },
  })
