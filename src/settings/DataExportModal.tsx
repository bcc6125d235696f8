import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { StepUpHost } from '../account/StepUpHost'
import { isStepUpCancelled, withStepUp } from '../account/stepUp'
import { useTranslation } from '../i18n/i18n'
import { dataExportApi } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import { Button } from '../ui/Button'
import { IconText } from '../ui/IconText'
import { inAppDirection, isolated } from '../ui/isolated'
import { Live } from '../ui/Live'
import { NotLoaded } from '../ui/NotLoaded'
import { showError } from '../ui/popups'
import { Dialog } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { useCopied } from '../ui/useCopied'
import { useGuarded } from '../ui/useGuarded'
import { useLoaded } from '../ui/useLoaded'
import { type DataExportView, dataExportView, exportPasswordOf, formatExportTime } from './dataExport'

export interface DataExportModalProps {
  visible: boolean
  onClose(): void
}

/** A copy of everything that the server keeps of the user, sent by e-mail; its password shows here alone. */
export function DataExportModal({ visible, onClose }: DataExportModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <Dialog
      visible={visible}
      title={t('dataExport.title')}
      onBack={onClose}
      footer={<Button variant="secondary" label={t('dataExport.close')} onPress={onClose} />}
    >
      <Text style={styles.text}>{t('dataExport.intro')}</Text>
      <Text style={styles.subtitle}>{t('dataExport.includedTitle')}</Text>
      <Text style={styles.text}>{t('dataExport.included')}</Text>
      <Text style={styles.subtitle}>{t('dataExport.excludedTitle')}</Text>
      <Text style={styles.text}>{t('dataExport.excluded')}</Text>
      {visible ? (
        <>
          <ExportState />
          <StepUpHost />
        </>
      ) : null}
    </Dialog>
  )
}

/** Anew with each opening: what was true the last time may not be any more. */
function ExportState() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { reply: status, error, load } = useLoaded(dataExportApi.status)

  const action = useGuarded(async (call: () => Promise<unknown>) => {
    try {
      await call()
    } catch (failure) {
      if (!isStepUpCancelled(failure)) showError(errorMessage(t, failure))
    }
    await load() // also after a failure: the server knows how things stand
  })

  if (!status) return <NotLoaded error={error} load={load} />
  const view = dataExportView(status)
  const password = exportPasswordOf(status)
  return (
    <View style={styles.state}>
      {'email' in view && view.email ? (
        <View>
          <Text style={styles.text}>{t('dataExport.sentTo')}</Text>
          <Text style={styles.email}>{inAppDirection(isolated(view.email))}</Text>
        </View>
      ) : null}
      <Live style={styles.state}>
        <Progress view={view} />
      </Live>
      {view.kind === 'idle' ? (
        <Button
          icon="mail-outline"
          label={t('dataExport.request')}
          busy={action.busy}
          onPress={() => void action.run(() => withStepUp(dataExportApi.request))}
        />
      ) : null}
      {view.kind === 'pending' ? (
        <Button
          variant="secondary"
          icon="close-circle-outline"
          label={t('dataExport.cancel')}
          busy={action.busy}
          onPress={() => void action.run(dataExportApi.cancel)}
        />
      ) : null}
      {password ? <Password password={password} /> : null}
      {action.busy && view.kind !== 'idle' && view.kind !== 'pending' ? <ActivityIndicator /> : null}
    </View>
  )
}

function Progress({ view }: { view: DataExportView }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const at = (time: Date) => formatExportTime(time, new Date())
  switch (view.kind) {
    case 'no_email':
      return <Text style={styles.text}>{t('dataExport.noEmail')}</Text>
    case 'idle':
      return (
        <>
          <Text style={styles.text}>{t('dataExport.delivery', { minutes: view.delayMinutes })}</Text>
          {view.lastFailed ? (
            <IconText icon="alert-circle-outline" style={styles.warning}>
              {t('dataExport.failedNote')}
            </IconText>
          ) : null}
        </>
      )
    case 'pending':
      return (
        <>
          <Text style={styles.subtitle}>{t('dataExport.pendingTitle')}</Text>
          <Text style={styles.text}>
            {view.overdue
              ? t('dataExport.pendingSoon')
              : t('dataExport.pendingBody', { time: at(view.sendBy) })}
          </Text>
        </>
      )
    case 'sent':
      return (
        <Text style={styles.text}>
          {t('dataExport.sentBody', { time: at(view.sentAt), retry: at(view.retryAt) })}
        </Text>
      )
    case 'limited':
      return <Text style={styles.text}>{t('dataExport.limitedBody', { retry: at(view.retryAt) })}</Text>
  }
}

function Password({ password }: { password: string }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { copied, copy } = useCopied()
  return (
    <View style={styles.box}>
      <Text style={styles.subtitle}>{t('dataExport.passwordTitle')}</Text>
      <Text selectable aria-label={[...password].join(' ')} style={styles.password}>
        {password}
      </Text>
      <Text style={styles.hint}>{t('dataExport.passwordHint')}</Text>
      {copy ? (
        <Button
          variant="secondary"
          icon={copied ? 'checkmark' : 'copy-outline'}
          label={t(copied ? 'dataExport.passwordCopied' : 'dataExport.passwordCopy')}
          onPress={() => copy(password, true)}
        />
      ) : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    box: {
      borderColor: palette.primary,
      borderRadius: 14,
      borderWidth: 1,
      gap: spacing.sm,
      padding: spacing.md,
    },
    email: { color: palette.text, fontSize: 15, fontWeight: '600' },
    hint: { color: palette.muted, fontSize: 13 },
    password: {
      color: palette.text,
      fontSize: 22,
      fontVariant: ['tabular-nums'],
      fontWeight: '700',
      letterSpacing: 2,
      textAlign: 'center',
      writingDirection: 'ltr',
    },
    state: { gap: spacing.md },
    subtitle: { color: palette.text, fontSize: 16, fontWeight: '600' },
    text: { color: palette.text, fontSize: 15 },
    warning: { color: palette.warning, fontSize: 15 },
  })
