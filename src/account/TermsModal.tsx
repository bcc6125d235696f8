import { type ReactNode, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { canContinue, type TermsAnswers } from '../services/signals'
import { Button } from '../ui/Button'
import { Tick } from '../ui/CheckRow'
import { ErrorPopup } from '../ui/ErrorBanner'
import { tapFeedback } from '../ui/feedback'
import { BottomSheet } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'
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
  const [answers, setAnswers] = useState<TermsAnswers>({ over18: false, terms: false })
  const [doc, setDoc] = useState<LegalDoc | null>(null)
  const toggle = (answer: keyof TermsAnswers) => setAnswers(old => ({ ...old, [answer]: !old[answer] }))

  const back = () => setDoc(null)

  return (
    <>
      {doc ? (
        <BottomSheet
          visible={visible}
          label={t(`legal.${doc}.title`)}
          page={doc}
          onBack={back}
          footer={<Button variant="secondary" label={t('legal.modal.back')} onPress={back} />}
        >
          <LegalDocument doc={doc} />
        </BottomSheet>
      ) : (
        <BottomSheet visible={visible} title={t('legal.modal.title')}>
          {updated ? <Text style={styles.updated}>{t('legal.modal.updated')}</Text> : null}
          <Text style={styles.text}>{t('legal.modal.intro')}</Text>
          <LegalPreamble />
          <ConsentRow
            checked={answers.over18}
            label={t('legal.modal.over18')}
            onToggle={() => toggle('over18')}
          >
            {/* read with the box; a text with links is a stop of its own */}
            <Text importantForAccessibility="no" style={styles.text}>
              {t('legal.modal.over18')}
            </Text>
          </ConsentRow>
          <ConsentRow checked={answers.terms} label={consentSentence(t)} onToggle={() => toggle('terms')}>
            <ConsentText onOpen={setDoc} />
          </ConsentRow>
          <Button
            label={t('legal.modal.continue')}
            disabled={!canContinue(answers)}
            busy={busy}
            onPress={() => onAccept(answers)}
          />
        </BottomSheet>
      )}
      <ErrorPopup message={error} />
    </>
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
  const toggle = () => {
    tapFeedback()
    onToggle()
  }
  return (
    <View style={styles.row}>
      <Pressable role="checkbox" aria-checked={checked} aria-label={label} hitSlop={10} onPress={toggle}>
        <Tick checked={checked} />
      </Pressable>
      <Pressable accessible={false} tabIndex={-1} onPress={toggle} style={styles.label}>
        {children}
      </Pressable>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    label: { flex: 1 },
    row: { flexDirection: 'row', gap: spacing.md },
    text: { color: palette.text, fontSize: 16, lineHeight: 23, textAlign: textStart },
    updated: { color: palette.primary, fontSize: 15, fontWeight: '600', textAlign: textStart },
  })
