import { useRef } from 'react'
import { type GestureResponderEvent, Pressable, StyleSheet, View } from 'react-native'
import { currentLanguage, isRTLLanguage, useTranslation } from '../../i18n/i18n'
import { useLargeTargets } from '../../ui/accessibility'
import { IconText } from '../../ui/IconText'
import { placeOf } from '../../ui/placeOf'
import { Text } from '../../ui/Text'
import { nativeDir, type Palette, usePalette, useThemedStyles, webDir } from '../../ui/theme'
import { isDoubleTap, type Tap } from './doubleTap'

/** Over everything that a map draws. Buttons on the map lie higher still, or it takes their presses. */
export const LOCK_LAYER_Z = 1100

interface MapLockLayerProps {
  interactive: boolean
  onUnlock(): void
  onLock(): void
}

/** A map in a page that scrolls: locked, it leaves all touches to the page, but for a double tap. */
export function MapLockLayer({ interactive, onUnlock, onLock }: MapLockLayerProps) {
  return interactive ? <Unlocked onLock={onLock} /> : <Locked onUnlock={onUnlock} />
}

function Locked({ onUnlock }: Pick<MapLockLayerProps, 'onUnlock'>) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const last = useRef<Tap | null>(null)
  const press = (event: GestureResponderEvent) => {
    const place = placeOf(event)
    const tap = place && { at: Date.now(), ...place }
    if (tap && !isDoubleTap(last.current, tap)) {
      last.current = tap
      return
    }
    last.current = null
    onUnlock()
  }
  return (
    <Pressable
      role="button"
      aria-label={t('mapLock.unlockA11y')}
      accessibilityActions={[{ name: 'activate' }]}
      onAccessibilityAction={onUnlock}
      onPress={press}
      style={layout.layer}
    >
      <View style={styles.hint}>
        <Text style={styles.hintText}>{t('mapLock.hint')}</Text>
      </View>
    </Pressable>
  )
}

function Unlocked({ onLock }: Pick<MapLockLayerProps, 'onLock'>) {
  const { t } = useTranslation()
  const { primaryText } = usePalette()
  const largeTargets = useLargeTargets()
  const styles = useThemedStyles(makeStyles)
  const direction = isRTLLanguage(currentLanguage()) ? 'rtl' : 'ltr' // the map's own is always the same
  return (
    <View style={[layout.layer, layout.open]}>
      <View {...webDir(direction)} style={[styles.badge, nativeDir(direction)]}>
        <IconText icon="lock-open-outline" iconColor="#FFFFFF" style={styles.badgeText}>
          {t('mapLock.active')}
        </IconText>
        <Pressable
          role="button"
          aria-label={t('mapLock.lockA11y')}
          hitSlop={8}
          onPress={onLock}
          style={[styles.lock, largeTargets && styles.large]}
        >
          <IconText icon="lock-closed" iconColor={primaryText} style={styles.lockText}>
            {t('mapLock.lock')}
          </IconText>
        </Pressable>
      </View>
    </View>
  )
}

const layout = StyleSheet.create({
  layer: {
    alignItems: 'center',
    elevation: 4,
    inset: 0,
    position: 'absolute',
    zIndex: LOCK_LAYER_Z,
  },
  open: { pointerEvents: 'box-none' },
})

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    badge: {
      alignItems: 'center',
      backgroundColor: 'rgba(26,26,31,0.75)',
      borderRadius: 16,
      flexDirection: 'row',
      gap: 8,
      marginTop: 8,
      paddingEnd: 4,
      paddingStart: 12,
      paddingVertical: 4,
    },
    badgeText: { color: '#FFFFFF', fontSize: 12, fontWeight: '700' },
    hint: {
      backgroundColor: 'rgba(26,26,31,0.6)',
      borderRadius: 12,
      marginBottom: 8,
      marginHorizontal: 56, // buttons lie on either side
      marginTop: 'auto',
      paddingHorizontal: 12,
      paddingVertical: 6,
      pointerEvents: 'none',
    },
    hintText: { color: '#FFFFFF', fontSize: 12, fontWeight: '600', textAlign: 'center', userSelect: 'none' },
    large: { justifyContent: 'center', minHeight: 44, minWidth: 44 },
    lock: {
      backgroundColor: palette.primary,
      borderRadius: 12,
      paddingHorizontal: 10,
      paddingVertical: 6,
    },
    lockText: { color: palette.primaryText, fontSize: 12, fontWeight: '700' },
  })
