import { StyleSheet } from 'react-native'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import { Button } from '../../ui/Button'
import { Glyph } from '../../ui/Glyph'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, usePalette, useThemedStyles } from '../../ui/theme'

export interface FarJoinModalProps {
  /** Null: nothing to ask. */
  km: number | null
  onConfirm(): void
  onCancel(): void
}

export function FarJoinModal({ km, onConfirm, onCancel }: FarJoinModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  if (km === null) return null
  return (
    <Dialog visible label={t('farJoin.title')} closeLabel={t('farJoin.cancel')} onClose={onCancel}>
      <Glyph name="airplane-outline" size={36} color={palette.warning} style={styles.icon} />
      <Text role="heading" style={styles.title}>
        {t('farJoin.title')}
      </Text>
      <Text style={styles.body}>{t('farJoin.body', { km: km.toLocaleString(currentLanguage()) })}</Text>
      <Button label={t('farJoin.confirm')} onPress={onConfirm} />
      <Button variant="secondary" label={t('farJoin.cancel')} onPress={onCancel} />
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 15, textAlign: 'center' },
    icon: { alignSelf: 'center' },
    title: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
  })
