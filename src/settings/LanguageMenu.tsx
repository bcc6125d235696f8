import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import {
  currentLanguage,
  ENABLED_LANGUAGES,
  type LanguagePreference,
  languagePreference,
  NATIVE_NAMES,
  setLanguagePreference,
  systemLanguage,
  useTranslation,
} from '../i18n/i18n'
import { armReturnRoute, rememberReturnRoute } from '../i18n/returnRoute'
import { Card } from '../ui/Card'
import { tapFeedback } from '../ui/feedback'
import { Glyph } from '../ui/Glyph'
import { RadioGroup } from '../ui/RadioGroup'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'

const HERE = '/settings'

export function LanguageMenu() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const [open, setOpen] = useState(false)
  const chosen = languagePreference.use()
  const value =
    chosen === 'system'
      ? `${t('language.system')} · ${NATIVE_NAMES[currentLanguage()]}`
      : NATIVE_NAMES[chosen]

  const pick = async (next: LanguagePreference) => {
    setOpen(false)
    if (next === chosen) return
    armReturnRoute(HERE) // the screens are built anew, and this one is to be open again
    await rememberReturnRoute(HERE) // first, since the app may restart
    await setLanguagePreference(next)
  }

  return (
    <Card style={styles.menu}>
      <Pressable
        role="button"
        aria-expanded={open}
        aria-label={`${t('settings.language')}: ${value}`}
        onPress={() => {
          tapFeedback()
          setOpen(!open)
        }}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <Glyph name="language-outline" size={22} color={palette.primary} />
        <Text style={styles.label}>{t('settings.language')}</Text>
        <Text numberOfLines={1} style={styles.value}>
          {value}
        </Text>
        <Glyph name={open ? 'chevron-up' : 'chevron-down'} size={18} color={palette.muted} />
      </Pressable>
      {open ? <LanguageList selected={chosen} onSelect={next => void pick(next)} /> : null}
    </Card>
  )
}

interface LanguageListProps {
  selected: LanguagePreference
  onSelect(preference: LanguagePreference): void
}

function LanguageList({ selected, onSelect }: LanguageListProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const phones = systemLanguage()
  const options = [
    ...(phones
      ? [{ value: 'system' as const, label: t('language.system'), hint: NATIVE_NAMES[phones] }]
      : []),
    ...ENABLED_LANGUAGES.map(code => ({ value: code, label: NATIVE_NAMES[code] })),
  ]
  return (
    <View style={styles.list}>
      <RadioGroup<LanguagePreference>
        label={t('settings.language')}
        options={options}
        value={selected}
        onChange={onSelect}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    label: { color: palette.text, flexGrow: 1, fontSize: 16, fontWeight: '500' },
    list: { borderColor: palette.border, borderTopWidth: 1, paddingTop: spacing.sm },
    menu: { paddingVertical: spacing.sm },
    pressed: { opacity: 0.6 },
    row: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm, minHeight: 44 },
    value: { color: palette.muted, flexShrink: 1, fontSize: 15 },
  })
