import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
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
import { RadioGroup } from '../ui/RadioGroup'
import { RowButton } from '../ui/RowButton'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'

const HERE = '/settings'

export function LanguageMenu() {
  const { t } = useTranslation()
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
    <>
      <RowButton
        icon="language-outline"
        label={t('settings.language')}
        value={value}
        expanded={open}
        onPress={() => setOpen(!open)}
      />
      {open ? <LanguageList selected={chosen} onSelect={next => void pick(next)} /> : null}
    </>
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
        onSame={() => onSelect(selected)} // closes the list
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    list: {
      borderBottomWidth: 1,
      borderColor: palette.border,
      borderTopWidth: 1,
      paddingVertical: spacing.sm,
    },
  })
