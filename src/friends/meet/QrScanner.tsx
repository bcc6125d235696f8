import { useCallback, useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { onAppState } from '../../platform/appState'
import { type Camera, loadCamera } from '../../platform/camera'
import type { Permission } from '../../platform/once'
import { trackPermission } from '../../services/api'
import { Button } from '../../ui/Button'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useRuns } from '../../ui/useRuns'

const UNASKED: Permission = { granted: false, canAskAgain: true }

export interface QrScannerProps {
  /** Over and over while a code is in view. */
  onScanned(text: string): void
}

export function QrScanner(props: QrScannerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const camera = loadCamera()
  if (!camera) return <Text style={styles.text}>{t('qrConnect.noCamera')}</Text>
  return <Reader camera={camera} {...props} />
}

function Reader({ camera, onScanned }: QrScannerProps & { camera: Camera }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const begin = useRuns()
  const [permission, setPermission] = useState<Permission | null>(null)

  const learn = useCallback(
    async (question: Promise<Permission>) => {
      const isNewest = begin()
      const answer = await question.catch(() => null)
      if (isNewest()) setPermission(now => answer ?? now ?? UNASKED)
      return answer
    },
    [begin],
  )
  useEffect(() => {
    let isHere = true
    const start = async () => {
      const now = await learn(camera.permission('camera'))
      if (!isHere || now?.granted || now?.canAskAgain === false) return
      const answer = await learn(camera.requestPermission('camera'))
      if (answer) trackPermission('camera', answer.granted)
    }
    void start()
    const stop = onAppState(state => {
      if (state === 'active') void learn(camera.permission('camera')) // it may have been allowed in the settings
    })
    return () => {
      isHere = false
      stop()
    }
  }, [camera, learn])

  if (!permission) return <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
  if (permission.granted) {
    return (
      <View style={styles.box}>
        <camera.View facing="back" onQrText={onScanned} style={StyleSheet.absoluteFill} />
        <View style={styles.aim} />
      </View>
    )
  }
  if (!permission.canAskAgain) return <Text style={styles.text}>{t('qrConnect.cameraDenied')}</Text>
  return (
    <>
      <Text style={styles.text}>{t('qrConnect.askCamera')}</Text>
      <Button
        variant="secondary"
        label={t('qrConnect.allowCamera')}
        onPress={() => void learn(camera.requestPermission('camera'))}
      />
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    aim: {
      borderColor: '#FFFFFF',
      borderRadius: 20,
      borderWidth: 3,
      height: 170,
      pointerEvents: 'none',
      width: 170,
    },
    box: {
      alignItems: 'center',
      backgroundColor: '#000000',
      borderRadius: 16,
      height: 240,
      justifyContent: 'center',
      marginVertical: spacing.xs,
      overflow: 'hidden',
    },
    text: { color: palette.text, fontSize: 15 },
  })
