import { StyleSheet, View } from 'react-native'
import { dateText } from '../../i18n/dates'
import { type Translate, useTranslation } from '../../i18n/i18n'
import type { MuteDuration } from '../../services/api'
import type { ChatMuteState } from '../../services/records/chat'
import { BottomSheet } from '../../ui/Sheet'
import { SheetRow } from '../../ui/SheetRow'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import type { Mute } from './useMute'

const DURATIONS: readonly MuteDuration[] = ['1h', '8h', 'forever']

function statusText(t: Translate, { muted, until }: ChatMuteState): string {
  if (!muted) return t('chatMute.statusOn')
  if (!until) return t('chatMute.statusForever')
  const time = dateText(until, { weekday: 'short', hour: '2-digit', minute: '2-digit' }) // as beside messages
  return t('chatMute.statusUntil', { time })
}

export function MuteSheet({ visible, mute, onClose }: { visible: boolean; mute: Mute; onClose(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { muted, busy, pick } = mute
  return (
    <BottomSheet
      visible={visible}
      title={t('chatMute.title')}
      closeLabel={t('chatMute.close')}
      onClose={onClose}
    >
      <Text aria-live="polite" style={styles.status}>
        {statusText(t, mute)}
      </Text>
      <Text style={styles.hint}>{t('chatMute.hint')}</Text>
      <View>
        {(muted ? (['off', ...DURATIONS] as const) : DURATIONS).map(duration => (
          <SheetRow
            key={duration}
            icon={duration === 'off' ? 'notifications-outline' : 'notifications-off-outline'}
            label={t(`chatMute.options.${duration}`)}
            disabled={busy}
            onPress={() => pick(duration)}
          />
        ))}
      </View>
    </BottomSheet>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 14 },
    status: { color: palette.text, fontSize: 16 },
  })
