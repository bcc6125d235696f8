import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'

export interface SafetyDialogProps {
  title: string
  /** Above the title. */
  icon?: ReactNode
  onBack(): void
  /** With a name, a press beside the dialog goes back too. Without one it does nothing, as it may be a slip. */
  besideLabel?: string
  unasked?: boolean
  footer?: ReactNode
  children?: ReactNode
}

/** Open for as long as it is drawn. */
export function SafetyDialog({
  title,
  icon,
  onBack,
  besideLabel,
  unasked,
  footer,
  children,
}: SafetyDialogProps) {
  const styles = useThemedStyles(makeStyles)
  return (
    <Dialog
      visible
      unasked={unasked}
      label={title}
      page={title}
      onBack={onBack}
      onClose={besideLabel ? onBack : undefined}
      closeLabel={besideLabel}
      footer={footer}
    >
      {icon}
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      {children}
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    title: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
  })
