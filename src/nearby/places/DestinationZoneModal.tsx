import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { DestinationZone } from '../../services/records/common'
import { Button } from '../../ui/Button'
import { CheckRow } from '../../ui/CheckRow'
import { Glyph } from '../../ui/Glyph'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, usePalette, useThemedStyles } from '../../ui/theme'
import { zoneSeverity } from './destinationZones'

export interface DestinationZoneModalProps {
  /** Null: there is nothing to warn of. */
  zone: DestinationZone | null
  onConfirm(zone: DestinationZone): void
  onCancel(): void
}

/** A place where the law or safety is at stake. It counts only once the user has taken note. */
export function DestinationZoneModal({ zone, onConfirm, onCancel }: DestinationZoneModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const [accepted, setAccepted] = useState<DestinationZone | null>(null)
  if (!zone && accepted) setAccepted(null) // the next place needs a tick of its own
  const isAccepted = zone !== null && accepted === zone
  const isProhibited = zoneSeverity(zone) === 'prohibited'
  return (
    <Dialog
      visible={zone !== null}
      label={zone ? t(`destinationZone.${zone}.title`) : undefined}
      onBack={onCancel}
      footer={
        <>
          <Button
            label={t('destinationZone.confirm')}
            disabled={!isAccepted}
            onPress={() => {
              if (zone) onConfirm(zone)
            }}
          />
          <Button label={t('destinationZone.cancel')} variant="secondary" onPress={onCancel} />
        </>
      }
    >
      {zone ? (
        <>
          <Glyph
            name="warning"
            size={40}
            color={isProhibited ? palette.danger : palette.warning}
            style={styles.icon}
          />
          <Text role="heading" style={[styles.title, isProhibited && styles.prohibited]}>
            {t(`destinationZone.${zone}.title`)}
          </Text>
          {t(`destinationZone.${zone}.body`)
            .split(' • ')
            .map(paragraph => (
              <Text key={paragraph} style={styles.text}>
                {paragraph}
              </Text>
            ))}
          <Text style={styles.note}>{t('destinationZone.common')}</Text>
          <CheckRow
            label={t('destinationZone.ack')}
            checked={isAccepted}
            onToggle={() => setAccepted(isAccepted ? null : zone)}
          />
        </>
      ) : null}
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    icon: { alignSelf: 'center' },
    note: { color: palette.muted, fontSize: 13 },
    prohibited: { color: palette.danger },
    text: { color: palette.text, fontSize: 15 },
    title: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
  })
