import { useCallback, useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { type Camera, loadCamera } from '../../platform/camera'
import type { Permission } from '../../platform/once'
import { trackPermission } from '../../services/api'
import { Button } from '../../ui/Button'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useRuns } from '../../ui/useRuns'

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

  const ask = useCallback(async () => {
    const isNewest = begin()
    const answer = await camera.requestPermission('camera').catch(() => null)
    if (answer && isNewest()) setPermission(answer)
    return answer
  }, [camera, begin])
  useEffect(() => {
    const isNewest = begin()
    camera.permission('camera').then(
      async now => {
        if (!isNewest()) return
        setPermission(now)
        if (now.granted || !now.canAskAgain) return
        const answer = await ask()
        if (answer) trackPermission('camera', answer.granted)
      },
      () => {
        if (isNewest()) setPermission({ granted: false, canAskAgain: true })
      },
    )
  }, [camera, begin, ask])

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
      <Button variant="secondary" label={t('qrConnect.allowCamera')} onPress={() => void ask()} />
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
