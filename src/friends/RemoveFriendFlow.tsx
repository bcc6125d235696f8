import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { ReportFields } from '../account/safety/ReportFields'
import {
  canSubmit,
  outcomeNotice,
  planReportBlock,
  type ReportForm,
  runReportBlock,
} from '../account/safety/reportBlock'
import { t as translate, useTranslation } from '../i18n/i18n'
import { friendsApi, reportsApi } from '../services/api'
import type { Friend } from '../services/records/friends'
import { sessionGuard } from '../services/sessionGuard'
import { Button } from '../ui/Button'
import { CheckRow } from '../ui/CheckRow'
import { showPopup } from '../ui/popups'
import { Dialog } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { type Palette, useThemedStyles } from '../ui/theme'

export interface Removal {
  friend: Friend
  blocked: boolean
  call(): Promise<unknown>
}

export interface RemoveFriendFlowProps {
  /** Null: closed. */
  friend: Friend | null
  onClose(): void
  onRemove(removal: Removal): void
}

export function RemoveFriendFlow({ friend, ...props }: RemoveFriendFlowProps) {
  return friend ? <RemoveFriend key={friend.id} friend={friend} {...props} /> : null
}

/** What ending a friendship sends: one call, whatever was ticked. */
async function send({ id, display_name }: Friend, form: ReportForm): Promise<void> {
  const plan = form.block && planReportBlock(form, { source: 'friends_list' })
  if (!plan) {
    await friendsApi.remove(id)
    return
  }
  const isMine = sessionGuard()
  const outcome = await runReportBlock(plan, id, { report: reportsApi.report, block: friendsApi.block })
  if (!form.report || !isMine()) return
  const name = display_name || translate('nearby.anonymous')
  showPopup({ message: translate(`report.done_${outcomeNotice(outcome)}`, { name }), tone: 'success' })
}

function RemoveFriend({ friend, onClose, onRemove }: RemoveFriendFlowProps & { friend: Friend }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [form, setForm] = useState<ReportForm>({ block: false, report: false, reason: null, details: '' })
  const change = (part: Partial<ReportForm>) => setForm(now => ({ ...now, ...part }))
  const reports = form.block && form.report
  return (
    <Dialog
      visible
      title={t('removeFriend.title')}
      closeLabel={t('friendsMenu.close')}
      onClose={onClose}
      footer={
        <>
          <Button
            variant="danger"
            label={t('removeFriend.confirm')}
            disabled={reports && !canSubmit(form)}
            onPress={() => {
              onClose()
              onRemove({ friend, blocked: form.block, call: () => send(friend, form) })
            }}
          />
          <Button variant="secondary" label={t('removeFriend.cancel')} onPress={onClose} />
        </>
      }
    >
      <Text style={styles.text}>
        {t('removeFriend.question', { name: friend.display_name || t('nearby.anonymous') })}
      </Text>
      <CheckRow
        danger
        checked={form.block}
        onToggle={() => change({ block: !form.block })}
        label={t('removeFriend.block')}
        hint={t('removeFriend.blockHint')}
      />
      {form.block ? (
        <CheckRow
          checked={form.report}
          onToggle={() => change({ report: !form.report })}
          label={t('removeFriend.alsoReport')}
          hint={t('removeFriend.alsoReportHint')}
        />
      ) : null}
      {reports ? (
        <ReportFields
          reason={form.reason}
          onReason={reason => change({ reason })}
          details={form.details}
          onDetails={details => change({ details })}
        />
      ) : null}
    </Dialog>
  )
}

const makeStyles = (palette: Palette) => StyleSheet.create({ text: { color: palette.text, fontSize: 15 } })
