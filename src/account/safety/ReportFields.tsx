import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { FieldLabel } from '../../ui/FieldLabel'
import { RadioGroup } from '../../ui/RadioGroup'
import { Text } from '../../ui/Text'
import { TextField } from '../../ui/TextField'
import { nativeDir, type Palette, spacing, useThemedStyles, webLtr } from '../../ui/theme'
import { REPORT_DETAILS_MAX, REPORT_REASONS, type ReportReason } from './reportBlock'

export interface ReportFieldsProps {
  reason: ReportReason | null
  onReason(reason: ReportReason): void
  details: string
  onDetails(details: string): void
}

export function ReportFields({ reason, onReason, details, onDetails }: ReportFieldsProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.fields}>
      <FieldLabel role="heading">{t('report.reasonLabel')}</FieldLabel>
      <RadioGroup
        label={t('report.reasonLabel')}
        options={REPORT_REASONS.map(value => ({ value, label: t(`report.reasons.${value}`) }))}
        value={reason}
        onChange={onReason}
      />
      <TextField
        label={t('report.detailsLabel')}
        placeholder={t('report.detailsPlaceholder')}
        value={details}
        onChangeText={onDetails}
        maxLength={REPORT_DETAILS_MAX}
        multiline
        style={styles.input}
      />
      <Text {...webLtr} style={[styles.counter, nativeDir('ltr')]}>
        {`${details.length}/${REPORT_DETAILS_MAX}`}
      </Text>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    counter: { alignSelf: 'flex-end', color: palette.muted, fontSize: 12 },
    fields: { gap: spacing.sm },
    input: { maxHeight: 160, minHeight: 80, textAlignVertical: 'top' },
  })
