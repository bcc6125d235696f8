import { useCallback, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Person } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import { useRealtime } from '../../shell/realtime/realtime'
import { Answers } from '../../ui/Answers'
import { Avatar } from '../../ui/Avatar'
import { Card } from '../../ui/Card'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useFresh } from '../../ui/useFresh'
import { useTakeOut } from '../../ui/useTakeOut'
import { LeavingRows } from '../LeavingRows'
import { openFriendTagging } from '../tagging/friendTagging'
import { dropFriendRequest, loadFriendRequests, useFriendRequests } from './friendRequests'

/** People who want to be friends, with an answer for each. Nothing while there is nobody. */
export function FriendRequestsPanel() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { friendsVersion } = useRealtime()
  const requests = useFriendRequests()
  useFresh(useCallback(() => void loadFriendRequests(), []))
  useEffect(() => {
    if (friendsVersion > 0) void loadFriendRequests()
  }, [friendsVersion])

  const { shown, takeOut } = useTakeOut(requests, dropFriendRequest, loadFriendRequests)
  const answer = async (person: Person, call: () => Promise<unknown>) => {
    const isMine = sessionGuard()
    await takeOut(person.id, call).catch(error => {
      if (isMine()) showError(errorMessage(t, error))
    })
  }
  const accept = (person: Person) =>
    answer(person, async () => {
      const isMine = sessionGuard()
      const { status } = await friendsApi.signal(person.id)
      if (isMine() && status === 'friends') openFriendTagging(person)
    })

  return (
    <LeavingRows ids={shown.map(({ id }) => id)}>
      <Card>
        <Text role="heading" style={styles.title}>
          {`${t('friendRequests.title')} · ${shown.length}`}
        </Text>
        {shown.map(person => {
          const { id, avatar_url } = person
          const wants = t('friendRequests.wants', { name: person.display_name || t('nearby.anonymous') })
          return (
            <View key={id} style={styles.request}>
              <View style={styles.person}>
                <Avatar uri={avatar_url} name={person.display_name} size={40} />
                <Text style={styles.text}>{wants}</Text>
              </View>
              <Answers
                question={wants}
                yes={{ label: t('friendRequests.accept'), onPress: () => void accept(person) }}
                no={{
                  label: t('friendRequests.decline'),
                  onPress: () => void answer(person, () => friendsApi.decline(id)),
                }}
              />
            </View>
          )
        })}
      </Card>
    </LeavingRows>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    person: { alignItems: 'center', flexDirection: 'row', gap: spacing.md },
    request: { gap: spacing.sm, paddingVertical: spacing.xs },
    text: { color: palette.text, flex: 1, fontSize: 15 },
    title: { color: palette.text, fontSize: 16, fontWeight: '700' },
  })
