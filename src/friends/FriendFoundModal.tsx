import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { announce } from '../platform/accessibility'
import { friendsApi } from '../services/api'
import { sessionEnded } from '../services/client'
import { errorMessage } from '../services/errorMessage'
import type { Id } from '../services/records/common'
import type { FriendGroup } from '../services/records/friends'
import type { ServerNews } from '../services/records/socket'
import { sessionGuard } from '../services/sessionGuard'
import { useRealtime } from '../shell/realtime/realtime'
import { Avatar } from '../ui/Avatar'
import { Button } from '../ui/Button'
import { Chip } from '../ui/Chip'
import { IconText } from '../ui/IconText'
import { showError } from '../ui/popups'
import { Dialog } from '../ui/Sheet'
import { SentForm } from '../ui/sentForm'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'
import { toggleId } from './groups/groupLists'
import { readFriendGroups } from './groups/readFriendGroups'
import { assignGroups } from './tagging/assignGroups'
import { rememberPicks } from './tagging/pendingPicks'

type Found = ServerNews['friend:found']

/** Somebody has been found, by a code or nearby: a friend? */
export function FriendFoundModal() {
  const { socket } = useRealtime()
  const [found, setFound] = useState<Found | null>(null)
  useEffect(() => {
    socket?.on('friend:found', setFound)
    return () => void socket?.off('friend:found', setFound)
  }, [socket])
  if (!found) return null
  const close = () => setFound(now => (now === found ? null : now)) // another one may stand there by then
  return <FoundFriend key={found.user.id} found={found} onClose={close} />
}

function FoundFriend({ found: { user, friendship }, onClose }: { found: Found; onClose(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const name = user.display_name || t('nearby.anonymous')
  const [groups, setGroups] = useState<readonly FriendGroup[]>([])
  const [picks, setPicks] = useState<readonly Id[]>([])
  const [answer, setAnswer] = useState<'friends' | 'sent' | null>(null)
  const result = friendship === 'friends' ? friendship : answer
  useEffect(() => {
    readFriendGroups().then(
      reply => setGroups(reply.groups),
      () => undefined, // it works without
    )
  }, [])

  const add = useGuarded(async () => {
    const isMine = sessionGuard()
    try {
      const { status } = await friendsApi.signal(user.id)
      if (!isMine()) throw sessionEnded()
      rememberPicks(user.id, status === 'friends' ? [] : picks)
      if (status === 'friends' && picks.length > 0) await assignGroups(user.id, picks)
      const now = status === 'friends' ? status : 'sent'
      setAnswer(now)
      announce(t(`friendFound.${now}`, { name })) // the button that was pressed is gone
    } catch (error) {
      if (isMine()) showError(errorMessage(t, error))
    }
  })
  return (
    <Dialog
      visible
      label={t('friendFound.title', { name })}
      onBack={onClose}
      footer={
        <>
          {result ? null : (
            <Button
              icon="person-add-outline"
              label={t('participantCard.add')}
              busy={add.busy}
              onPress={() => void add.run()}
            />
          )}
          <Button
            variant="secondary"
            label={t(result || add.busy ? 'participantCard.close' : 'friendFound.notNow')}
            onPress={onClose}
          />
        </>
      }
    >
      <View style={styles.centred}>
        <Avatar uri={user.avatar_url} name={user.display_name} size={88} />
        <Text role="heading" style={styles.title}>
          {t('friendFound.title', { name })}
        </Text>
      </View>
      {result === 'friends' ? (
        <IconText mci="handshake" style={styles.text}>
          {t('friendFound.friends', { name })}
        </IconText>
      ) : null}
      {result === 'sent' ? (
        <IconText icon="checkmark-circle-outline" style={styles.text}>
          {t('friendFound.sent', { name })}
        </IconText>
      ) : null}
      {result ? null : (
        <>
          <Text style={styles.text}>
            {friendship === 'incoming' ? t('friendFound.theyAsked', { name }) : t('friendFound.question')}
          </Text>
          {groups.length > 0 ? (
            <SentForm value={add.busy}>
              <Text style={styles.hint}>{t('friendFound.groups')}</Text>
              <View style={styles.chips}>
                {groups.map(group => (
                  <Chip
                    key={group.id}
                    size="sm"
                    label={group.name}
                    selected={picks.includes(group.id)}
                    onPress={() => setPicks(now => toggleId(now, group.id))}
                  />
                ))}
              </View>
            </SentForm>
          ) : null}
        </>
      )}
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    centred: { alignItems: 'center', gap: spacing.sm },
    chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    hint: { color: palette.muted, fontSize: 14 },
    text: { color: palette.text, fontSize: 15 },
    title: {
      alignSelf: 'stretch', // else a long name makes it wider than the window
      color: palette.text,
      fontSize: 20,
      fontWeight: '700',
      textAlign: 'center',
    },
  })
