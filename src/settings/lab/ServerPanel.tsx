import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { timeText } from '../../i18n/dates'
import { type Translate, useTranslation } from '../../i18n/i18n'
import type { ServerInfo } from '../../services/records/app'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { describeSide, fetchServerInfo, type ServerInfoResult } from './labCalls'

const EVERY_MS = 5000
const FAILURES = {
  disabled: 'lab.serverDisabled',
  signed_out: 'lab.serverSignedOut',
  error: 'lab.serverError',
} as const

/** Asked again and again, never before the last answer has come. */
function useServerInfo() {
  const [result, setResult] = useState<ServerInfoResult | null>(null)
  const [round, setRound] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another round begins with a question
  useEffect(() => {
    let isOn = true
    let timer: ReturnType<typeof setTimeout> | undefined
    const ask = async () => {
      const latest = await fetchServerInfo()
      if (!isOn) return
      setResult(latest)
      timer = setTimeout(ask, EVERY_MS)
    }
    void ask()
    return () => {
      isOn = false
      clearTimeout(timer)
    }
  }, [round])
  return { result, refresh: () => setRound(now => now + 1) }
}

/** Which of the servers behind one address answers, and with which keys. */
export function ServerPanel() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { result, refresh } = useServerInfo()
  return (
    <Card>
      <Text role="heading" style={styles.title}>
        {t('lab.serverTitle')}
      </Text>
      {result === null ? <ActivityIndicator color={palette.primary} /> : null}
      {result?.ok ? <Details {...result} /> : null}
      {result?.ok === false ? <Text style={styles.warning}>{t(FAILURES[result.reason])}</Text> : null}
      <Button variant="secondary" label={t('lab.serverRefresh')} onPress={refresh} />
    </Card>
  )
}

function sideText(t: Translate, side: string | null): string {
  const answer = describeSide(side)
  return answer.kind === 'pinned' ? t('lab.side_pinned', answer) : t(`lab.side_${answer.kind}`)
}

function Details({ info, side, ms }: { info: ServerInfo; side: string | null; ms: number }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { server, build, token, keys } = info
  const fingerprints = [
    `now ${keys.current}`,
    keys.previous && `prev ${keys.previous}`,
    keys.next && `next ${keys.next}`,
  ]
  const rows = [
    [t('lab.serverName'), server ?? '–'],
    [t('lab.serverBuild'), build ?? '–'],
    [t('lab.serverSide'), sideText(t, side)],
    [t('lab.tokenSigned'), t(`lab.signed_${token.signed_with ?? 'none'}`)],
    [t('lab.keyFingerprints'), fingerprints.filter(Boolean).join(' · ')],
  ]
  return (
    <>
      {rows.map(([label, value]) => (
        <View key={label} style={styles.row}>
          <Text style={styles.label}>{label}</Text>
          <Text selectable style={styles.value}>
            {value}
          </Text>
        </View>
      ))}
      {token.issued_at && token.expires_at ? (
        <Text style={styles.small}>
          {`${t('lab.tokenTimes', {
            issued: timeText(token.issued_at),
            expires: timeText(token.expires_at),
          })} · ${t('lab.latency', { ms })}`}
        </Text>
      ) : null}
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    label: { color: palette.muted, fontSize: 14, minWidth: 110 },
    row: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    small: { color: palette.muted, fontSize: 12 },
    title: { color: palette.text, fontSize: 16, fontWeight: '600' },
    value: { color: palette.text, flexShrink: 1, fontSize: 14, fontWeight: '600' },
    warning: { color: palette.warning, fontSize: 14 },
  })
