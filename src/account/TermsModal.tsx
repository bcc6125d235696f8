import { type ReactNode, useState } from 'react'
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../i18n/i18n'
import { canContinue, type TermsAnswers } from '../services/signals'
import { useReducedMotion } from '../ui/accessibility'
import { Button } from '../ui/Button'
import { ErrorPopup } from '../ui/ErrorBanner'
import { ErrorPopupHost } from '../ui/ErrorPopupHost'
import { tapFeedback } from '../ui/feedback'
import { Glyph } from '../ui/Glyph'
import { Modal } from '../ui/Modal'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../ui/theme'
import { ConsentText, consentSentence } from './ConsentText'
import { type LegalDoc, LegalDocument, LegalPreamble } from './LegalDocument'

export interface TermsModalProps {
  visible: boolean
  onAccept(answers: TermsAnswers): void
  /** The acceptance is on its way. */
  busy?: boolean
  error?: string | null
  /** The terms changed since the user last agreed. */
  updated?: boolean
}

/** Asks for consent. Only consent closes it: what it means is up to whoever shows it. */
export function TermsModal({ visible, onAccept, busy = false, error, updated = false }: TermsModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const insets = useSafeAreaInsets()
  const still = useReducedMotion()
  const [answers, setAnswers] = useState<TermsAnswers>({ over18: false, terms: false })
  const [doc, setDoc] = useState<LegalDoc | null>(null)
  const toggle = (answer: keyof TermsAnswers) => setAnswers(old => ({ ...old, [answer]: !old[answer] }))

  return (
    <Modal
      visible={visible}
      transparent
      statusBarTranslucent
      animationType={still ? 'none' : 'slide'}
      onRequestClose={() => setDoc(null)}
    >
      <View style={styles.behind}>
        <View
          role="dialog"
          aria-label={t('legal.modal.title')}
          style={[styles.sheet, { paddingBottom: insets.bottom }]}
        >
          {doc ? (
            <>
              <ScrollView key={doc} style={styles.scroll} contentContainerStyle={styles.content}>
                <LegalDocument doc={doc} />
              </ScrollView>
              <View style={styles.footer}>
                <Button variant="secondary" label={t('legal.modal.back')} onPress={() => setDoc(null)} />
              </View>
            </>
          ) : (
            <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
              <Text role="heading" style={styles.title}>
                {t('legal.modal.title')}
              </Text>
              {updated ? <Text style={styles.updated}>{t('legal.modal.updated')}</Text> : null}
              <Text style={styles.text}>{t('legal.modal.intro')}</Text>
              <LegalPreamble />
              <ConsentRow
                checked={answers.over18}
                label={t('legal.modal.over18')}
                onToggle={() => toggle('over18')}
              >
                <Text style={styles.text}>{t('legal.modal.over18')}</Text>
              </ConsentRow>
              <ConsentRow checked={answers.terms} label={consentSentence(t)} onToggle={() => toggle('terms')}>
                <ConsentText onOpen={setDoc} />
              </ConsentRow>
              {busy ? (
                <ActivityIndicator
                  color={palette.primary}
                  aria-label={t('common.loading')}
                  style={styles.busy}
                />
              ) : (
                <Button
                  label={t('legal.modal.continue')}
                  disabled={!canContinue(answers)}
                  onPress={() => onAccept(answers)}
                />
              )}
            </ScrollView>
          )}
        </View>
      </View>
      {visible ? <ErrorPopupHost /> : null}
      <ErrorPopup message={error} />
    </Modal>
  )
}

interface ConsentRowProps {
  checked: boolean
  /** For screen readers, which find the links of the text by themselves. */
  label: string
  onToggle(): void
  children: ReactNode
}

function ConsentRow({ checked, label, onToggle, children }: ConsentRowProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const toggle = () => {
    tapFeedback()
    onToggle()
  }
  return (
    <View style={styles.row}>
      <Pressable
        role="checkbox"
        aria-checked={checked}
        aria-label={label}
        hitSlop={10}
        onPress={toggle}
        style={[styles.box, checked && styles.checked]}
      >
        {checked ? <Glyph name="checkmark" size={16} color={palette.primaryText} /> : null}
      </Pressable>
      <Pressable accessible={false} focusable={false} onPress={toggle} style={styles.label}>
        {children}
      </Pressable>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    behind: { backgroundColor: 'rgba(0,0,0,0.5)', flex: 1, justifyContent: 'flex-end' },
    box: {
      alignItems: 'center',
      borderColor: palette.muted,
      borderRadius: 6,
      borderWidth: 2,
      height: 24,
      justifyContent: 'center',
      width: 24,
    },
    busy: { minHeight: 51 },
    checked: { backgroundColor: palette.primary, borderColor: palette.primary },
    content: { gap: spacing.md, padding: spacing.lg },
    footer: { borderColor: palette.border, borderTopWidth: 1, padding: spacing.md },
    label: { flex: 1 },
    row: { flexDirection: 'row', gap: spacing.md },
    scroll: { flexGrow: 0, flexShrink: 1 },
    sheet: {
      alignSelf: 'center',
      backgroundColor: palette.surface,
      borderTopEndRadius: 24,
      borderTopStartRadius: 24,
      maxHeight: '92%',
      maxWidth: 640,
      overflow: 'hidden',
      width: '100%',
    },
    text: { color: palette.text, fontSize: 16, lineHeight: 23, textAlign: textStart },
    title: { color: palette.text, fontSize: 22, fontWeight: '700', textAlign: textStart },
    updated: { color: palette.primary, fontSize: 15, fontWeight: '600', textAlign: textStart },
  })
