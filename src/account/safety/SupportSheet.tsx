import { useEffect, useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { hideKeyboard } from '../../platform/keyboard'
import { openUrl } from '../../platform/links'
import { storage } from '../../platform/storage'
import { loadSupportPrompt, onSupportRequested } from '../../services/wellbeing'
import { Button } from '../../ui/Button'
import { Glyph } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { currentCountry, emergencyNumber, useCurrentCountry } from './currentCountry'
import { helplinesFor } from './helplines'
import { SafetyDialog } from './SafetyDialog'

/** Waits behind every screen for a sign that the user may need somebody to talk to. */
export function SupportSheet() {
  const [open, setOpen] = useState(false)
  useEffect(() => {
    void loadSupportPrompt(storage)
    void currentCountry() // so that the right numbers are there at once
    return onSupportRequested(() => {
      hideKeyboard() // whoever is writing would close it with the next letter
      setOpen(true)
    })
  }, [])
  return open ? <Support onClose={() => setOpen(false)} /> : null
}

function Support({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const country = useCurrentCountry()
  const police = emergencyNumber(country)
  return (
    <SafetyDialog
      unasked
      icon={<Glyph name="heart" size={36} color={palette.primary} style={styles.icon} />}
      title={t('support.title')}
      onBack={onClose}
    >
      <Text style={styles.body}>{t('support.body')}</Text>
      {helplinesFor(country).map(({ kind, href, number = '' }) => (
        <LinkRow
          key={kind}
          href={href}
          title={t(`support.${kind}.title`, { number })}
          body={t(`support.${kind}.body`)}
        />
      ))}
      <LinkRow href={`tel:${police}`} title={t('support.emergency', { number: police })} urgent />
      <Button variant="secondary" label={t('support.close')} onPress={onClose} />
    </SafetyDialog>
  )
}

function LinkRow({
  href,
  title,
  body,
  urgent = false,
}: {
  href: string
  title: string
  body?: string
  urgent?: boolean
}) {
  const styles = useThemedStyles(makeStyles)
  return (
    <Pressable
      role="link"
      aria-label={body ? `${title}. ${body}` : title}
      onPress={() => {
        openUrl(href).catch(() => undefined) // the number is on the screen, to be dialled elsewhere
      }}
      style={({ pressed }) => [styles.row, urgent && styles.urgentRow, pressed && styles.pressed]}
    >
      <Text style={[styles.rowTitle, urgent && styles.urgent]}>{title}</Text>
      {body ? <Text style={styles.rowBody}>{body}</Text> : null}
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 15, textAlign: 'center' },
    icon: { alignSelf: 'center' },
    pressed: { opacity: 0.6 },
    row: {
      borderColor: palette.border,
      borderRadius: 12,
      borderWidth: 1,
      gap: 2,
      justifyContent: 'center',
      minHeight: 48,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    rowBody: { color: palette.muted, fontSize: 13 },
    rowTitle: { color: palette.primary, fontSize: 16, fontWeight: '700' },
    urgent: { color: palette.danger },
    urgentRow: { borderColor: palette.danger },
  })
