import type { CameraView } from 'expo-camera'
import { type ComponentType, type Ref, useImperativeHandle, useRef } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { hasNative } from './native'
import { once, type Permission } from './once'
import { askInTurn } from './question'

export interface CameraHandle {
  /** In full quality, without EXIF. */
  takePicture(): Promise<{ uri: string; width: number; height: number }>
  /** Resolves when it is stopped, or full; null: there is nothing to keep. */
  record(options: { maxSeconds: number }): Promise<{ uri: string } | null>
  stopRecording(): void
}
export interface CameraProps {
  ref?: Ref<CameraHandle>
  facing: 'front' | 'back'
  mode?: 'picture' | 'video'
  /** The front camera's pictures as a mirror would show them. */
  mirror?: boolean
  /** Records without sound. Sound needs the microphone's permission. */
  mute?: boolean
  /** Again after each change of facing or mode. */
  onReady?(): void
  /** Over and over while the code is in view. */
  onQrText?(text: string): void
  style?: StyleProp<ViewStyle>
}
/** Only one `View` may be on the screen. */
export interface Camera {
  View: ComponentType<CameraProps>
  permission(kind: 'camera' | 'microphone'): Promise<Permission>
  requestPermission(kind: 'camera' | 'microphone'): Promise<Permission>
}

export const loadCamera = once<Camera>(() => {
  if (!hasNative('ExpoCamera')) return null
  const C = require('expo-camera') as typeof import('expo-camera')

  function View({ ref, onReady, onQrText, ...props }: CameraProps) {
    const view = useRef<CameraView>(null)
    useImperativeHandle(ref, () => {
      let isWanted = false
      return {
        async takePicture() {
          const picture = await view.current?.takePictureAsync({ quality: 1, exif: false })
          if (!picture) throw new Error('the camera has gone')
          return { uri: picture.uri, width: picture.width, height: picture.height }
        },
        async record({ maxSeconds }) {
          isWanted = true
          // `mute` reaches the native view with the next frame, which the recording would overtake
          await new Promise(requestAnimationFrame)
          if (!isWanted) return null
          const clip = await view.current?.recordAsync({ maxDuration: maxSeconds })
          return clip ? { uri: clip.uri } : null
        },
        stopRecording() {
          isWanted = false
          view.current?.stopRecording()
        },
      }
    }, [])
    return (
      <C.CameraView
        {...props}
        ref={view}
        animateShutter={false}
        videoQuality="720p"
        barcodeScannerSettings={onQrText && QR_ONLY}
        onCameraReady={onReady}
        // `data` is what a person is to read, and may leave out a part of the code
        onBarcodeScanned={onQrText && (({ raw, data }) => onQrText(raw ?? data))}
      />
    )
  }

  return {
    View,
    async permission(kind) {
      const { granted, canAskAgain } = await (kind === 'camera'
        ? C.Camera.getCameraPermissionsAsync()
        : C.Camera.getMicrophonePermissionsAsync())
      return { granted, canAskAgain }
    },
    async requestPermission(kind) {
      const { granted, canAskAgain } = await askInTurn(() =>
        kind === 'camera'
          ? C.Camera.requestCameraPermissionsAsync()
          : C.Camera.requestMicrophonePermissionsAsync(),
      )
      return { granted, canAskAgain }
    },
  }
})

const QR_ONLY = { barcodeTypes: ['qr' as const] }
