import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { ReschedulePreview } from '../../services/records/myActivities'
import { Avatar } from '../../ui/Avatar'
import { Card } from '../../ui/Card'
import { IconText } from '../../ui/IconText'
import { inAppDirection } from '../../ui/isolated'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../../ui/theme'

export interface PreviewBoxProps {
  isChecking: boolean
  /** Null: not known. */
  preview: ReschedulePreview | null
}

/** Which members have other plans at a new time. */
export function PreviewBox({ isChecking, preview }: PreviewBoxProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  if (!isChecking && !preview) return null
  const busy = preview?.participants.filter(({ has_conflict }) => has_conflict).length ?? 0
  const summary = () => {
    if (isChecking) return t('activityEdit.checking')
    return busy > 0 ? t('activityEdit.someBusy', { count: busy }) : t('activityEdit.everyoneFree')
  }
  return (
    <Card>
      <Text aria-live="polite" style={styles.text}>
        {summary()}
      </Text>
      {preview?.participants.map(({ id, display_name, avatar_url, has_conflict }) => (
        <View key={id} style={styles.row}>
          <Avatar uri={avatar_url} name={display_name} size={32} />
          <Text numberOfLines={1} style={styles.name}>
            {inAppDirection(display_name || t('nearby.anonymous'))}
          </Text>
          <IconText
            icon={has_conflict ? 'warning-outline' : 'checkmark'}
            style={[styles.badge, { color: has_conflict ? palette.danger : palette.primary }]}
          >
            {t(has_conflict ? 'activityEdit.busy' : 'activityEdit.free')}
          </IconText>
        </View>
      ))}
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    badge: { fontSize: 14, fontWeight: '600' },
    name: { color: palette.text, flex: 1, fontSize: 15, textAlign: textStart },
    row: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    text: { color: palette.text, fontSize: 15, textAlign: textStart },
  })
