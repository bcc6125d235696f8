import { useState } from 'react'
import { Pressable } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { Button } from '../ui/Button'
import { tapFeedback } from '../ui/feedback'
import { GlowIcon } from '../ui/GlowIcon'
import { BottomSheet } from '../ui/Sheet'
import { useUntilLeft } from '../ui/useUntilLeft'
import { CodeReader } from './meet/CodeReader'

/** Takes the codes of friends and of activities, on every tab. */
export function HeaderScanner() {
  const { t } = useTranslation()
  const [isOpen, setIsOpen] = useUntilLeft(false)
  return (
    <>
      <Pressable
        role="button"
        aria-label={t('scanner.open')}
        hitSlop={12}
        onPress={() => {
          tapFeedback()
          setIsOpen(true)
        }}
        style={({ pressed }) => pressed && { opacity: 0.6 }}
      >
        <GlowIcon name="scan" size="sm" />
      </Pressable>
      {isOpen ? <ScannerSheet onClose={() => setIsOpen(false)} /> : null}
    </>
  )
}

function ScannerSheet({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  const [typed, setTyped] = useState('')
  return (
    <BottomSheet
      visible
      title={t('scanner.title')}
      onBack={onClose}
      footer={<Button variant="secondary" label={t('participantCard.close')} onPress={onClose} />}
    >
      <CodeReader
        hint={t('scanner.typeHint')}
        placeholder="ABCD23456789"
        action={t('scanner.go')}
        lengths={[10, 12]}
        typed={typed}
        onType={setTyped}
        onDone={onClose}
      />
    </BottomSheet>
  )
}
