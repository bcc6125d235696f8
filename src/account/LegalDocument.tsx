import { StyleSheet, View } from 'react-native'
import { legalSections, useTranslation } from '../i18n/i18n'
import { TOS_VERSION } from '../services/signals'
import { inAppDirection } from '../ui/isolated'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'

export type LegalDoc = 'terms' | 'privacy'

/** One document from top to bottom; whoever shows it lets it scroll. */
export function LegalDocument({ doc }: { doc: LegalDoc }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const version = t('legal.version', { version: TOS_VERSION })
  return (
    <View style={styles.document}>
      <Text role="heading" style={styles.title}>
        {inAppDirection(t(`legal.${doc}.title`))}
      </Text>
      <Text style={styles.version}>{inAppDirection(`${version} · ${t('legal.updated')}`)}</Text>
      <LegalPreamble />
      {legalSections(doc).map(section => (
        <View key={section.title} style={styles.section}>
          <Text role="heading" aria-level={2} style={styles.heading}>
            {inAppDirection(section.title)}
          </Text>
          {section.body.split(' • ').map((paragraph, index) => (
            <Text key={paragraph} style={styles.paragraph}>
              {inAppDirection(index > 0 ? `• ${paragraph}` : paragraph)}
            </Text>
          ))}
        </View>
      ))}
    </View>
  )
}

/** What holds for both documents. */
export function LegalPreamble() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View accessibilityRole="summary" style={styles.preamble}>
      <Text style={styles.note}>{t('legal.preamble')}</Text>
      <Text style={styles.note}>{t('legal.languageNotice')}</Text>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    document: { gap: spacing.md },
    heading: { color: palette.text, fontSize: 17, fontWeight: '700', textAlign: textStart },
    note: { color: palette.muted, fontSize: 13, fontStyle: 'italic', lineHeight: 19, textAlign: textStart },
    paragraph: { color: palette.text, fontSize: 15, lineHeight: 22, textAlign: textStart },
    preamble: {
      borderColor: palette.border,
      borderRadius: 12,
      borderWidth: 1,
      gap: spacing.md,
      padding: spacing.md,
    },
    section: { gap: spacing.sm },
    title: { color: palette.text, fontSize: 22, fontWeight: '700', textAlign: textStart },
    version: { color: palette.muted, fontSize: 13, textAlign: textStart },
  })
