import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { Glyph } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../../ui/theme'
import { POI_COLOR } from './pois'
import type { PickedPoi } from './useMapPois'

/** Names the point of interest that was pressed. */
export function PoiCard({ poi, onClose }: { poi: PickedPoi; onClose(): void }) {
  const { t } = useTranslation()
  const { muted } = usePalette()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.card}>
      <View style={[styles.dot, { backgroundColor: POI_COLOR[poi.category] }]} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {poi.name}
        </Text>
        <Text style={styles.category}>{t(`mapFilters.${poi.category}`)}</Text>
      </View>
      <Pressable role="button" aria-label={t('mapPoi.close')} onPress={onClose} style={styles.close}>
        <Glyph name="close" size={20} color={muted} />
      </Pressable>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 14,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.sm,
      paddingStart: spacing.md,
    },
    category: { color: palette.muted, fontSize: 13, textAlign: textStart },
    close: { alignItems: 'center', height: 44, justifyContent: 'center', width: 44 },
    dot: { borderRadius: 6, height: 12, width: 12 },
    name: { color: palette.text, fontSize: 15, fontWeight: '600', textAlign: textStart },
    texts: { flex: 1, paddingVertical: spacing.xs },
  })
