import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { INTEREST_LABEL_MAX, MAX_INTERESTS } from '../../services/records/profile'
import { useAccessibility } from '../../ui/accessibility'
import { Button } from '../../ui/Button'
import { DictationButton } from '../../ui/DictationButton'
import { FieldLabel } from '../../ui/FieldLabel'
import { Input } from '../../ui/Input'
import { RemoveButton } from '../../ui/RemoveButton'
import { SentForm } from '../../ui/sentForm'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { TagChip } from './TagChip'
import { filterText, uniqueTags } from './tags'
import type { TagList } from './useActivityTags'

/** Several tags can be typed in one go. */
const DRAFT_MAX = 4 * INTEREST_LABEL_MAX
/** What the placeholder takes. With less than that the button stands below; in full, the microphone would. */
const INPUT_ROOM = 160
const INPUT_ROOM_MAX = 200

export interface ActivityTagsFieldProps {
  list: TagList
  disabled?: boolean
  /** Between the chips and the line to type in. */
  beforeInput?: ReactNode
  /** The chips and the line alone. */
  bare?: boolean
}

/** A list of tags, to be typed or said: "running, coffee and salsa" adds three. */
export function ActivityTagsField({
  list,
  disabled = list.busy,
  beforeInput,
  bare = false,
}: ActivityTagsFieldProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { textScale } = useAccessibility().effective
  const { kind, typed, setTyped } = list
  const tags = uniqueTags(list.tags)
  const isFull = tags.length >= MAX_INTERESTS
  const placeholder = isFull ? t('interests.full', { max: MAX_INTERESTS }) : t(`tags.${kind}.placeholder`)

  const commit = () => {
    list.add(typed)
    setTyped('')
  }
  const remove = (id: string) => list.setTags(latest => uniqueTags(latest).filter(tag => tag.id !== id))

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
      <SentForm value={disabled}>
        <View style={styles.line}>
          <DictationButton iconOnly disabled={isFull} onTranscript={list.add} />
          <Input
            aria-label={t(`tags.${kind}.inputA11y`)}
            editable={!isFull}
            maxLength={DRAFT_MAX}
            onChangeText={text => setTyped(filterText(text, DRAFT_MAX))}
            onSubmitEditing={commit}
            placeholder={placeholder}
            returnKeyType="done"
            submitBehavior="submit"
            value={typed}
            style={[styles.input, { flexBasis: Math.min(INPUT_ROOM * textScale, INPUT_ROOM_MAX) }]}
          />
          <View style={styles.add}>
            <Button label={t('interests.add')} disabled={typed.trim() === ''} onPress={commit} />
          </View>
        </View>
      </SentForm>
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
