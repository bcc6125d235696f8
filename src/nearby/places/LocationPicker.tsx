import { type ComponentRef, useEffect, useRef, useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, type TextInput, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { hideKeyboard } from '../../platform/keyboard'
import { placesApi } from '../../services/api'
import type { Destination } from '../../services/records/activities'
import type { DestinationZone } from '../../services/records/common'
import type { PlaceResult } from '../../services/records/places'
import { Glyph } from '../../ui/Glyph'
import { RemoveButton } from '../../ui/RemoveButton'
import { Text } from '../../ui/Text'
import { TextField } from '../../ui/TextField'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../../ui/theme'
import { useRuns } from '../../ui/useRuns'
import { DestinationZoneModal } from './DestinationZoneModal'
import { usePlaceSearch } from './usePlaceSearch'

export interface LocationPickerProps {
  value: Destination | null
  /** With the zone that the user has been warned of, where the place lies in one. */
  onChange(place: Destination | null, zone: DestinationZone | null): void
  /** A place has been picked and is not in `value` yet: whoever sends that has to wait. */
  onPending?(isPending: boolean): void
  disabled?: boolean
}

/** Finds the place where people meet. */
export function LocationPicker({ value, onChange, onPending, disabled = false }: LocationPickerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const search = usePlaceSearch()
  const field = useRef<ComponentRef<typeof TextInput>>(null)
  /** Whether the user has to be warned of it is being asked. */
  const [checked, setChecked] = useState<Destination | null>(null)
  const [warned, setWarned] = useState<{ place: Destination; zone: DestinationZone } | null>(null)
  const begin = useRuns()

  const pending = useRef(onPending)
  useEffect(() => {
    pending.current = onPending
  })
  const isPending = checked !== null || warned !== null
  useEffect(() => {
    if (!isPending) return
    pending.current?.(true)
    return () => pending.current?.(false)
  }, [isPending])

  const pick = async ({ name, lat, lng }: PlaceResult) => {
    const isNewest = begin()
    search.clear()
    field.current?.blur()
    hideKeyboard()
    const place = { name, lat, lng }
    setChecked(place)
    // without an answer the server still asks for what it wants when the activity is published
    const reply = await placesApi.zone(lat, lng).catch(() => null)
    if (!isNewest()) return
    setChecked(null)
    if (reply?.zone) setWarned({ place, zone: reply.zone })
    else onChange(place, null)
  }

  if (value) {
    return (
      <View style={styles.picker}>
        <Text style={styles.label}>{t('destination.label')}</Text>
        <View style={styles.value}>
          <Glyph name="location" size={20} color={palette.primary} />
          <Text numberOfLines={1} style={[styles.name, styles.chosen]}>
            {value.name}
          </Text>
          <RemoveButton
            size={20}
            label={t('destination.clear')}
            disabled={disabled}
            onPress={() => {
              search.clear()
              onChange(null, null)
            }}
          />
        </View>
      </View>
    )
  }
  const { places, failed, isAsked, isSearching } = search
  return (
    <View style={styles.picker}>
      <TextField
        ref={field}
        label={t('destination.label')}
        placeholder={t('destination.placeholder')}
        accessibilityHint={t('destination.hint')}
        autoCorrect={false}
        returnKeyType="search"
        editable={!disabled && !checked}
        value={checked?.name ?? search.text}
        onChangeText={search.type}
      />
      {isSearching || checked ? (
        <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
      ) : null}
      {isAsked && !isSearching && places.length === 0 ? (
        <Text aria-live="polite" style={styles.note}>
          {t(failed ? 'destination.unavailable' : 'destination.noResults')}
        </Text>
      ) : null}
      {isAsked && places.length > 0 ? (
        <View style={styles.places}>
          {places.map((place, index) => (
            <Pressable
              key={place.id}
              role="button"
              onPress={() => void pick(place)}
              style={({ pressed }) => [styles.place, index > 0 && styles.next, pressed && styles.pressed]}
            >
              <Text style={styles.name}>{place.name}</Text>
              {place.subtitle ? <Text style={styles.note}>{place.subtitle}</Text> : null}
            </Pressable>
          ))}
        </View>
      ) : null}
      <DestinationZoneModal
        zone={warned?.zone ?? null}
        onConfirm={zone => {
          if (warned) onChange(warned.place, zone)
          setWarned(null)
        }}
        onCancel={() => setWarned(null)}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chosen: { flex: 1 },
    label: { color: palette.muted, fontSize: 14, textAlign: textStart },
    name: { color: palette.text, flexShrink: 1, fontSize: 16, textAlign: textStart },
    next: { borderColor: palette.border, borderTopWidth: 1 },
    note: { color: palette.muted, fontSize: 14, textAlign: textStart },
    picker: { gap: spacing.xs },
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
