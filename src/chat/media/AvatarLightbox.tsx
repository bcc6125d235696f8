import { useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../../i18n/i18n'
import { RemoteImage } from '../../platform/remote'
import { resolveMediaUrl } from '../../services/media'
import type { Person } from '../../services/records/common'
import { initialOf } from '../../ui/Avatar'
import { useReducedMotion } from '../../ui/accessibility'
import { Modal } from '../../ui/Modal'
import { useSides } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { lightboxSize } from './mediaRules'
import { OverlayButton } from './OverlayButton'
import { ZoomableView } from './ZoomableView'

/** Between the photo and the lower edge of the name. */
const NAME_ROOM = 56

export interface AvatarLightboxProps {
  /** Null: nothing is shown. */
  person: Person | null
  onClose(): void
}

/** Somebody's profile photo, enlarged. */
export function AvatarLightbox({ person, onClose }: AvatarLightboxProps) {
  const { t } = useTranslation()
  const still = useReducedMotion()
  const name = person?.display_name || t('nearby.anonymous')
  return (
    <Modal
      visible={person !== null}
      aria-label={t('chatMenu.photoOf', { name })}
      transparent
      statusBarTranslucent
      animationType={still ? 'none' : 'fade'}
      onRequestClose={onClose}
    >
      {person ? <Enlarged person={person} onClose={onClose} /> : null}
    </Modal>
  )
}

function Enlarged({ person, onClose }: { person: Person; onClose(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
  const { end } = useSides()
  const window = useWindowDimensions()
  const side = lightboxSize(window)
  const below = (window.height - side) / 2 - NAME_ROOM
  const [failed, setFailed] = useState(false)
  const uri = failed ? null : resolveMediaUrl(person.avatar_url)
  const name = person.display_name || t('nearby.anonymous')
  const box = { height: side, width: side }
  return (
    <View style={styles.behind}>
      <ZoomableView contentWidth={side} contentHeight={side} onSingleTap={onClose}>
        {uri ? (
          <RemoteImage
            source={{ uri }}
            fit="cover"
            label={t('chatMenu.photoOf', { name })}
            fadeMs={150}
            style={[styles.photo, box]}
            onError={() => setFailed(true)}
          />
        ) : (
          <View style={[styles.photo, styles.letterBox, box]}>
            <Text allowFontScaling={false} style={[styles.letter, { fontSize: 0.4 * side }]}>
              {initialOf(person.display_name)}
            </Text>
          </View>
        )}
      </ZoomableView>
      <Text numberOfLines={1} style={[styles.name, { bottom: Math.max(below, insets.bottom + spacing.lg) }]}>
        {name}
      </Text>
      <OverlayButton
        icon="close"
        label={t('group.close')}
        onPress={onClose}
        style={[styles.close, { end: end + spacing.md, top: insets.top + spacing.md }]}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    behind: { backgroundColor: 'rgba(0,0,0,0.92)', flex: 1 },
    close: { position: 'absolute' },
    letter: { color: palette.primaryText, fontWeight: '700' },
    letterBox: { alignItems: 'center', backgroundColor: palette.primary, justifyContent: 'center' },
    name: {
      alignSelf: 'center',
      backgroundColor: 'rgba(0,0,0,0.6)', // a phone held sideways has no room below the photo
      borderRadius: 12,
      color: '#FFFFFF',
      fontSize: 18,
      fontWeight: '600',
      maxWidth: '90%',
      overflow: 'hidden',
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
      pointerEvents: 'none',
      position: 'absolute',
    },
    photo: { borderRadius: 24, overflow: 'hidden' },
  })
