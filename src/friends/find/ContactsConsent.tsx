import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { Button } from '../../ui/Button'
import { GlowIcon } from '../../ui/GlowIcon'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'

export interface ContactsConsentProps {
  visible: boolean
  onAgree(): void
  onClose(): void
}

/** No contact is read before the user has seen what becomes of it. */
export function ContactsConsent({ visible, onAgree, onClose }: ContactsConsentProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <Dialog
      visible={visible}
      title={t('contactsMatch.title')}
      onBack={onClose}
      footer={
        <>
          <Button label={t('contactsMatch.approve')} onPress={onAgree} />
          <Button variant="secondary" label={t('contactsMatch.notNow')} onPress={onClose} />
        </>
      }
    >
      <View style={styles.icon}>
        <GlowIcon mci="card-account-phone-outline" size="lg" />
      </View>
      <Text style={styles.text}>{t('contactsMatch.description')}</Text>
      <Text style={styles.text}>{t('contactsMatch.privacy')}</Text>
      <Text style={styles.note}>{t('contactsMatch.privacyKept')}</Text>
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    icon: { alignItems: 'center' },
    note: { color: palette.muted, fontSize: 14 },
    text: { color: palette.text, fontSize: 15 },
  })
