import { ActivityIndicator, StyleSheet, useWindowDimensions } from 'react-native'
import { dateText } from '../../i18n/dates'
import { useTranslation } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import type { ActivityQr } from '../../services/records/activities'
import type { Id } from '../../services/records/common'
import { Button } from '../../ui/Button'
import { fittingSize } from '../../ui/fittingSize'
import { QrCode } from '../../ui/QrCode'
import { BottomSheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useActivityQr } from './useActivityQr'

export interface ActivityQrModalProps {
  /** Null: closed. */
  intentId: Id | null
  title: string
  onClose(): void
}

/** What others scan, or type, to see the activity. */
export function ActivityQrModal({ intentId, ...props }: ActivityQrModalProps) {
  return intentId ? <QrSheet key={intentId} intentId={intentId} {...props} /> : null
}

function QrSheet({ intentId, title, onClose }: ActivityQrModalProps & { intentId: Id }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { qr, error } = useActivityQr(intentId)
  return (
    <BottomSheet
      visible
      label={title}
      onClose={onClose}
      footer={<Button variant="secondary" label={t('participantCard.close')} onPress={onClose} />}
    >
      <Text role="heading" numberOfLines={2} style={styles.title}>
        {title}
      </Text>
      {error ? (
        <Text role="alert" style={styles.text}>
          {errorMessage(t, error)}
        </Text>
      ) : null}
      {qr ? <Code qr={qr} /> : null}
      {qr || error ? null : <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />}
      <Text style={styles.hint}>{t('activityQr.hint')}</Text>
    </BottomSheet>
  )
}

/** What the letters take up with the room between them. */
const SPACED = 1.45

function Code({ qr }: { qr: ActivityQr }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { width } = useWindowDimensions()
  const fontSize = Math.min(styles.code.fontSize, fittingSize(qr.code, (width - 2 * spacing.lg) / SPACED))
  const time = dateText(qr.expires_at, {
    weekday: 'short',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  })
  return (
    <>
      <QrCode value={qr.payload} size={240} />
      <Text selectable style={[styles.code, { fontSize, letterSpacing: 0.15 * fontSize }]}>
        {qr.code}
      </Text>
      <Text style={styles.text}>{t('activityQr.validUntil', { time })}</Text>
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    code: {
      color: palette.text,
      fontSize: 22,
      fontWeight: '700',
      textAlign: 'center',
      writingDirection: 'ltr',
    },
    hint: { color: palette.muted, fontSize: 14, textAlign: 'center' },
    text: { color: palette.text, fontSize: 15, textAlign: 'center' },
    title: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
  })
