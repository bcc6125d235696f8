import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type BareKey, useTranslation } from '../i18n/i18n'
import { isDevelopment } from '../platform/build'
import { errorMessage } from '../services/errorMessage'
import { Button } from '../ui/Button'
import { showError } from '../ui/popups'
import { Screen } from '../ui/Screen'
import { Text } from '../ui/Text'
import { TextField } from '../ui/TextField'
import { useTabBarSpace } from '../ui/tabBar'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { useRealtime } from './realtime/realtime'

export interface UnfinishedTabProps {
  title: BareKey
  /** What the tab's own stores hold. */
  holds?: Record<string, unknown>
}

type Actions = Record<string, () => unknown>

/** A tab that is still to be built. Developers see what the app knows, and can cause events and see them arrive. */
export function UnfinishedTab({ title, holds }: UnfinishedTabProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const paddingBottom = useTabBarSpace()
  return (
    <Screen title={t(title)} scroll>
      {isDevelopment ? (
        <View style={[styles.column, { paddingBottom }]}>
          {holds ? <Entry text={JSON.stringify(holds)} actions={{}} /> : null}
          <LiveValues />
        </View>
      ) : null}
    </Screen>
  )
}

function LiveValues() {
  const live = useRealtime()
  const [activityId, setActivityId] = useState('')
  const { connected, activitiesVersion, friendsVersion, endedMeetup, autoCancelled } = live
  return (
    <>
      <Entry
        text={JSON.stringify({ connected, activitiesVersion, friendsVersion })}
        actions={{ refresh: live.refresh, bumpFriends: live.bumpFriends }}
      />
      <TextField label="Activity" ltr value={activityId} onChangeText={setActivityId} />
      <Entry actions={{ requestJoin: () => live.requestJoin(activityId.trim()) }} />
      {live.incoming.map(request => (
        <Entry
          key={request.id}
          text={`${request.requester.display_name} asked: ${request.status}`}
          actions={{
            accept: () => live.respond(request, 'accept'),
            decline: () => live.respond(request, 'decline'),
            removeMember: () => live.removeMember(request.intent_id, request.requester.id),
          }}
        />
      ))}
      {live.outgoing.map(request => (
        <Entry
          key={request.id}
          text={`${request.activity_type} of ${request.owner.display_name}: ${request.status}`}
          actions={{ leave: () => live.leave(request.intent_id) }}
        />
      ))}
      {live.rooms.map(room => (
        <Entry
          key={room.intentId}
          text={`Room ${room.activityType}: ${room.requests.length}`}
          actions={{
            'deleteChat me': () => live.deleteChat(room.intentId, 'me'),
            'deleteChat everyone': () => live.deleteChat(room.intentId, 'everyone'),
          }}
        />
      ))}
      <Entry
        text={`Ended meetup: ${endedMeetup?.reason ?? 'none'}`}
        actions={{ clearEndedMeetup: live.clearEndedMeetup }}
      />
      <Entry
        text={`Auto-cancelled: ${autoCancelled?.intent_id ?? 'none'}`}
        actions={{ clearAutoCancelled: live.clearAutoCancelled }}
      />
    </>
  )
}

function Entry({ text, actions }: { text?: string; actions: Actions }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const run = async (action: () => unknown) => {
    try {
      await action()
    } catch (error) {
      showError(errorMessage(t, error))
    }
  }
  return (
    <View style={styles.entry}>
      {text ? <Text style={styles.text}>{text}</Text> : null}
      {Object.entries(actions).map(([name, action]) => (
        <Button key={name} variant="secondary" label={name} onPress={() => void run(action)} />
      ))}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    column: { gap: spacing.md },
    entry: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    text: { color: palette.text, flexShrink: 1 },
  })
