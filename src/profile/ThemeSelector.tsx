import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { tapFeedback } from '../ui/feedback'
import { Glyph } from '../ui/Glyph'
import { Text } from '../ui/Text'
import {
  PALETTES,
  type Palette,
  spacing,
  THEME_IDS,
  textStart,
  useThemedStyles,
  useThemePreference,
} from '../ui/theme'

const TILE = 56
const OUTLINE = 3 // between a tile and the line around the chosen one
const CHECK = 20

/** The colours of the app, as a part of profile setup. */
export function ThemePickerSection() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.section}>
      <Text role="heading" style={styles.title}>
        {t('theme.setupTitle')}
      </Text>
      <Text style={styles.hint}>{t('theme.setupHint')}</Text>
      <ThemeSelector />
    </View>
  )
}

export function ThemeSelector() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { themeId, setThemeId } = useThemePreference()
  return (
    <View role="radiogroup" aria-label={t('theme.groupLabel')} style={styles.grid}>
      {THEME_IDS.map((id, i) => (
        <Pressable
          key={id}
          role="radio"
          aria-label={t('theme.swatchLabel', { n: i + 1, total: THEME_IDS.length })}
          aria-checked={id === themeId}
          hitSlop={4}
          onPress={() => {
            tapFeedback()
            setThemeId(id)
          }}
          style={({ pressed }) => [
            styles.outline,
            id === themeId && styles.chosen,
            pressed && styles.pressed,
          ]}
        >
          <Miniature palette={PALETTES[id]} />
          {id === themeId ? (
            <View style={[styles.check, { backgroundColor: PALETTES[id].primary }]}>
              <Glyph name="checkmark" size={13} color={PALETTES[id].primaryText} />
            </View>
          ) : null}
        </Pressable>
      ))}
    </View>
  )
}

/** A screen of the app in that theme's colours: a card with a text, and a button. */
function Miniature({ palette }: { palette: Palette }) {
  return (
    <View style={[miniature.tile, { backgroundColor: palette.background, borderColor: palette.border }]}>
      <View style={[miniature.card, { backgroundColor: palette.surface }]}>
        <View style={[miniature.text, { backgroundColor: palette.text }]} />
        <View
          style={[miniature.dot, { backgroundColor: palette.accentSoft, borderColor: palette.primary }]}
        />
      </View>
      <View style={[miniature.button, { backgroundColor: palette.primary }]} />
    </View>
  )
}

const miniature = StyleSheet.create({
  button: { borderRadius: 4, height: 8 },
  card: { alignItems: 'center', borderRadius: 5, flexDirection: 'row', gap: 4, padding: 4 },
  dot: { borderRadius: 7, borderWidth: 2, height: 14, width: 14 },
  text: { borderRadius: 2, flex: 1, height: 4 },
  tile: {
    borderRadius: 12,
    borderWidth: 1,
    height: TILE,
    justifyContent: 'space-between',
    padding: 6,
    width: TILE,
  },
})

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    check: {
      alignItems: 'center',
      borderRadius: CHECK / 2,
      end: -4,
      height: CHECK,
      justifyContent: 'center',
      position: 'absolute',
      top: -4,
      width: CHECK,
    },
    chosen: { borderColor: palette.primary },
    grid: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm, justifyContent: 'center' },
    hint: { color: palette.muted, fontSize: 14, textAlign: textStart },
    outline: { borderColor: 'transparent', borderRadius: 16, borderWidth: 2, padding: OUTLINE },
    pressed: { opacity: 0.7 },
    section: { gap: spacing.sm },
    title: { color: palette.text, fontSize: 17, fontWeight: '600', textAlign: textStart },
  })
