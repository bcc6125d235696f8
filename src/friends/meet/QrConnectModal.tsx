import { ActivityIndicator, StyleSheet } from 'react-native'
import { currentLanguage, isRTLLanguage, useTranslation } from '../../i18n/i18n'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'
import { Button } from '../../ui/Button'
import { QrWithCode } from '../../ui/QrWithCode'
import { SegmentTabs } from '../../ui/SegmentTabs'
import { BottomSheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, usePalette, useThemedStyles } from '../../ui/theme'
import { CodeReader } from './CodeReader'
import { useOwnCode } from './ownCode'

/** What the sheet opens with the next time. */
const kept = createStore({ tab: 'mine', typed: '' })
onSignOut(kept.reset)
const keep = (change: Partial<ReturnType<typeof kept.get>>) => kept.set({ ...kept.get(), ...change })

export interface QrConnectModalProps {
  onClose(): void
}

/** The user's own code, and the camera for somebody else's. */
export function QrConnectModal({ onClose }: QrConnectModalProps) {
  const { t } = useTranslation()
  const { tab, typed } = kept.use()
  return (
    <BottomSheet
      visible
      label={t('friendsMenu.qr')}
      onBack={onClose}
      footer={<Button variant="secondary" label={t('participantCard.close')} onPress={onClose} />}
    >
      <SegmentTabs
        rtl={isRTLLanguage(currentLanguage())}
        selected={tab}
        onSelect={key => keep({ tab: key })}
        tabs={[
          { key: 'mine', label: t('qrConnect.mine'), icon: 'qr-code-outline' },
          { key: 'scan', label: t('qrConnect.scan'), icon: 'scan' },
        ]}
      />
      {tab === 'mine' ? (
        <OwnCode />
      ) : (
        <CodeReader
          hint={t('qrConnect.typeHint')}
          placeholder="ABCD234567"
          action={t('qrConnect.connect')}
          lengths={[10]}
          typed={typed}
          onType={text => keep({ typed: text })}
          onDone={onClose}
        />
      )}
    </BottomSheet>
  )
}

function OwnCode() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const qr = useOwnCode()
  return (
    <>
      {qr ? (
        <QrWithCode payload={qr.payload} code={qr.code} />
      ) : (
        <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} style={styles.waiting} />
      )}
      <Text style={styles.hint}>{t('qrConnect.mineHint')}</Text>
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 14, textAlign: 'center' },
    waiting: { height: 240 },
  })
