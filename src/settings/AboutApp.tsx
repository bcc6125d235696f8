import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { supportApi } from '../services/api'
import { appDetails, appInfoReport, buildDateLabel, collectAppInfo, versionLabel } from '../services/appInfo'
import { errorMessage } from '../services/errorMessage'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { IconText } from '../ui/IconText'
import { IpAttribution } from '../ui/IpAttribution'
import { showError } from '../ui/popups'
import { RowButton } from '../ui/RowButton'
import { Screen } from '../ui/Screen'
import { Text } from '../ui/Text'
import { TextField } from '../ui/TextField'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { useCopied } from '../ui/useCopied'
import { useGuarded } from '../ui/useGuarded'
import { useKeptText } from '../ui/useKeptText'
import { DATA_SOURCES } from './dataSources'
import { LegalWebButton } from './LegalWebButton'

const MESSAGE_MAX = 1000

/** As the server counts, but never in the middle of a character. */
const clamped = (text: string) => text.slice(0, MESSAGE_MAX).replace(/[\uD800-\uDBFF]$/, '')

export function AboutApp() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { copied, copy } = useCopied()
  const [message, setMessage] = useKeptText('mevra.appReport')
  const [sent, setSent] = useState(false)
  const info = collectAppInfo()
  const date = buildDateLabel(info.buildDate)
  const report = appInfoReport(t('appInfo.reportTitle'), info)

  const send = useGuarded(async () => {
    try {
      await supportApi.sendAppReport({ message: message.trim(), details: appDetails(info) })
    } catch (error) {
      showError(errorMessage(t, error)) // the text stays for another try
      return
    }
    setMessage(now => {
      const isSame = now === message // what was typed meanwhile is another report
      setSent(isSame)
      return isSame ? '' : now
    })
  })

  return (
    <Screen scroll>
      <Card>
        <IconText icon="information-circle-outline" style={styles.version}>
          {t('appInfo.version', { version: versionLabel(info) })}
        </IconText>
        {date ? <Text style={styles.text}>{t('appInfo.versionDate', { date })}</Text> : null}
        <Text style={styles.text}>{t('appInfo.hint')}</Text>
        <IpAttribution />
      </Card>
      <TextField
        label={t('appInfo.messageLabel')}
        placeholder={t('appInfo.messagePlaceholder')}
        value={message}
        onChangeText={text => {
          setMessage(clamped(text))
          setSent(false)
        }}
        multiline
        style={styles.field}
      />
      <Button
        icon={sent ? 'checkmark' : 'send-outline'}
        label={t(sent ? 'appInfo.sent' : 'appInfo.send')}
        busy={send.busy}
        disabled={sent}
        onPress={() => void send.run()}
      />
      {copy ? (
        <Button
          variant="secondary"
          icon={copied ? 'checkmark' : 'copy-outline'}
          label={t(copied ? 'appInfo.copied' : 'appInfo.copy')}
          onPress={() => copy(report)}
        />
      ) : null}
      <Card rows>
        <RowButton icon="document-text-outline" label={t('appInfo.licenses')} href="/settings/licenses" />
        <LegalWebButton page="account-deletion" />
      </Card>
      <View style={styles.sources}>
        <Text role="heading" style={styles.heading}>
          {t('appInfo.dataSources')}
        </Text>
        <Text selectable style={styles.block}>
          {DATA_SOURCES.join('\n')}
        </Text>
      </View>
      <Text selectable style={styles.block}>
        {report.slice(report.indexOf('\n') + 1)}
      </Text>
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    block: { color: palette.muted, fontSize: 12, textAlign: 'left', writingDirection: 'ltr' },
    field: { minHeight: 100, textAlignVertical: 'top' },
    heading: { color: palette.text, fontSize: 17, fontWeight: '600' },
    sources: { gap: spacing.sm, marginTop: spacing.md },
    text: { color: palette.text, fontSize: 15 },
    version: { color: palette.text, fontSize: 17, fontWeight: '600' },
  })
