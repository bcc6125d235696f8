import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { loadCamera } from '../../platform/camera'
import { useReducedMotion } from '../../ui/accessibility'
import { ErrorPopupHost } from '../../ui/ErrorPopupHost'
import { Modal } from '../../ui/Modal'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { Gallery } from './Gallery'
import { LiveCamera } from './LiveCamera'
import {
  chatMediaFrom,
  coverFrom,
  discardTemp,
  type MediaPickResult,
  type PickedAsset,
  pickChatMedia,
  pickCoverPhoto,
} from './pickedMedia'
import { Veil } from './Veil'

/** `cover`: one photo in the shape of a cover. */
export type CaptureMode = 'chat' | 'cover'

export interface MediaCaptureSheetProps {
  visible: boolean
  mode: CaptureMode
  onClose(): void
  /** Never `cancelled`, and nothing any more once it was closed. The owner closes it. */
  onResult(result: MediaPickResult): void
}

/** Where a photo or video is taken or chosen. */
export function MediaCaptureSheet({ visible, onClose, ...props }: MediaCaptureSheetProps) {
  const { t } = useTranslation()
  const still = useReducedMotion()
  return (
    <Modal
      visible={visible}
      aria-label={t(props.mode === 'chat' ? 'capture.titleChat' : 'capture.titlePhoto')}
      statusBarTranslucent
      animationType={still ? 'none' : 'slide'}
      onRequestClose={onClose}
    >
      {visible ? <Capture onClose={onClose} {...props} /> : null}
    </Modal>
  )
}

const WAYS = {
  chat: { convert: chatMediaFrom, pick: pickChatMedia },
  cover: { convert: coverFrom, pick: pickCoverPhoto },
}

function Capture({ mode, onClose, onResult }: Omit<MediaCaptureSheetProps, 'visible'>) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { convert, pick } = WAYS[mode]
  const camera = loadCamera()
  const [inGallery, setInGallery] = useState(camera === null)
  const begin = useRuns()

  const choice = useGuarded(async (choose: () => Promise<MediaPickResult>) => {
    const isOpen = begin()
    const result = await choose().catch((): MediaPickResult => ({ status: 'refused', reason: 'corrupt' }))
    if (isOpen()) {
      if (result.status !== 'cancelled') onResult(result)
    } else if (result.status === 'picked') {
      discardTemp(result.media) // whoever goes back wants nothing sent
    } else if (result.status === 'trim') {
      discardTemp(result.video)
    }
  })
  const take = (asset: PickedAsset) => void choice.run(() => convert(asset))

  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each opening
  useEffect(() => {
    if (!camera) void choice.run(() => pick('camera'))
  }, [])

  return (
    <View style={styles.screen}>
      {camera && !inGallery ? (
        <LiveCamera
          camera={camera}
          mode={mode}
          onBack={onClose}
          onGallery={() => setInGallery(true)}
          onCaptured={take}
        />
      ) : (
        <Gallery
          mode={mode}
          onClose={onClose}
          onAllPhotos={() => void choice.run(() => pick('library'))}
          onPick={getAsset => void choice.run(async () => convert(await getAsset()))}
        />
      )}
      {choice.busy ? <Veil text={t('capture.preparing')} /> : null}
      <ErrorPopupHost />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    screen: { backgroundColor: palette.background, flex: 1 },
  })
