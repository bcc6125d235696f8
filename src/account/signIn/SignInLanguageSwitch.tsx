import { Pressable, StyleSheet, View } from 'react-native'
import {
  currentLanguage,
  ENABLED_LANGUAGES,
  NATIVE_NAMES,
  setLanguagePreference,
  useTranslation,
} from '../../i18n/i18n'
import { tapFeedback } from '../../ui/feedback'
import { Glyph } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'

/** For whoever can't read this screen, each other language under its own name. */
export function SignInLanguageSwitch() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const change = useGuarded(setLanguagePreference)
  const others = ENABLED_LANGUAGES.filter(language => language !== currentLanguage())
  if (others.length === 0) return null
  return (
    <View style={styles.row}>
      <Glyph name="language" size={20} color={palette.muted} />
      {others.map(language => (
        <Pressable
          key={language}
          role="button"
          aria-label={`${t('settings.language')}: ${NATIVE_NAMES[language]}`}
          aria-disabled={change.busy}
          disabled={change.busy}
          onPress={() => {
            tapFeedback()
            void change.run(language)
          }}
          style={({ pressed }) => [styles.chip, (pressed || change.busy) && styles.dimmed]}
        >
          <Text style={styles.name}>{NATIVE_NAMES[language]}</Text>
        </Pressable>
      ))}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chip: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 22,
      borderWidth: 1,
      justifyContent: 'center',
      minHeight: 44,
      minWidth: 44,
      paddingHorizontal: spacing.md,
    },
    dimmed: { opacity: 0.6 },
    name: { color: palette.text, fontSize: 15, fontWeight: '600' },
    row: {
      alignItems: 'center',
      flexDirection: 'row',
      flexWrap: 'wrap',
      gap: spacing.sm,
      justifyContent: 'flex-end',
    },
  })
