import { type Href, Stack, useLocalSearchParams } from 'expo-router'
import { useRequiredSession } from '../account/session'
import { useSharePromptPref } from '../activities/sharing/sharePromptPref'
import { type BareKey, useTranslation } from '../i18n/i18n'
import { labRowVisible, useAppConfig } from '../services/appConfig'
import { LAB_ENABLED } from '../services/serverOverride'
import { Card } from '../ui/Card'
import type { IconName } from '../ui/Glyph'
import { RowButton } from '../ui/RowButton'
import { Screen } from '../ui/Screen'
import { SwitchRow } from '../ui/SwitchRow'
import { useUntilLeft } from '../ui/useUntilLeft'
import { DataExportModal } from './DataExportModal'
import { DeleteAccount } from './DeleteAccount'
import { LanguageMenu } from './LanguageMenu'

export function Settings() {
  const { instant } = useLocalSearchParams<{ instant?: string }>()
  const config = useAppConfig(LAB_ENABLED)
  return (
    <Screen scroll>
      {instant === '1' ? <Stack.Screen options={{ animation: 'none' }} /> : null}
      <Card rows>
        <LanguageMenu />
        <Row icon="notifications-outline" label="profile.notifications.open" href="/settings/notifications" />
        <Row icon="accessibility-outline" label="a11y.title" href="/settings/accessibility" />
        <SharePromptToggle />
        {labRowVisible(LAB_ENABLED, config) ? (
          <Row icon="flask-outline" label="lab.open" href="/settings/lab" />
        ) : null}
      </Card>
      <Card rows>
        <Row icon="document-text-outline" label="legal.links.terms" href="/legal/terms" />
        <Row icon="lock-closed-outline" label="legal.links.privacy" href="/legal/privacy" />
      </Card>
      <Card rows>
        <Row icon="eye-off-outline" label="privacySettings.title" href="/settings/privacy" />
        <Row icon="shield-checkmark-outline" label="sessions.title" href="/settings/sessions" />
        <Row icon="key-outline" label="twoStep.title" href="/settings/two-step" />
        <Row icon="finger-print-outline" label="appLock.title" href="/settings/app-lock" />
        <DownloadMyData />
      </Card>
      <Card rows>
        <Row icon="shield-outline" label="safetyTips.title" href="/settings/safety" />
        <Row icon="bulb-outline" label="improvementIdeas.title" href="/settings/ideas" />
        <Row icon="information-circle-outline" label="appInfo.title" href="/settings/about" />
      </Card>
      <DeleteAccount />
    </Screen>
  )
}

function Row({ icon, label, href }: { icon: IconName; label: BareKey; href: Href }) {
  const { t } = useTranslation()
  return <RowButton icon={icon} label={t(label)} href={href} />
}

function SharePromptToggle() {
  const { t } = useTranslation()
  const [pref, setPref] = useSharePromptPref(useRequiredSession().userId)
  const asks = pref === 'ask'
  return (
    <SwitchRow
      icon="share-social-outline"
      label={t('sharePrompt.setting')}
      hint={t(asks ? 'sharePrompt.settingOn' : 'sharePrompt.settingOff')}
      value={asks}
      onChange={on => setPref(on ? 'ask' : 'never')}
    />
  )
}

function DownloadMyData() {
  const { t } = useTranslation()
  const [open, setOpen] = useUntilLeft(false)
  return (
    <>
      <RowButton icon="download-outline" label={t('dataExport.open')} onPress={() => setOpen(true)} />
      <DataExportModal visible={open} onClose={() => setOpen(false)} />
    </>
  )
}
