import { useDeferredValue, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import { friendsApi, nominationsApi } from '../../services/api'
import type { Id, Person } from '../../services/records/common'
import { Avatar } from '../../ui/Avatar'
import { Button } from '../../ui/Button'
import { IconText } from '../../ui/IconText'
import { NotLoaded } from '../../ui/NotLoaded'
import { showError } from '../../ui/popups'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { useLoaded } from '../../ui/useLoaded'
import { WindowTitle } from '../../ui/WindowTitle'
import { nominatableFriends, nominationError, nominationErrorText } from './nominationRules'

/** As many as a window shows; the others follow. */
const AT_ONCE = 12

export interface NominationTarget {
  id: Id
  ownerId: Id
  memberIds: Id[]
  title: string
}

export interface NominateFriendModalProps {
  /** Null: closed. */
  activity: NominationTarget | null
  onClose(): void
}

/** Whom of their friends a member would like to bring along. */
export function NominateFriendModal({ activity, onClose }: NominateFriendModalProps) {
  return activity ? <Friends key={activity.id} activity={activity} onClose={onClose} /> : null
}

function Friends({ activity, onClose }: { activity: NominationTarget; onClose(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { reply, error, load } = useLoaded(friendsApi.list)
  const [sent, setSent] = useState<ReadonlySet<Id>>(new Set())
  const mark = (id: Id, isSent: boolean) =>
    setSent(before => new Set([...[...before].filter(one => one !== id), ...(isSent ? [id] : [])]))

  const propose = async (id: Id) => {
    mark(id, true)
    try {
      await nominationsApi.nominate(activity.id, id)
      announce(t('nominations.sentToHost')) // the button that was pressed is gone
    } catch (failure) {
      if (nominationError(failure) === 'exists') return
      mark(id, false)
      showError(nominationErrorText(t, failure))
    }
  }
  const title = t('nominations.suggestTitle', { activity: activity.title })
  return (
    <Dialog
      visible
      label={title}
      onBack={onClose}
      footer={<Button variant="secondary" label={t('nominations.close')} onPress={onClose} />}
    >
      <WindowTitle mci="handshake-outline">{title}</WindowTitle>
      <Text style={styles.hint}>{t('nominations.suggestHint')}</Text>
      {reply ? (
        <Candidates friends={nominatableFriends(reply.friends, activity)} sent={sent} onPropose={propose} />
      ) : (
        <NotLoaded error={error} load={load} />
      )}
    </Dialog>
  )
}

interface CandidatesProps {
  friends: Person[]
  sent: ReadonlySet<Id>
  onPropose(id: Id): void
}

function Candidates({ friends, sent, onPropose }: CandidatesProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const count = useDeferredValue(friends.length, AT_ONCE)
  if (friends.length === 0) return <Text style={styles.hint}>{t('nominations.noFriends')}</Text>
  return friends.slice(0, count).map(({ id, display_name, avatar_url }) => (
    <View key={id} style={styles.friend}>
      <Avatar uri={avatar_url} name={display_name} size={40} />
      <View style={styles.who}>
        <Text numberOfLines={1} style={styles.name}>
          {display_name || t('nearby.anonymous')}
        </Text>
      </View>
      {sent.has(id) ? (
        <IconText icon="checkmark" style={styles.sent}>
          {t('nominations.sentToHost')}
        </IconText>
      ) : (
        <View style={styles.offer}>
          <Button variant="secondary" label={t('nominations.suggest')} onPress={() => onPropose(id)} />
        </View>
      )}
    </View>
  ))
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    friend: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm, minHeight: 52 },
    hint: { color: palette.muted, fontSize: 14, textAlign: textStart },
    // beside the face, also in other letters
    name: { alignSelf: 'flex-start', color: palette.text, fontSize: 16, textAlign: textStart },
    offer: { maxWidth: '100%' }, // large letters break before they leave the window
    sent: { color: palette.success, fontSize: 14, fontWeight: '600' },
    who: { flexBasis: 60, flexGrow: 1, flexShrink: 1 }, // a long name is cut before its button goes below it
  })
