import { StyleSheet, View } from 'react-native'
import { GestureDetector, useNativeGesture } from 'react-native-gesture-handler'
import { useRequiredSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import { detailsBelowTitle } from '../../nearby/kinds/details'
import type { Participant } from '../../services/records/activities'
import type { MyActivity } from '../../services/records/myActivities'
import { ArrowScrollRow } from '../../ui/ArrowScrollRow'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { IconText } from '../../ui/IconText'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { openLiveMap } from '../live/openLiveMap'
import { PersonButton } from '../people/PersonButton'
import type { SharingSheet } from './SharingSheets'

export interface ActivityDetailsProps {
  activity: MyActivity
  /** Absent: its code and link are offered elsewhere. */
  onShare?(sheet: SharingSheet): void
}

/** Who is in an activity, where it leads, and the way to its live map. */
export function ActivityDetails({ activity, onShare }: ActivityDetailsProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { userId } = useRequiredSession()
  const { owner, participants, destination_name } = activity
  const details = detailsBelowTitle(activity)
  const people = [owner, ...participants]
  const isLive = activity.live && people.some(({ id }) => id !== userId)
  return (
    <>
      <People activity={activity} people={people} />
      {onShare ? <SharingButtons onShare={onShare} /> : null}
      {destination_name ? (
        <IconText mci="flag-checkered" numberOfLines={2} style={styles.text}>
          {destination_name}
        </IconText>
      ) : null}
      {details ? (
        <Text numberOfLines={3} style={styles.text}>
          {details}
        </Text>
      ) : null}
      {isLive ? (
        <>
          <Text style={styles.live}>{`● ${t('liveMap.live')}`}</Text>
          <Button icon="map-outline" label={t('liveMap.openMap')} onPress={() => openLiveMap(activity.id)} />
        </>
      ) : null}
    </>
  )
}

function People({ activity, people }: { activity: MyActivity; people: Participant[] }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  // else a quick swipe over the row would turn the page that it stands on
  const scrolling = useNativeGesture({ disallowInterruption: true, shouldCancelWhenOutside: false })
  return (
    <View style={styles.people}>
      <Text role="heading" style={styles.heading}>
        {t('liveMap.people')}
      </Text>
      <GestureDetector gesture={scrolling}>
        <ArrowScrollRow contentContainerStyle={styles.strip}>
          {people.map(person => (
            <PersonButton
              key={person.id}
              person={person}
              activity={activity}
              avatarSize={52}
              style={styles.person}
            >
              {name => (
                <Text numberOfLines={1} style={styles.name}>
                  {name}
                </Text>
              )}
            </PersonButton>
          ))}
        </ArrowScrollRow>
      </GestureDetector>
    </View>
  )
}

function SharingButtons({ onShare }: { onShare(sheet: SharingSheet): void }) {
  const { t } = useTranslation()
  return (
    <View style={styles.buttons}>
      <IconButton icon="qr-code-outline" label={t('activityQr.show')} onPress={() => onShare('qr')} />
      <IconButton icon="share-social-outline" label={t('share.a11y')} onPress={() => onShare('share')} />
    </View>
  )
}

const styles = StyleSheet.create({ buttons: { flexDirection: 'row', gap: spacing.sm } })

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    heading: { color: palette.muted, fontSize: 14, fontWeight: '600', textAlign: textStart },
    live: { color: palette.danger, fontSize: 15, fontWeight: '700', textAlign: textStart },
    name: { color: palette.text, fontSize: 13, maxWidth: '100%', textAlign: 'center' },
    people: { gap: spacing.sm },
    person: { alignItems: 'center', gap: 2, maxWidth: 160, minWidth: 72 },
    strip: { gap: spacing.xs },
    text: { color: palette.text, fontSize: 15, textAlign: textStart },
  })
