import { type Href, router } from 'expo-router'
import { useCallback, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { notificationsApi } from '../../services/api'
import type { Interest, TagKind } from '../../services/records/profile'
import { sessionGuard } from '../../services/sessionGuard'
import { Card } from '../../ui/Card'
import { oneLine } from '../../ui/oneLine'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useFresh } from '../../ui/useFresh'
import { loadInterests, saveInterests } from './interestLists'
import { TagChip } from './TagChip'
import { TagSuggestionsRow } from './TagSuggestionsRow'
import { addSuggestion, type TagSuggestion } from './tags'

export interface ProfileTagsCardProps {
  kind: TagKind
  /** The editor of this list. */
  href: Href
  tags: Interest[]
  /** Whether `tags` is what the server has. */
  loaded: boolean
  /** After a suggestion was taken. */
  onChange(tags: Interest[]): void
}

export function ProfileTagsCard({ kind, href, tags, loaded, onChange }: ProfileTagsCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const wantsSuggestions = useSmartRecommendations()
  const title = t(`tags.${kind}.title`)
  const isEmpty = loaded && tags.length === 0
  const action = t(isEmpty ? 'profile.activities.add' : 'profile.activities.edit')

  const take = async (suggestion: TagSuggestion) => {
    // not the tags on screen: the editor may have changed them since, and saving replaces the whole list
    const isMine = sessionGuard()
    const latest = await loadInterests(kind)
    if (!isMine()) return
    onChange(await saveInterests(addSuggestion(latest, suggestion), kind))
  }

  return (
    <Card style={styles.card}>
      <Pressable
        role="button"
        aria-label={`${oneLine(title)}: ${action}`}
        onPress={() => router.navigate(href)}
        style={({ pressed }) => [styles.main, pressed && styles.pressed]}
      >
        <View style={styles.heading}>
          <Text style={styles.title}>{title}</Text>
          <Text style={styles.action}>{action}</Text>
        </View>
        {tags.length > 0 ? (
          <View style={styles.tags}>
            {tags.map(tag => (
              <TagChip key={tag.id} tag={tag} kind={kind} />
            ))}
          </View>
        ) : null}
        {isEmpty ? <Text style={styles.empty}>{t(`tags.${kind}.empty`)}</Text> : null}
      </Pressable>
      {wantsSuggestions && loaded ? (
        <View style={styles.suggestions}>
          <TagSuggestionsRow
            kind={kind}
            current={tags}
            title={t(kind === 'activity' ? 'profile.suggestions.title' : 'tagSuggestions.title')}
            onAdd={take}
          />
        </View>
      ) : null}
    </Card>
  )
}

function useSmartRecommendations(): boolean {
  const [isOn, setIsOn] = useState(false)
  useFresh(
    useCallback(quietly => {
      let here = true
      notificationsApi.get().then(
        prefs => {
          if (here) setIsOn(prefs.smart_recommendations)
        },
        () => {
          if (here && !quietly) setIsOn(false)
        },
      )
      return () => {
        here = false
      }
    }, []),
  )
  return isOn
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    action: { color: palette.primary, fontSize: 14, fontWeight: '600' },
    card: { gap: 0, overflow: 'hidden', padding: 0 },
    empty: { color: palette.muted, fontSize: 14, textAlign: textStart },
    heading: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    main: { gap: spacing.sm + 4, padding: spacing.md },
    pressed: { opacity: 0.6 },
    suggestions: { borderTopColor: palette.border, borderTopWidth: 1, padding: spacing.md },
    tags: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    title: {
      color: palette.text,
      flexGrow: 1,
      fontSize: 17,
      fontWeight: '600',
      maxWidth: '100%',
      textAlign: textStart,
    },
  })
