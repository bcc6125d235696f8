import type { RefObject } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { MapHandle } from '../../platform/vectorMap'
import { Glyph } from '../../ui/Glyph'
import { usePalette } from '../../ui/theme'
import { LOCK_LAYER_Z } from './MapLockLayer'

/** Whose map it is: its licence wants that said, and the map's own button lies where our buttons are. */
export function MapAttributionButton({ mapRef }: { mapRef: RefObject<MapHandle | null> }) {
  const { t } = useTranslation()
  const { accent } = usePalette()
  return (
    <Pressable
      role="button"
      aria-label={t('mapAttribution.label')}
      hitSlop={6}
      onPress={() => mapRef.current?.showAttribution().catch(() => undefined)}
      style={styles.button}
    >
      <Glyph name="information-circle-outline" size={22} color={accent} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    borderRadius: 22,
    bottom: 4,
    elevation: 5,
    height: 44,
    justifyContent: 'center',
    left: 4,
    position: 'absolute',
    width: 44,
    zIndex: LOCK_LAYER_Z + 1, // below the lock layer it could not be pressed
  },
})
