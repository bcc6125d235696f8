import { memo, useCallback, useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Id } from '../../services/records/common'
import type { Friend } from '../../services/records/friends'
import { Chip } from '../../ui/Chip'
import { inAppDirection } from '../../ui/isolated'
import { spacing } from '../../ui/theme'
import { useNearRows } from '../../ui/useNearRows'
import { useRowsMoved } from '../../ui/useRowsMoved'

/** Three to a line. */
const CHIPS = { first: 24, height: 14 }

export interface FriendChipsProps {
  friends: readonly Friend[]
  picked: readonly Id[]
  /** Stands before each name. */
  sign?: string
  onPress(friendId: Id): void
}

/** Friends to pick from. There may be hundreds, in each group: a press draws only its own chip anew. */
export function FriendChips({ friends, picked, sign = '', onPress }: FriendChipsProps) {
  const { t } = useTranslation()
  const latest = useRef(onPress)
  useEffect(() => {
    latest.current = onPress
  })
  const press = useCallback((id: Id) => latest.current(id), [])
  const isPicked = new Set(picked)
  const lead = sign && inAppDirection(sign) // also before a name in other letters
  const { count, rest, room, onLayout } = useNearRows(friends.length, CHIPS)
  const untouchable = useRowsMoved(friends.map(({ id }) => id)) // whoever is invited leaves the list
  return (
    <View>
      <View onLayout={onLayout} style={[styles.chips, untouchable]}>
        {friends.slice(0, count).map(({ id, display_name }) => (
          <FriendChip
            key={id}
            id={id}
            label={lead + (display_name || t('nearby.anonymous'))}
            selected={isPicked.has(id)}
            onPress={press}
          />
        ))}
      </View>
      {room > 0 ? <View ref={rest} style={{ height: room }} /> : null}
    </View>
  )
}

interface FriendChipProps {
  id: Id
  label: string
  selected: boolean
  onPress(id: Id): void
}

const FriendChip = memo(function FriendChip({ id, onPress, ...chip }: FriendChipProps) {
  return <Chip size="sm" {...chip} onPress={() => onPress(id)} />
})

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
})
