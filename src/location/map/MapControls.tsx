import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { Glyph, type IconName } from '../../ui/Glyph'
import { usePalette } from '../../ui/theme'
import { LOCK_LAYER_Z } from './MapLockLayer'
import { isRotatedOrTilted, isTilted, normalizeBearing } from './tilt'

export interface MapControlsProps {
  bearing: number
  pitch: number
  /** Absent: nobody knows where the user is. */
  onLocate?(): void
  onToggle3d(): void
  onResetNorth(): void
}

export function MapControls({ bearing, pitch, onLocate, onToggle3d, onResetNorth }: MapControlsProps) {
  const { t } = useTranslation()
  const tilted = isTilted(pitch)
  return (
    <View style={styles.column}>
      {isRotatedOrTilted(bearing, pitch) ? (
        <MapButton
          icon="navigate"
          label={t('mapControls.northUp')}
          turnedDeg={-45 - normalizeBearing(bearing)} // the icon itself points to the north-east
          onPress={onResetNorth}
        />
      ) : null}
      <MapButton
        icon={tilted ? 'map-outline' : 'cube-outline'}
        label={t(tilted ? 'mapControls.view2d' : 'mapControls.view3d')}
        onPress={onToggle3d}
      />
      {onLocate ? <MapButton icon="locate" label={t('mapControls.myLocation')} onPress={onLocate} /> : null}
    </View>
  )
}

interface MapButtonProps {
  icon: IconName
  label: string
  turnedDeg?: number
  onPress(): void
}

function MapButton({ icon, label, turnedDeg = 0, onPress }: MapButtonProps) {
  const { accent, glass, glassBorder } = usePalette()
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={[styles.button, { backgroundColor: glass, borderColor: glassBorder }]}
    >
      <Glyph name={icon} size={20} color={accent} style={{ transform: [{ rotate: `${turnedDeg}deg` }] }} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    borderRadius: 22,
    borderWidth: StyleSheet.hairlineWidth,
    height: 44,
    justifyContent: 'center',
    width: 44,
  },
  column: {
    bottom: 6,
    gap: 6,
    pointerEvents: 'box-none',
    position: 'absolute',
    right: 6,
    zIndex: LOCK_LAYER_Z + 100,
  },
})
