import { ActivityIndicator, StyleSheet } from 'react-native'
import { weekdayTimeText } from '../../i18n/dates'
import { useTranslation } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import type { ActivityQr } from '../../services/records/activities'
import type { Id } from '../../services/records/common'
import { Button } from '../../ui/Button'
import { QrWithCode } from '../../ui/QrWithCode'
import { BottomSheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, usePalette, useThemedStyles } from '../../ui/theme'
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

function Code({ qr }: { qr: ActivityQr }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const time = weekdayTimeText(qr.expires_at)
  return (
    <>
      <QrWithCode payload={qr.payload} code={qr.code} />
      <Text style={styles.text}>{t('activityQr.validUntil', { time })}</Text>
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 14, textAlign: 'center' },
    text: { color: palette.text, fontSize: 15, textAlign: 'center' },
    title: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
  })
