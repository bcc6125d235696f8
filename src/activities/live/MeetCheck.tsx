import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { MeetState } from '../../services/records/socket'
import { Button } from '../../ui/Button'
import { IconText } from '../../ui/IconText'
import { Live } from '../../ui/Live'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { metText } from './meetupTexts'
import type { Meetup } from './useMeetupRoom'

/** What the user can do about it; the rest would only trouble them. */
const NOTES = {
  starting: 'meetMap.starting',
  powered_off: 'meetMap.poweredOff',
  permission_denied: 'meetMap.denied',
  no_module: 'meetMap.unsupported',
} as const

export interface MeetCheckProps {
  meet: MeetState | null
  bluetooth: Meetup['bluetooth']
  onConfirm(): void
}

/** Who has found each other, and the Bluetooth that tells. */
export function MeetCheck({ meet, bluetooth, onConfirm }: MeetCheckProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const met = metText(t, meet)
  const isComplete = meet?.complete === true
  const note = bluetooth in NOTES ? t(NOTES[bluetooth as keyof typeof NOTES]) : null
  return (
    <>
      <Live style={!met && styles.empty}>
        {met ? (
          <IconText
            mci={isComplete ? 'party-popper' : 'account-group'}
            style={[styles.met, isComplete && styles.complete]}
            containerStyle={[styles.row, isComplete && styles.completeRow]}
          >
            {met}
          </IconText>
        ) : null}
      </Live>
      {bluetooth === 'off' ? (
        <View style={styles.offer}>
          <Button variant="secondary" icon="bluetooth" label={t('meetMap.enable')} onPress={onConfirm} />
          <Text style={styles.note}>{t('meetMap.enableHint')}</Text>
        </View>
      ) : null}
      {note && !isComplete ? (
        <Text aria-live="polite" style={styles.note}>
          {note}
        </Text>
      ) : null}
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    complete: { color: palette.success },
    completeRow: { backgroundColor: palette.successBg },
    empty: { position: 'absolute' }, // there before its text, or nobody reads that aloud; without a gap of its own
    met: { color: palette.text, fontSize: 15, fontWeight: '600' },
    note: { color: palette.muted, fontSize: 13, lineHeight: 18 },
    offer: { gap: spacing.xs },
    row: { backgroundColor: palette.accentSoft, borderRadius: 12, padding: spacing.sm },
  })
