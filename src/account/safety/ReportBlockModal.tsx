import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { friendsApi, reportsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id, Person } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import { useAnnounce } from '../../ui/accessibility'
import { Button } from '../../ui/Button'
import { CheckRow } from '../../ui/CheckRow'
import { Glyph } from '../../ui/Glyph'
import { IconText } from '../../ui/IconText'
import { showError, showPopup } from '../../ui/popups'
import { SentForm } from '../../ui/sentForm'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { useEmergencyNumber } from './currentCountry'
import { ReportFields } from './ReportFields'
import {
  canSubmit,
  outcomeNotice,
  planReportBlock,
  type ReportBlockOutcome,
  type ReportForm,
  type ReportSource,
  runReportBlock,
} from './reportBlock'
import { SafetyDialog } from './SafetyDialog'
import { SafetyTipsList } from './SafetyTipsList'

export interface ReportBlockModalProps {
  /** Null: nothing is shown. */
  person: Pick<Person, 'id' | 'display_name'> | null
  /** Ticks blocking at first, instead of reporting. */
  defaultBlock: boolean
  source: ReportSource
  roomId?: Id
  /** Left without having done anything. */
  onClose(): void
  onDone(outcome: Pick<ReportBlockOutcome, 'blocked' | 'reported'>): void
}

export function ReportBlockModal({ person, ...props }: ReportBlockModalProps) {
  if (!person) return null
  return <ReportBlock key={`${props.defaultBlock} ${person.id}`} person={person} {...props} />
}

function ReportBlock({
  person,
  defaultBlock,
  source,
  roomId,
  onClose,
  onDone,
}: ReportBlockModalProps & { person: NonNullable<ReportBlockModalProps['person']> }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const announce = useAnnounce()
  const police = useEmergencyNumber()
  const [form, setForm] = useState<ReportForm>({
    block: defaultBlock,
    report: !defaultBlock,
    reason: null,
    details: '',
  })
  const [outcome, setOutcome] = useState<ReportBlockOutcome | null>(null)
  const begin = useRuns()
  const change = (part: Partial<ReportForm>) => setForm(now => ({ ...now, ...part }))
  const name = person.display_name || t('nearby.anonymous')
  const texts = (done: ReportBlockOutcome) => {
    const notice = outcomeNotice(done)
    const main = t(`report.done_${notice}`, { name })
    return done.blocked && notice !== 'blocked' ? [main, t('report.done_blocked', { name })] : [main]
  }

  const submit = useGuarded(async () => {
    const plan = planReportBlock(form, { source, roomId })
    if (!plan) return
    const isMine = sessionGuard()
    const isHere = begin()
    try {
      const done = await runReportBlock(plan, person.id, {
        report: reportsApi.report,
        block: friendsApi.block,
      })
      const advice = done.liveMeetup ? [t('report.liveMeetup', { police })] : []
      const message = [...texts(done), ...advice].join(' ')
      if (isHere()) {
        setOutcome(done)
        announce(message)
      } else if (isMine()) {
        showPopup({ message, tone: 'success' })
      }
    } catch (error) {
      showError(errorMessage(t, error)) // whoever has closed the window believes that it is done
    }
  })

  if (outcome) {
    const [main, second] = texts(outcome)
    const leave = () => onDone({ blocked: outcome.blocked, reported: outcome.reported })
    return (
      <SafetyDialog
        icon={<Glyph name="checkmark-circle" size={40} color={palette.success} style={styles.icon} />}
        title={main}
        besideLabel={t('report.close')}
        onBack={leave}
        footer={<Button label={t('report.done')} onPress={leave} />}
      >
        {second ? <Text style={styles.second}>{second}</Text> : null}
        {outcome.liveMeetup ? <LiveMeetup police={police} /> : null}
      </SafetyDialog>
    )
  }
  return (
    <SafetyDialog title={t('report.title', { name })} besideLabel={t('report.close')} onBack={onClose}>
      <SentForm value={submit.busy}>
        <CheckRow
          danger
          checked={form.block}
          onToggle={() => change({ block: !form.block })}
          label={t('report.block', { name })}
          hint={t('report.blockHint')}
        />
        <CheckRow
          checked={form.report}
          onToggle={() => change({ report: !form.report })}
          label={t('report.report', { name })}
          hint={t('report.reportHint')}
        />
        {form.report ? (
          <ReportFields
            reason={form.reason}
            onReason={reason => change({ reason })}
            details={form.details}
            onDetails={details => change({ details })}
          />
        ) : null}
      </SentForm>
      <IconText icon="shield-checkmark-outline" style={styles.note}>
        {t('report.anonymous')}
      </IconText>
      <Button
        variant="danger"
        label={t('report.submit')}
        disabled={!canSubmit(form)}
        busy={submit.busy}
        onPress={submit.run}
      />
      <Button
        variant="secondary"
        label={t(submit.busy ? 'report.close' : 'report.cancel')} // what has been sent can't be called back
        onPress={onClose}
      />
    </SafetyDialog>
  )
}

/** The two were about to meet, or had met. */
function LiveMeetup({ police }: { police: string }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.live}>
      <Text style={styles.urgent}>{t('report.liveMeetup', { police })}</Text>
      <SafetyTipsList />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    icon: { alignSelf: 'center' },
    live: { gap: spacing.md },
    note: { color: palette.muted, fontSize: 13 },
    second: { color: palette.muted, fontSize: 14, textAlign: 'center' },
    urgent: { color: palette.text, fontSize: 15, fontWeight: '700' },
  })
