import { useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import type { Id, Iso } from '../../services/records/common'
import { ArrowScrollRow } from '../../ui/ArrowScrollRow'
import { Avatar } from '../../ui/Avatar'
import { Glyph } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import type { MeetupPerson } from './meetupTexts'

export interface MeetupPeopleProps {
  people: MeetupPerson[]
  colors: Record<Id, string>
  arrivals: Readonly<Record<Id, Iso>>
}

/** Everybody's face, and who is there already. */
export function MeetupPeople({ people, colors, arrivals }: MeetupPeopleProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const withState = ({ id, name }: MeetupPerson) =>
    id in arrivals ? `${name}, ${t('meetupMap.arrived')}` : name
  const told = useRef(arrivals)
  useEffect(() => {
    const come = people.filter(({ id }) => id in arrivals && !(id in told.current))
    told.current = arrivals
    if (come.length > 0) announce(come.map(withState).join('. '))
  })
  return (
    <View style={styles.people}>
      <ArrowScrollRow contentContainerStyle={styles.row}>
        {people.map(person => {
          const { id, name, ownName, avatarUrl } = person
          const hasArrived = id in arrivals
          return (
            <View key={id} accessible role="img" aria-label={withState(person)} style={styles.badge}>
              <View style={[styles.ring, { borderColor: colors[id] }, hasArrived && styles.arrived]}>
                <Avatar uri={avatarUrl} name={ownName} size={34} />
                {hasArrived ? (
                  <View style={styles.check}>
                    <Glyph name="checkmark" size={11} style={styles.checkMark} />
                  </View>
                ) : null}
              </View>
              <Text numberOfLines={1} style={styles.name}>
                {name}
              </Text>
            </View>
          )
        })}
      </ArrowScrollRow>
      <Text style={styles.count}>{t('meetupMap.people', { count: people.length })}</Text>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    arrived: { borderColor: palette.success },
    badge: { alignItems: 'center', gap: spacing.xs, maxWidth: 88, minWidth: 56 },
    check: {
      alignItems: 'center',
      backgroundColor: palette.success,
      borderColor: palette.surface,
      borderRadius: 9,
      borderWidth: 1,
      bottom: -4,
      end: -4,
      height: 18,
      justifyContent: 'center',
      position: 'absolute',
      width: 18,
    },
    checkMark: { color: palette.surface },
    count: { color: palette.muted, fontSize: 13 },
    name: { color: palette.text, fontSize: 12 },
    people: { gap: spacing.sm },
    ring: { borderRadius: 22, borderWidth: 3, padding: 1 },
    row: { gap: spacing.sm },
  })
