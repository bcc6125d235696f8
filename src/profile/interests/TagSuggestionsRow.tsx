import { useCallback, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import { profileApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import { MAX_INTERESTS, type TagKind } from '../../services/records/profile'
import { sessionGuard } from '../../services/sessionGuard'
import { ArrowScrollRow, useItemDirection } from '../../ui/ArrowScrollRow'
import { useLargeTargets } from '../../ui/accessibility'
import { tapFeedback } from '../../ui/feedback'
import { IconText } from '../../ui/IconText'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useFresh } from '../../ui/useFresh'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { TAG_FALLBACK_GLYPH, TagIcon } from './TagIcon'
import { type InterestTag, mergeSuggestions, type TagSuggestion, visibleSuggestions } from './tags'

export interface TagSuggestionsRowProps {
  kind: TagKind
  /** What it holds is not suggested again. */
  current: InterestTag[]
  /** May finish later; when it fails, the user is told why. */
  onAdd(suggestion: TagSuggestion): unknown
  title?: string
  /** Lines that wrap, in place of one that scrolls. */
  grid?: boolean
  /** Offered ahead of the server's. */
  leading?: TagSuggestion[]
  disabled?: boolean
}

/** Tags to add with one press. Draws nothing while there are none. */
export function TagSuggestionsRow({
  kind,
  current,
  onAdd,
  title,
  grid = false,
  leading,
  disabled = false,
}: TagSuggestionsRowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const large = useLargeTargets()
  const flexDirection = useItemDirection()
  const begin = useRuns()
  const [fetched, setFetched] = useState<TagSuggestion[]>([])
  const [addingId, setAddingId] = useState('')

  useFresh(
    useCallback(() => {
      const isNewest = begin()
      profileApi.suggestions(kind, currentLanguage()).then(
        reply => {
          if (isNewest()) setFetched(reply.suggestions)
        },
        () => undefined, // the old ones are better than none
      )
    }, [begin, kind]),
  )

  const add = useGuarded(async (suggestion: TagSuggestion) => {
    const isMine = sessionGuard()
    setAddingId(suggestion.id)
    try {
      await onAdd(suggestion)
    } catch (error) {
      if (isMine()) showError(errorMessage(t, error))
    }
  })

  const offered = leading ? mergeSuggestions(leading, fetched) : fetched
  const visible = visibleSuggestions(offered, current, MAX_INTERESTS)
  if (visible.length === 0) return null

  const chips = visible.map(suggestion => (
    <Pressable
      key={suggestion.id}
      role="button"
      aria-label={t('tagSuggestions.add', { tag: suggestion.label })}
      aria-disabled={disabled || add.busy}
      disabled={disabled || add.busy}
      onPress={() => {
        tapFeedback()
        void add.run(suggestion)
      }}
      style={({ pressed }) => [
        styles.chip,
        large && styles.large,
        grid && styles.inGrid,
        { flexDirection },
        (pressed || (add.busy && suggestion.id === addingId)) && styles.dimmed,
      ]}
    >
      <TagIcon activityType={suggestion.activity_type} fallback={TAG_FALLBACK_GLYPH[kind]} size={15} />
      <Text style={styles.label}>{suggestion.label}</Text>
      <Text style={styles.plus}>+</Text>
    </Pressable>
  ))
  return (
    <View style={styles.block}>
      <IconText mci="auto-fix" iconColor={palette.accent} style={styles.title}>
        {title ?? t('tagSuggestions.title')}
      </IconText>
      {grid ? (
        <View style={styles.grid}>{chips}</View>
      ) : (
        <ArrowScrollRow keyboardShouldPersistTaps="handled" contentContainerStyle={styles.row}>
          {chips}
        </ArrowScrollRow>
      )}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    block: { gap: spacing.sm },
    chip: {
      alignItems: 'center',
      borderColor: palette.primary,
      borderRadius: 24,
      borderStyle: 'dashed',
      borderWidth: 1,
      gap: 6,
      maxWidth: '100%',
      minHeight: 36,
      paddingHorizontal: spacing.sm + 4,
      paddingVertical: spacing.xs,
    },
    dimmed: { opacity: 0.5 },
    grid: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    inGrid: { borderStyle: 'solid', minHeight: 48, paddingHorizontal: spacing.md },
    label: { color: palette.text, flexShrink: 1, fontSize: 15 },
    large: { minHeight: 44 },
    plus: { color: palette.primary, fontSize: 16, fontWeight: '700' },
    row: { gap: spacing.sm },
    title: { color: palette.muted, fontSize: 14, fontWeight: '600' },
  })
