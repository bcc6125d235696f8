import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'

export interface ConflictSummary {
  title: string
  /** Empty: not known. */
  when: string
}

export interface ConflictReplaceModalProps {
  /** Null: nothing to ask. */
  existing: (ConflictSummary & { role: 'owner' | 'member' }) | null
  incoming: ConflictSummary
  action: 'create' | 'join'
  busy: boolean
  onKeep(): void
  onReplace(): void
}

/** Somebody takes part in one activity at a time: the one they have, or the new one. */
export function ConflictReplaceModal({
  existing,
  incoming,
  action,
  busy,
  onKeep,
  onReplace,
}: ConflictReplaceModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <Dialog
      visible={existing !== null}
      title={t('swap.title')}
      onBack={() => {
        if (!busy) onKeep() // the request is on its way and can't be taken back
      }}
    >
      <Text style={styles.text}>{t('swap.question')}</Text>
      {existing ? <Side label={t('swap.existing')} {...existing} /> : null}
      <Side label={t('swap.incoming')} {...incoming} isNew />
      <Text style={styles.note}>{t(existing?.role === 'owner' ? 'swap.noteOwner' : 'swap.noteMember')}</Text>
      {action === 'join' ? <Text style={styles.note}>{t('swap.noteJoin')}</Text> : null}
      <Button label={t('swap.replace')} busy={busy} onPress={onReplace} />
      <Button label={t('swap.keep')} variant="secondary" disabled={busy} onPress={onKeep} />
    </Dialog>
  )
}

function Side({ label, title, when, isNew = false }: ConflictSummary & { label: string; isNew?: boolean }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={[styles.side, isNew && styles.new]}>
      <Text style={styles.note}>{label}</Text>
      <Text numberOfLines={2} style={styles.title}>
        {title}
      </Text>
      {when ? <Text style={styles.text}>{when}</Text> : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    new: { borderColor: palette.primary },
    note: { color: palette.muted, fontSize: 13 },
    side: {
      alignItems: 'flex-start',
      borderColor: palette.border,
      borderRadius: 12,
      borderWidth: 1,
      gap: 2,
      padding: spacing.md,
    },
    text: { color: palette.text, fontSize: 15 },
    title: { color: palette.text, fontSize: 16, fontWeight: '600' },
  })
