import { useRouter } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Id } from '../../services/records/common'
import { openRoute } from '../../ui/openRoute'
import { Text } from '../../ui/Text'
import { nativeDir, type Palette, useThemedStyles, webLtr } from '../../ui/theme'
import { CardAction } from './CardAction'

const MOST = 9

/** The way into an activity's chat, with the number of messages that wait there. */
export function ChatAction({ activityId, unread }: { activityId: Id; unread: number }) {
  const { t } = useTranslation()
  const router = useRouter()
  return (
    <CardAction
      icon="chatbubble-ellipses-outline"
      label={t('activitiesTab.openChat')}
      onPress={() => openRoute(router, { pathname: '/chat/[id]', params: { id: activityId } })}
    >
      {unread > 0 ? <UnreadBadge count={unread} /> : null}
    </CardAction>
  )
}

function UnreadBadge({ count }: { count: number }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View
      role="img"
      aria-label={t('activitiesTab.unread', { count })}
      {...webLtr}
      style={[styles.badge, nativeDir('ltr')]}
    >
      <Text aria-hidden style={styles.count}>
        {count > MOST ? `${MOST}+` : count}
      </Text>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    badge: {
      alignItems: 'center',
      backgroundColor: palette.danger,
      borderRadius: 999,
      justifyContent: 'center',
      minHeight: 20,
      minWidth: 20,
      paddingHorizontal: 5,
    },
    count: { color: palette.background, fontSize: 12, fontWeight: '700' },
  })
