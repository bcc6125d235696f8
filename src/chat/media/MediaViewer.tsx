import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../../i18n/i18n'
import { RemoteImage, type RemoteSource } from '../../platform/remote'
import { loadVideo, type Video } from '../../platform/video'
import type { MessageMedia } from '../../services/records/chat'
import { useReducedMotion } from '../../ui/accessibility'
import { ErrorPopupHost } from '../../ui/ErrorPopupHost'
import { Modal } from '../../ui/Modal'
import { showError } from '../../ui/popups'
import { useSides } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { MissingImage } from './MissingImage'
import { clipLength } from './mediaRules'
import { OverlayButton } from './OverlayButton'
import { type MediaAddress, useMediaSource } from './useMediaSource'
import { ZoomableView } from './ZoomableView'

export interface MediaViewerProps extends MediaAddress {
  media: MessageMedia
  onClose(): void
}

/** A photo or video of the chat on the whole screen. */
export function MediaViewer({ media, onClose, ...address }: MediaViewerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const insets = useSafeAreaInsets()
  const { end } = useSides()
  const isVideo = media.kind === 'video'
  const length = clipLength(media.duration_ms)
  return (
    <Modal
      visible
      aria-label={isVideo ? t('chat.media.a11yVideo', { length }) : t('chat.media.a11yPhoto')}
      statusBarTranslucent
      supportedOrientations={['portrait', 'landscape']}
      animationType={still ? 'none' : 'fade'}
      onRequestClose={onClose}
    >
      <View style={styles.screen}>
        <ZoomableView contentWidth={media.width} contentHeight={media.height} doubleTap={!isVideo}>
          {isVideo ? <VideoViewer {...address} /> : <PhotoViewer {...address} />}
        </ZoomableView>
        <OverlayButton
          icon="close"
          label={t('chat.media.close')}
          onPress={onClose}
          style={[styles.close, { end: end + spacing.md, top: insets.top + spacing.md }]}
        />
      </View>
      <ErrorPopupHost />
    </Modal>
  )
}

function Waiting() {
  const { t } = useTranslation()
  return <ActivityIndicator size="large" color={usePalette().primary} aria-label={t('common.loading')} />
}

function PhotoViewer(address: MediaAddress) {
  const { t } = useTranslation()
  const { source, failed } = useMediaSource(address)
  if (source === 'failed') return <MissingImage />
  if (!source) return <Waiting />
  return (
    <RemoteImage
      source={source}
      fit="contain"
      label={t('chat.media.a11yPhoto')}
      fadeMs={150}
      style={StyleSheet.absoluteFill}
      onError={failed}
    />
  )
}

function VideoViewer(address: MediaAddress) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { source, failed } = useMediaSource(address, false, 0) // too large to be fetched again and again
  const video = loadVideo()
  if (!video) return <Text style={styles.note}>{t('chat.media.updateApp')}</Text>
  if (source === 'failed') return <MissingImage />
  if (!source) return <Waiting />
  return (
    <VideoPlayerView
      video={video}
      source={source}
      onError={() => {
        showError(t('errors.generic'))
        failed()
      }}
    />
  )
}

interface VideoPlayerViewProps {
  video: Video
  source: RemoteSource
  onError(): void
}

function VideoPlayerView({ video, source, onError }: VideoPlayerViewProps) {
  const [isLoaded, setLoaded] = useState(false)
  const player = video.usePlayer(source, { loaded: () => setLoaded(true), error: onError })
  const { bottom } = useSafeAreaInsets()
  const sides = useSides()
  return (
    <>
      {/* its controls lie at its edges, where the phone's own buttons would take their presses */}
      <video.View player={player} controls style={{ bottom, position: 'absolute', top: 0, ...sides }} />
      {isLoaded ? null : <Waiting />}
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    close: { position: 'absolute' },
    note: { color: palette.text, fontSize: 16, padding: spacing.lg, textAlign: 'center' },
    screen: { backgroundColor: palette.background, flex: 1 },
  })
