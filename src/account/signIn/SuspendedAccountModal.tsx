import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, type TextStyle, View } from 'react-native'
import { dateText } from '../../i18n/dates'
import { useTranslation } from '../../i18n/i18n'
import { appealsApi } from '../../services/api'
import { ApiError } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import { Button } from '../../ui/Button'
import { Glyph } from '../../ui/Glyph'
import { Live } from '../../ui/Live'
import { LoadErrorState } from '../../ui/LoadErrorState'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { TextField } from '../../ui/TextField'
import { nativeDir, type Palette, spacing, usePalette, useThemedStyles, webLtr } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { SafetyDialog } from '../safety/SafetyDialog'
import { APPEAL_MAX, appealLength, appealState, canSubmitAppeal, type Suspension } from './suspension'

export interface SuspendedAccountModalProps {
  /** Null: nothing is shown. */
  suspension: Suspension | null
  onClose(): void
}

/** In place of signing in: why it is refused, and the way to object. */
export function SuspendedAccountModal({ suspension, onClose }: SuspendedAccountModalProps) {
  if (!suspension) return null
  return <SuspendedAccount key={suspension.appealToken} suspension={suspension} onClose={onClose} />
}

function SuspendedAccount({ suspension, onClose }: { suspension: Suspension; onClose(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { appealToken, until } = suspension
  const [appeal, setAppeal] = useState(suspension.appeal)
  const [canAppeal, setCanAppeal] = useState(false)
  const [stage, setStage] = useState<'loading' | 'ready' | 'failed' | 'expired'>('loading')
  const [text, setText] = useState('')
  const [sent, setSent] = useState(false)
  const begin = useRuns()

  const failed = (error: unknown, quietly = false) => {
    if (error instanceof ApiError && error.status === 401) setStage('expired')
    else if (!quietly) showError(errorMessage(t, error))
  }

  const load = async (quietly = false) => {
    const isNewest = begin()
    try {
      const reply = await appealsApi.status(appealToken)
      if (!isNewest()) return
      setAppeal(reply.appeal ?? null)
      setCanAppeal(reply.can_appeal)
      setStage('ready')
    } catch (error) {
      if (!isNewest()) return
      setStage('failed')
      failed(error, quietly)
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once; another suspension is another dialog
  useEffect(() => {
    void load()
  }, [])

  const submit = useGuarded(async () => {
    if (!canSubmitAppeal(text)) return
    const isNewest = begin()
    try {
      const filed = await appealsApi.submit(appealToken, text.trim())
      if (!isNewest()) return
      setAppeal(filed)
      setCanAppeal(false)
      setSent(true)
    } catch (error) {
      if (isNewest()) failed(error) // the text stays for another try
    }
  })

  const state = appealState(appeal, canAppeal)
  const isAnswered = appeal !== null && appeal.status !== 'open'
  const outcome = (said: string, style: TextStyle) => (
    <Text aria-live="polite" style={style}>
      {said}
    </Text>
  )
  return (
    <SafetyDialog
      icon={<Glyph name="lock-closed" size={36} color={palette.danger} style={styles.icon} />}
      title={t('suspended.title')}
      onBack={onClose}
    >
      <Text style={styles.body}>{t('suspended.body')}</Text>
      {until ? (
        <Text style={styles.strong}>{t('suspended.until', { date: dateText(until, UNTIL) })}</Text>
      ) : null}

      {stage === 'loading' ? (
        <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
      ) : null}
      {stage === 'expired' ? (
        <Text role="alert" style={styles.strong}>
          {t('suspended.expired')}
        </Text>
      ) : null}
      {stage === 'ready' || stage === 'failed' ? (
        <View style={styles.section}>
          {sent ? (
            <Text role="alert" style={styles.good}>
              {t('suspended.sent')}
            </Text>
          ) : null}
          {state === 'open' && !sent ? outcome(t('suspended.appealOpen'), styles.strong) : null}
          {state === 'approved' ? outcome(t('suspended.appealApproved'), styles.good) : null}
          {appeal?.status === 'rejected' ? outcome(t('suspended.appealRejected'), styles.strong) : null}
          {isAnswered && appeal.response ? (
            <Live style={styles.response}>
              <Text style={styles.responseLabel}>{t('suspended.moderatorResponse')}</Text>
              <Text style={styles.body}>{appeal.response}</Text>
            </Live>
          ) : null}
          {stage === 'failed' ? (
            <LoadErrorState message={t('errors.generic')} onRetry={load} />
          ) : state === 'none' ? (
            outcome(t('suspended.noAppeal'), styles.body)
          ) : null}
          {state === 'form' ? (
            <>
              <Text role="heading" style={styles.strong}>
                {t('suspended.formTitle')}
              </Text>
              <TextField
                label={t('suspended.formHint')}
                placeholder={t('suspended.formPlaceholder')}
                value={text}
                onChangeText={setText}
                maxLength={APPEAL_MAX}
                multiline
                style={styles.input}
              />
              <Text {...webLtr} style={[styles.counter, nativeDir('ltr')]}>
                {`${appealLength(text)}/${APPEAL_MAX}`}
              </Text>
              <Button
                label={t('suspended.submit')}
                disabled={!canSubmitAppeal(text)}
                busy={submit.busy}
                onPress={submit.run}
              />
            </>
          ) : null}
        </View>
      ) : null}
      <Button variant="secondary" label={t('suspended.close')} onPress={onClose} />
    </SafetyDialog>
  )
}

const UNTIL = { day: 'numeric', month: 'long', year: 'numeric', hour: 'numeric', minute: '2-digit' } as const

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 15 },
    counter: { alignSelf: 'flex-end', color: palette.muted, fontSize: 12 },
    good: { color: palette.success, fontSize: 15, fontWeight: '600' },
    icon: { alignSelf: 'center' },
    input: { maxHeight: 200, minHeight: 110, textAlignVertical: 'top' },
    response: {
      borderColor: palette.border,
      borderRadius: 12,
      borderWidth: 1,
      gap: spacing.xs,
      padding: spacing.md,
    },
    responseLabel: { color: palette.muted, fontSize: 13, fontWeight: '600' },
    section: { gap: spacing.md },
    strong: { color: palette.text, fontSize: 15, fontWeight: '600' },
  })
