import { useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../../i18n/i18n'
import { onAppState } from '../../platform/appState'
import type { Camera } from '../../platform/camera'
import { openAppSettings } from '../../platform/links'
import type { Permission } from '../../platform/once'
import { trackPermission } from '../../services/api'
import { Button } from '../../ui/Button'
import { Glyph } from '../../ui/Glyph'
import { useSides } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { spacing, useThemedStyles } from '../../ui/theme'
import { OverlayButton } from './OverlayButton'
import { Viewfinder, type ViewfinderProps } from './Viewfinder'

export type LiveCameraProps = Omit<ViewfinderProps, 'microphone' | 'askMicrophone'>

/** Asks for the camera, then shows what it sees. */
export function LiveCamera(props: LiveCameraProps) {
  const styles = useThemedStyles(makeStyles)
  const { t } = useTranslation()
  const insets = useSafeAreaInsets()
  const sides = useSides()
  const { camera, onBack } = props
  const { permission, microphone, ask, askMicrophone } = usePermissions(camera)
  if (permission?.granted && microphone) {
    return <Viewfinder {...props} microphone={microphone} askMicrophone={askMicrophone} />
  }
  return (
    <View style={styles.screen}>
      {permission && !permission.granted ? (
        <View style={styles.denied}>
          <Glyph name="camera-outline" size={44} color="#FFFFFF" />
          <Text style={styles.ask}>
            {t(permission.canAskAgain ? 'capture.cameraAsk' : 'capture.cameraDenied')}
          </Text>
          {permission.canAskAgain ? (
            <Button label={t('capture.allowCamera')} onPress={ask} />
          ) : (
            <Button
              label={t('capture.openSettings')}
              onPress={() => void openAppSettings().catch(() => undefined)}
            />
          )}
        </View>
      ) : null}
      <OverlayButton
        icon="close"
        label={t('capture.close')}
        onPress={onBack}
        style={[styles.corner, { start: sides.start + spacing.md, top: insets.top + spacing.md }]}
      />
    </View>
  )
}

const REFUSED: Permission = { granted: false, canAskAgain: false }

function usePermissions(camera: Camera) {
  const [permission, setPermission] = useState<Permission | null>(null)
  const [microphone, setMicrophone] = useState<Permission | null>(null)
  const isAsking = useRef(false)

  const ask = useCallback(async () => {
    isAsking.current = true
    const answer = await camera.requestPermission('camera').catch(() => null)
    isAsking.current = false
    if (answer) trackPermission('camera', answer.granted)
    setPermission(answer ?? { granted: false, canAskAgain: true })
  }, [camera])

  useEffect(() => {
    const look = async () => {
      const [seen, heard] = await Promise.all([
        camera.permission('camera').catch(() => REFUSED),
        camera.permission('microphone').catch(() => REFUSED),
      ])
      setMicrophone(heard)
      return seen
    }
    void look().then(seen => {
      if (seen.granted || !seen.canAskAgain) setPermission(seen)
      else void ask()
    })
    // the user may have been in the settings
    return onAppState(state => {
      if (state === 'active' && !isAsking.current) void look().then(setPermission)
    })
  }, [camera, ask])

  const askMicrophone = async () => {
    const answer = await camera.requestPermission('microphone').catch(() => REFUSED)
    setMicrophone(answer)
  }
  return { permission, microphone, ask: () => void ask(), askMicrophone }
}

// on black, whatever the theme
const makeStyles = () =>
  StyleSheet.create({
    ask: { color: '#FFFFFF', fontSize: 17, lineHeight: 24, maxWidth: 420, textAlign: 'center' },
    corner: { position: 'absolute' },
    denied: { alignItems: 'center', flex: 1, gap: spacing.lg, justifyContent: 'center', padding: spacing.xl },
    screen: { backgroundColor: '#000000', flex: 1 },
  })
