import { View } from 'react-native'
import { t } from '../../i18n/i18n'
import { Glyph } from '../../ui/Glyph'
import { usePalette } from '../../ui/theme'
import type { MessageStatus } from '../session/messageRules'

/** How far the others are with a message of the user's. `onLight`: without a bubble behind it. */
export function Ticks({ status, onLight }: { status: MessageStatus; onLight: boolean }) {
  const palette = usePalette()
  // the colour of a read message is made for its bubble: on the screen itself nobody would see it
  const [color, read] = onLight ? [palette.muted, palette.primary] : [palette.primaryText, palette.readTick]
  return (
    <View collapsable={false} role="img" aria-label={t(`chat.status.${status}`)}>
      <Glyph
        mci={status === 'sent' ? 'check' : 'check-all'}
        size={15}
        color={status === 'read' ? read : color}
      />
    </View>
  )
}
