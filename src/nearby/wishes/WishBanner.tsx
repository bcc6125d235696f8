import { StyleSheet, View } from 'react-native'
import { timeText } from '../../i18n/dates'
import { type Translate, useTranslation } from '../../i18n/i18n'
import type { Wish } from '../../services/records/joining'
import { ActivityIcon } from '../../ui/ActivityIcon'
import { activityTitle } from '../../ui/activityTypes'
import { Card } from '../../ui/Card'
import { RemoveButton } from '../../ui/RemoveButton'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { stopWish } from './myWishes'
import { remaining, wishAudienceLine } from './wishRules'

export interface WishBannerProps {
  wishes: readonly Wish[]
  /** The time left is measured against it. */
  now: number
}

/** What the user is looking for, and a way to stop that. */
export function WishBanner({ wishes, now }: WishBannerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const untouchable = useRowsMoved(wishes.map(wish => wish.activity_type))
  if (wishes.length === 0) return null
  return (
    <View style={[styles.wishes, untouchable]}>
      {wishes.map(wish => {
        const activity = activityTitle(t, { activity_type: wish.activity_type })
        const parts = [t('wishes.searching', { activity }), timeLeft(t, wish, now), whoKnows(t, wish)]
        return (
          <Card key={wish.activity_type} style={styles.wish}>
            <ActivityIcon activityType={wish.activity_type} size={28} />
            <View style={styles.middle}>
              <Text style={styles.text}>{parts.filter(Boolean).join(' · ')}</Text>
            </View>
            <RemoveButton
              size={24}
              label={t('wishes.stopA11y', { activity })}
              onPress={() => stopWish(wish.activity_type)}
            />
          </Card>
        )
      })}
    </View>
  )
}

function timeLeft(t: Translate, wish: Wish, now: number): string {
  const left = remaining(wish.expires_at, now)
  return left.kind === 'minutes'
    ? t('wishes.leftMinutes', { count: left.minutes })
    : t('wishes.until', { time: timeText(left.until) })
}

function whoKnows(t: Translate, wish: Wish): string {
  const line = wishAudienceLine(wish)
  if (line.kind === 'public') return t('wishes.publicArea')
  if (line.kind === 'group') return t('wishes.groupKnows', { name: line.name })
  if (line.kind === 'none') return ''
  return line.count === 1 ? t('wishes.friendsKnowOne') : t('wishes.friendsKnow', { count: line.count })
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    middle: { flex: 1 },
    text: { color: palette.text, fontSize: 14, textAlign: textStart },
    wish: { alignItems: 'center', flexDirection: 'row', gap: spacing.md },
    wishes: { gap: spacing.sm },
  })
