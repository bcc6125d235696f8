import { type ComponentRef, useRef } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, type TextInput, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { hideKeyboard } from '../../platform/keyboard'
import { bringIntoView } from '../../platform/page'
import type { Destination } from '../../services/records/activities'
import type { PlaceResult } from '../../services/records/places'
import { FieldLabel } from '../../ui/FieldLabel'
import { Glyph } from '../../ui/Glyph'
import { Input } from '../../ui/Input'
import { RemoveButton } from '../../ui/RemoveButton'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../../ui/theme'
import { DestinationZoneModal } from './DestinationZoneModal'
import type { PlaceChoice } from './usePlaceChoice'

export interface LocationPickerProps {
  choice: PlaceChoice
  /** What it asks for stands above it already. */
  bare?: boolean
}

/** Finds the place where people meet. */
export function LocationPicker({ choice, bare = false }: LocationPickerProps) {
  const { t } = useTranslation()
  return (
    <View style={styles.picker}>
      {bare ? null : <FieldLabel aria-hidden={!choice.value}>{t('destination.label')}</FieldLabel>}
      {choice.value ? (
        <ChosenPlace place={choice.value} onClear={choice.clear} />
      ) : (
        <PlaceSearch choice={choice} />
      )}
      <DestinationZoneModal zone={choice.zone} onConfirm={choice.accept} onCancel={choice.refuse} />
    </View>
  )
}

interface ChosenPlaceProps {
  place: Destination
  onClear(): void
}

function ChosenPlace({ place, onClear }: ChosenPlaceProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  return (
    <View style={styles.value}>
      <Glyph name="location" size={20} color={palette.primary} />
      <Text numberOfLines={1} style={[styles.name, styles.chosen]}>
        {place.name}
      </Text>
      <RemoveButton size={20} label={t('destination.clear')} onPress={onClear} />
    </View>
  )
}

function PlaceSearch({ choice }: { choice: PlaceChoice }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const field = useRef<ComponentRef<typeof TextInput>>(null)
  const { search, checked } = choice
  const pick = (place: PlaceResult) => {
    field.current?.blur()
    hideKeyboard()
    void choice.pick(place)
  }
  const { places, isEmpty, failed, isAsked, isSearching } = search
  return (
    <>
      <Input
        ref={field}
        aria-label={t('destination.label')}
        placeholder={t('destination.placeholder')}
        accessibilityHint={t('destination.hint')}
        autoCorrect={false}
        returnKeyType="search"
        editable={!checked}
        value={checked?.name ?? search.text}
        onChangeText={search.type}
      />
      {isSearching || checked ? (
        <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
      ) : null}
      {isAsked && !isSearching && isEmpty ? (
        <Text aria-live="polite" onLayout={bringIntoView} style={styles.note}>
          {t(failed ? 'destination.unavailable' : 'destination.noResults')}
        </Text>
      ) : null}
      {isAsked && places.length > 0 ? (
        <View onLayout={bringIntoView} style={styles.places}>
          {places.map((place, index) => (
            <Pressable
              key={place.id}
              role="button"
              onPress={() => pick(place)}
              style={({ pressed }) => [styles.place, index > 0 && styles.next, pressed && styles.pressed]}
            >
              <Text style={styles.name}>{place.name}</Text>
              {place.subtitle ? <Text style={styles.note}>{place.subtitle}</Text> : null}
            </Pressable>
          ))}
        </View>
      ) : null}
    </>
  )
}

const styles = StyleSheet.create({ picker: { gap: spacing.sm } })

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chosen: { flex: 1 },
    name: { color: palette.text, flexShrink: 1, fontSize: 16, textAlign: textStart },
    next: { borderColor: palette.border, borderTopWidth: 1 },
    note: { color: palette.muted, fontSize: 14, textAlign: textStart },
    place: { minHeight: 44, justifyContent: 'center', padding: spacing.sm + 4 },
    places: { borderColor: palette.border, borderRadius: 10, borderWidth: 1, overflow: 'hidden' },
    pressed: { backgroundColor: palette.accentSoft },
    value: {
      alignItems: 'center',
      borderColor: palette.border,
      borderRadius: 10,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.sm,
      minHeight: 48,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
  })
