import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { activityVisual } from '../../ui/activityTypes'
import { Glyph, type MciName } from '../../ui/Glyph'

export interface ActivityPinProps {
  activityType: string
  isMine: boolean
  selected: boolean
  /** It stands where the activity leads, not where people meet. */
  atDestination: boolean
}

/** Its tip is the middle of its lower edge. Whoever draws it says what it is. */
export const ActivityPin = memo(function ActivityPin({
  activityType,
  isMine,
  selected,
  atDestination,
}: ActivityPinProps) {
  const { color, icon } = activityVisual(activityType)
  return (
    <View aria-hidden style={styles.room}>
      <View style={selected && styles.selected}>
        <View style={[styles.head, { backgroundColor: color }, isMine && styles.mine]}>
          <Glyph mci={icon as MciName} size={20} color="#FFFFFF" />
        </View>
        <View style={[styles.tip, { borderTopColor: color }]} />
        {atDestination ? (
          <View style={styles.flag}>
            <Glyph mci="flag-checkered" size={13} color="#1F2330" />
          </View>
        ) : null}
      </View>
    </View>
  )
})

const styles = StyleSheet.create({
  flag: {
    alignItems: 'center',
    backgroundColor: '#FFFFFF',
    borderColor: '#E2E2E8',
    borderRadius: 10,
    borderWidth: 1,
    height: 20,
    justifyContent: 'center',
    position: 'absolute',
    right: -8,
    top: -6,
    width: 20,
  },
  head: {
    alignItems: 'center',
    borderColor: '#FFFFFF',
    borderRadius: 18,
    borderWidth: 2,
    boxShadow: '0 1px 3px rgba(0,0,0,0.25)',
    height: 36,
    justifyContent: 'center',
    width: 36,
  },
  mine: { borderColor: '#1A1A1F', borderWidth: 3 },
  room: { paddingHorizontal: 10, paddingTop: 8 }, // a map draws nothing beyond the box of a marker
  selected: { borderColor: '#FFB547', borderRadius: 24, borderWidth: 2 },
  tip: {
    alignSelf: 'center',
    borderLeftColor: 'transparent',
    borderLeftWidth: 6,
    borderRightColor: 'transparent',
    borderRightWidth: 6,
    borderTopWidth: 8,
    height: 0,
    marginTop: -1,
    width: 0,
  },
})
