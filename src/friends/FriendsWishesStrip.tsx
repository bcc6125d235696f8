import { useRouter } from 'expo-router'
import { useCallback, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useDirectChat } from '../chat/direct/useDirectChat'
import { useTranslation } from '../i18n/i18n'
import { friendWhen, liveWishes } from '../nearby/wishes/wishRules'
import { wishesApi } from '../services/api'
import type { FriendWish } from '../services/records/joining'
import { useRealtime } from '../shell/realtime/realtime'
import { ActivityIcon } from '../ui/ActivityIcon'
import { ArrowScrollRow } from '../ui/ArrowScrollRow'
import { Avatar } from '../ui/Avatar'
import { useAccessibility } from '../ui/accessibility'
import { activityTitle } from '../ui/activityTypes'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { openRoute } from '../ui/openRoute'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { useFresh } from '../ui/useFresh'

const CARD_WIDTH = 220

/** What friends feel like right now. */
export function FriendsWishesStrip({ now }: { now: number }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const router = useRouter()
  const chat = useDirectChat()
  const [wishes, setWishes] = useState<FriendWish[]>([])
  const { friendsVersion } = useRealtime()
  useFresh(
    // biome-ignore lint/correctness/useExhaustiveDependencies: whoever is no friend any more wishes nothing here
    useCallback(() => {
      let isWanted = true
      wishesApi.friends().then(
        reply => {
          if (isWanted) setWishes(reply.wishes)
        },
        () => undefined, // the old ones are better than none
      )
      return () => {
        isWanted = false
      }
    }, [friendsVersion]),
  )

  const { width, fontScale } = useWindowDimensions()
  const { textScale } = useAccessibility().effective
  const cardWidth = Math.min(CARD_WIDTH * fontScale * textScale, width - 2 * spacing.lg) // no word is torn

  const live = liveWishes(wishes, now)
  if (live.length === 0) return null
  return (
    <View style={styles.strip}>
      <Text role="heading" style={styles.title}>
        {t('wishes.friendsTitle')}
      </Text>
      <ArrowScrollRow contentContainerStyle={styles.cards}>
        {live.map(({ user, activity_type, expires_at }) => {
          const name = user.display_name || t('nearby.anonymous')
          const activity = activityTitle(t, { activity_type })
          return (
            <Card key={`${user.id} ${activity_type}`} style={{ width: cardWidth }}>
              <View style={styles.faces}>
                <Avatar uri={user.avatar_url} name={user.display_name} size={40} />
                <ActivityIcon activityType={activity_type} size={32} />
              </View>
              <Text numberOfLines={2} style={styles.text}>
                {t('wishes.friendWants', { name, activity })}
              </Text>
              <Text style={styles.when}>{t(`wishes.when_${friendWhen(expires_at, now)}`)}</Text>
              <Button
                icon="add"
                label={t('wishes.openWith', { activity })}
                onPress={() =>
                  openRoute(router, {
                    pathname: '/create',
                    params: { mode: 'open', idea: activity_type, for_wish_of: user.id },
                  })
                }
              />
              <Button
                variant="secondary"
                icon="chatbubble-outline"
                label={t('wishes.messageFriend', { name })}
                disabled={chat.opening !== null}
                onPress={() => chat.open(user.id)}
              />
            </Card>
          )
        })}
      </ArrowScrollRow>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    cards: { gap: spacing.md },
    faces: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    strip: { gap: spacing.sm },
    text: { color: palette.text, fontSize: 15, fontWeight: '600' },
    title: { color: palette.text, fontSize: 17, fontWeight: '700' },
    when: { color: palette.muted, fontSize: 13 },
  })
