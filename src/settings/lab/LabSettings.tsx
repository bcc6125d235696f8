import { useEffect, useState, useSyncExternalStore } from 'react'
import { ActivityIndicator, StyleSheet } from 'react-native'
import { useSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import { labScreenState, useAppConfig } from '../../services/appConfig'
import { apiBaseUrl, DEFAULT_API_BASE_URL, socketBaseUrl, TRANSPORT_CTX } from '../../services/baseUrl'
import { errorMessage } from '../../services/errorMessage'
import {
  type CheckedUrl,
  checkServerUrl,
  LAB_ENABLED,
  labServer,
  NO_OVERRIDE,
  type ServerKind,
  serverChanged,
  setLabNotice,
  subscribeLab,
  useLabNotice,
} from '../../services/serverOverride'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { actionFeedback } from '../../ui/feedback'
import { IconText } from '../../ui/IconText'
import { Live } from '../../ui/Live'
import { showError } from '../../ui/popups'
import { Screen } from '../../ui/Screen'
import { Text } from '../../ui/Text'
import { TextField } from '../../ui/TextField'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useTwoTaps } from '../../ui/useTwoTap'
import { ConnectionTest } from './ConnectionTest'
import { ServerPanel } from './ServerPanel'
import { switchServer, useSwitchingServer } from './switchServer'
import { TestSession } from './TestSession'

/** For testers: another server without another build. */
export function LabSettings() {
  const { t } = useTranslation()
  const { session } = useSession()
  const config = useAppConfig(LAB_ENABLED && session !== null)
  const state = labScreenState(LAB_ENABLED, session !== null, config)
  if (state === 'open') return <Lab />
  return <Screen scroll subtitle={t(state === 'denied' ? 'lab.notAllowed' : 'lab.unavailable')} />
}

function check(text: string, kind: ServerKind): CheckedUrl | null {
  return text.trim() ? checkServerUrl(text, kind, TRANSPORT_CTX) : null
}

const urlOf = (checked: CheckedUrl | null) => (checked?.ok ? checked.url : null)

function Lab() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { session, signOut } = useSession()
  const stored = useSyncExternalStore(subscribeLab, labServer, labServer)
  const notice = useLabNotice()
  const switching = useSwitchingServer()
  const { asked, press, cancel } = useTwoTaps<'save' | 'reset'>()
  const [fields, setFields] = useState({ of: stored, api: stored.apiUrl ?? '', ws: stored.wsUrl ?? '' })
  if (fields.of !== stored) setFields({ of: stored, api: stored.apiUrl ?? '', ws: stored.wsUrl ?? '' })
  useEffect(() => () => setLabNotice(null), [])

  const api = check(fields.api, 'api')
  const ws = check(fields.ws, 'ws')
  const invalid = api?.ok === false || ws?.ok === false
  const apiTarget = urlOf(api) ?? DEFAULT_API_BASE_URL
  const target = { api: apiTarget, ws: urlOf(ws) ?? apiTarget }
  const builtIn = { api: DEFAULT_API_BASE_URL, ws: DEFAULT_API_BASE_URL }

  const edit = (part: { api: string } | { ws: string }) => {
    setFields(now => ({ ...now, ...part }))
    setLabNotice(null)
    cancel()
  }
  const apply = (action: 'save' | 'reset') => {
    const next = action === 'save' ? target : builtIn
    const leaves = session !== null && serverChanged({ api: apiBaseUrl(), ws: socketBaseUrl() }, next)
    const go = () => {
      if (action === 'reset') setFields(now => ({ ...now, api: '', ws: '' }))
      const override = action === 'save' ? { apiUrl: urlOf(api), wsUrl: urlOf(ws) } : NO_OVERRIDE
      switchServer(override, leaves ? signOut : null).catch(error => showError(errorMessage(t, error)))
    }
    if (!leaves) return go()
    if (asked !== action) actionFeedback()
    press(action, go)
  }
  const field = (kind: 'api' | 'ws', checked: CheckedUrl | null) => (
    <TextField
      ltr
      label={t(`lab.${kind}Label`)}
      placeholder={kind === 'api' ? DEFAULT_API_BASE_URL : t('lab.wsPlaceholder')}
      accessibilityHint={t(`lab.${kind}Hint`)}
      value={fields[kind]}
      onChangeText={text => edit(kind === 'api' ? { api: text } : { ws: text })}
      error={checked?.ok === false && t(`lab.error_${checked.error}`)}
      inputMode="url"
      autoCapitalize="none"
      autoCorrect={false}
    />
  )

  return (
    <Screen scroll>
      <IconText icon="flask-outline" style={styles.badge}>
        {t('lab.badge')}
      </IconText>
      <Text style={styles.text}>{t('lab.intro')}</Text>
      {field('api', api)}
      {field('ws', ws)}
      {[api, ws].some(checked => checked?.ok && checked.upgraded) ? (
        <Text style={styles.warning}>{t('lab.upgraded')}</Text>
      ) : null}
      <ConnectionTest key={`${fields.api} ${fields.ws}`} target={target} disabled={invalid} />
      <Card>
        <Text style={styles.title}>{t('lab.inUse')}</Text>
        <Text style={styles.address}>{`API: ${apiBaseUrl()}`}</Text>
        <Text style={styles.address}>{`WebSocket: ${socketBaseUrl()}`}</Text>
      </Card>
      {session ? <ServerPanel /> : <TestSession />}
      {switching ? (
        <ActivityIndicator color={palette.primary} />
      ) : (
        <>
          <Button
            label={t(asked === 'save' ? 'lab.confirmSignOut' : 'lab.save')}
            disabled={invalid}
            onPress={() => apply('save')}
          />
          <Button
            variant="secondary"
            label={t(asked === 'reset' ? 'lab.confirmSignOut' : 'lab.reset')}
            onPress={() => apply('reset')}
          />
        </>
      )}
      {asked ? <Text style={styles.danger}>{t('lab.signOutWarning')}</Text> : null}
      <Live>{notice ? <Text style={styles.done}>{t(notice)}</Text> : null}</Live>
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    address: { color: palette.text, fontSize: 14, textAlign: 'left', writingDirection: 'ltr' },
    badge: { color: palette.warning, fontSize: 15, fontWeight: '700' },
    danger: { color: palette.danger, fontSize: 14 },
    done: { color: palette.success, fontSize: 15, fontWeight: '600', paddingBottom: spacing.md },
    text: { color: palette.text, fontSize: 15 },
    title: { color: palette.text, fontSize: 16, fontWeight: '600' },
    warning: { color: palette.warning, fontSize: 14 },
  })
