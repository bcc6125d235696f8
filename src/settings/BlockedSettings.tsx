import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { friendsApi } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import type { Id } from '../services/records/common'
import { Avatar } from '../ui/Avatar'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { EmptyState } from '../ui/EmptyState'
import { NotLoaded } from '../ui/NotLoaded'
import { showError } from '../ui/popups'
import { Screen } from '../ui/Screen'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { useLoaded } from '../ui/useLoaded'
import { useRowsMoved } from '../ui/useRowsMoved'
import { useTakeOut } from '../ui/useTakeOut'

export function BlockedSettings() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { reply, setReply, error, load } = useLoaded(friendsApi.blocked)
  const drop = (id: Id) => setReply(now => now && { blocked: now.blocked.filter(one => one.id !== id) })
  const { shown, takeOut } = useTakeOut(reply?.blocked ?? [], drop, load)
  const untouchable = useRowsMoved(shown.map(({ id }) => id))
  const unblock = (id: Id) =>
    takeOut(id, () => friendsApi.unblock(id)).catch(failure => showError(errorMessage(t, failure)))
  return (
    <Screen scroll subtitle={t('blockedScreen.hint')}>
      {reply ? null : <NotLoaded error={error} load={load} />}
      {reply && shown.length === 0 ? <EmptyState icon="ban-outline" text={t('blockedScreen.empty')} /> : null}
      {shown.length > 0 ? (
        <Card style={untouchable}>
          {shown.map(({ id, display_name, avatar_url }) => (
            <View key={id} style={styles.row}>
              <View style={styles.person}>
                <Avatar uri={avatar_url} name={display_name} size={36} />
                <Text numberOfLines={1} style={styles.name}>
                  {display_name || t('nearby.anonymous')}
                </Text>
              </View>
              <Button
                label={t('blockedScreen.unblock')}
                accessibilityLabel={`${t('blockedScreen.unblock')}: ${display_name || t('nearby.anonymous')}`}
                variant="secondary"
                onPress={() => void unblock(id)}
              />
            </View>
          ))}
        </Card>
      ) : null}
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    name: { color: palette.text, flexShrink: 1, fontSize: 16 },
    // the button goes below a name that would else be cut
    person: {
      alignItems: 'center',
      flexDirection: 'row',
      flexGrow: 1,
      flexShrink: 1,
      gap: spacing.sm,
      maxWidth: '100%',
    },
    row: {
      alignItems: 'center',
      columnGap: spacing.sm,
      flexDirection: 'row',
      flexWrap: 'wrap',
      justifyContent: 'flex-end',
    },
  })
