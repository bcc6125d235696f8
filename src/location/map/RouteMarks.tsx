import { StyleSheet, View } from 'react-native'
import { Avatar } from '../../ui/Avatar'
import { GlowIcon } from '../../ui/GlowIcon'
import type { RoutePerson } from './routeLines'

const DEFAULT_RING = '#6C5CE7'

/** Somebody on a route map, in the colour of their way; faded where only roughly there. */
export function PersonMark({ person, color = DEFAULT_RING }: { person: RoutePerson; color?: string }) {
  return (
    <View
      accessible
      role="img"
      aria-label={person.name}
      style={[styles.ring, { borderColor: color }, person.approximate && styles.faded]}
    >
      <Avatar size={32} name={person.ownName} uri={person.avatarUrl} />
    </View>
  )
}

export function DestinationMark() {
  return <GlowIcon mci="flag-checkered" size="sm" variant="filled" />
}

const styles = StyleSheet.create({
  faded: { opacity: 0.55 },
  ring: { backgroundColor: '#FFFFFF', borderRadius: 22, borderWidth: 3 },
})
