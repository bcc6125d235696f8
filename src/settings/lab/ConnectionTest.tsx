import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { socketProbeUrl } from '../../services/serverOverride'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { actionFeedback } from '../../ui/feedback'
import { Glyph } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { spacing, usePalette } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { type ProbeResult, probe } from './labCalls'

export interface ConnectionTestProps {
  /** What saving would put in force. */
  target: { api: string; ws: string }
  disabled: boolean
}

export function ConnectionTest({ target, disabled }: ConnectionTestProps) {
  const { t } = useTranslation()
  const [results, setResults] = useState<{ api: ProbeResult; ws: ProbeResult } | null>(null)
  const begin = useRuns()
  const test = useGuarded(async () => {
    const isNewest = begin()
    actionFeedback()
    setResults(null)
    const [api, ws] = await Promise.all([
      probe(`${target.api}/health`, 'api'),
      probe(socketProbeUrl(target.ws), 'ws'),
    ])
    if (isNewest()) setResults({ api, ws })
  })
  return (
    <>
      <Button
        variant="secondary"
        label={t('lab.ping')}
        busy={test.busy}
        disabled={disabled}
        onPress={() => void test.run()}
      />
      {results ? (
        <Card aria-live="polite">
          <ResultLine label={t('lab.apiShort')} result={results.api} />
          <ResultLine label={t('lab.wsShort')} result={results.ws} />
        </Card>
      ) : null}
    </>
  )
}

function ResultLine({ label, result }: { label: string; result: ProbeResult }) {
  const { t } = useTranslation()
  const palette = usePalette()
  const color = result.ok ? palette.success : palette.danger
  const verdict = () => {
    if (result.ok) return t('lab.pingOk', { ms: result.ms, status: result.status })
    if (result.reason === 'http') return t('lab.pingHttp', { status: result.status })
    return t(`lab.ping_${result.reason}`)
  }
  return (
    <View accessible aria-label={`${label}: ${verdict()}`} style={styles.line}>
      <Glyph name={result.ok ? 'checkmark-circle' : 'close-circle'} size={20} color={color} />
      <Text style={[styles.label, { color: palette.text }]}>{label}</Text>
      <Text style={[styles.verdict, { color }]}>{verdict()}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  label: { fontSize: 15, fontWeight: '600' },
  line: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
  verdict: { flex: 1, fontSize: 14 },
})
