import { useMemo, useState } from 'react'
import { FlatList, Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../../i18n/i18n'
import { NotLoaded } from '../../ui/NotLoaded'
import { Screen } from '../../ui/Screen'
import { Text } from '../../ui/Text'
import { TextField } from '../../ui/TextField'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useLoaded } from '../../ui/useLoaded'
import { filterPackages, loadLicenses, type PackageLicense, packageKey } from './packages'

export function Licenses() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
  const { reply: list, error, load } = useLoaded(loadLicenses)
  const [query, setQuery] = useState('')
  const [open, setOpen] = useState<string | null>(null)
  const found = useMemo(() => filterPackages(list?.packages ?? [], query), [list, query])

  if (!list) {
    return (
      <Screen>
        <NotLoaded error={error} load={load} />
      </Screen>
    )
  }
  return (
    <FlatList
      data={found}
      extraData={open}
      keyExtractor={packageKey}
      initialNumToRender={30}
      keyboardShouldPersistTaps="handled"
      style={styles.screen}
      contentContainerStyle={[styles.list, { paddingBottom: insets.bottom + spacing.lg }]}
      ListHeaderComponent={
        <View style={styles.header}>
          <Text style={styles.intro}>{t('licenses.intro')}</Text>
          <TextField
            ltr
            label={t('licenses.search')}
            value={query}
            onChangeText={setQuery}
            autoCapitalize="none"
            autoCorrect={false}
          />
        </View>
      }
      renderItem={({ item }) => {
        const key = packageKey(item)
        const text = item.text === null ? null : list.texts[item.text]
        return (
          <Package
            about={item}
            text={key === open ? (text ?? t('licenses.standardTerms', { license: item.license })) : null}
            onPress={() => setOpen(key === open ? null : key)}
          />
        )
      }}
    />
  )
}

interface PackageProps {
  about: PackageLicense
  /** Null: closed. */
  text: string | null
  onPress(): void
}

function Package({ about: { name, version, license, author }, text, onPress }: PackageProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.package}>
      <Pressable
        role="button"
        aria-label={`${name} ${version}, ${license}`}
        aria-expanded={text !== null}
        accessibilityHint={t('licenses.showText')}
        onPress={onPress}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <Text style={styles.name}>{`${name} ${version}`}</Text>
        <Text style={styles.license}>{author ? `${license} · ${author}` : license}</Text>
      </Pressable>
      {text === null ? null : (
        <Text selectable style={styles.text}>
          {text}
        </Text>
      )}
    </View>
  )
}

/** Names, licences and their texts are English, whatever the app speaks. */
const LTR = { textAlign: 'left', writingDirection: 'ltr' } as const

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    header: { gap: spacing.md, paddingBottom: spacing.md },
    intro: { color: palette.muted, fontSize: 15 },
    license: { ...LTR, color: palette.muted, fontSize: 13 },
    list: { alignSelf: 'center', gap: spacing.sm, maxWidth: 640, padding: spacing.md, width: '100%' },
    name: { ...LTR, color: palette.text, fontSize: 15, fontWeight: '600' },
    package: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 12,
      borderWidth: 1,
    },
    pressed: { opacity: 0.6 },
    row: { justifyContent: 'center', minHeight: 44, padding: spacing.sm + 4 },
    screen: { backgroundColor: palette.background },
    text: { ...LTR, color: palette.muted, fontSize: 12, padding: spacing.sm + 4, paddingTop: 0 },
  })
