import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TagKind } from '../../services/records/profile'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { TAG_FALLBACK_GLYPH, TagIcon } from './TagIcon'
import type { InterestTag } from './tags'

export interface TagChipProps {
  tag: InterestTag
  kind: TagKind
  /** After the label. */
  children?: ReactNode
}

/** A tag that the user has. */
export function TagChip({ tag, kind, children }: TagChipProps) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.chip}>
      <TagIcon activityType={tag.activity_type} fallback={TAG_FALLBACK_GLYPH[kind]} size={15} />
      <Text style={styles.label}>{tag.label}</Text>
      {children}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chip: {
      alignItems: 'center',
      backgroundColor: palette.accentSoft,
      borderRadius: 20,
      flexDirection: 'row',
      gap: 6,
      maxWidth: '100%',
      minHeight: 36,
      paddingHorizontal: spacing.sm + 4,
      paddingVertical: spacing.xs + 2,
    },
    label: { color: palette.text, flexShrink: 1, fontSize: 15 },
  })
