import { StyleSheet } from 'react-native'
import { type Translate, useTranslation } from '../i18n/i18n'
import { Text, type TextProps } from '../ui/Text'
import { type Palette, textStart, useThemedStyles } from '../ui/theme'
import type { LegalDoc } from './LegalDocument'

export interface ConsentTextProps {
  onOpen(doc: LegalDoc): void
  style?: TextProps['style']
}

/** What the user agrees to, with a link to each of the two documents. */
export function ConsentText({ onOpen, style }: ConsentTextProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const link = (doc: LegalDoc, label: string) => (
    <Text role="link" style={styles.link} onPress={() => onOpen(doc)}>
      {label}
    </Text>
  )
  return (
    <Text style={[styles.text, style]}>
      {t('legal.modal.termsPrefix')}
      {link('terms', t('legal.modal.termsLink'))}
      {t('legal.modal.and')}
      {link('privacy', t('legal.modal.privacyLink'))}
      {t('legal.modal.termsSuffix')}
    </Text>
  )
}

export function consentSentence(t: Translate): string {
  return [
    t('legal.modal.termsPrefix'),
    t('legal.modal.termsLink'),
    t('legal.modal.and'),
    t('legal.modal.privacyLink'),
    t('legal.modal.termsSuffix'),
  ].join('')
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    link: { color: palette.primary, fontWeight: '700', textDecorationLine: 'underline' },
    text: { color: palette.text, fontSize: 16, lineHeight: 23, textAlign: textStart },
  })
