import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import type { ContactMatch, FriendGroup } from '../../services/records/friends'
import { sessionGuard } from '../../services/sessionGuard'
import { useReducedMotion } from '../../ui/accessibility'
import { Chip } from '../../ui/Chip'
import { IconText } from '../../ui/IconText'
import { showError } from '../../ui/popups'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { toggleId } from '../groups/groupLists'
import { picksFor, rememberPicks } from '../tagging/pendingPicks'
import { SuggestedPerson } from './SuggestedPerson'
import type { Suggested } from './useSuggested'

const FADE_MS = 220

export interface SuggestedContactProps {
  match: ContactMatch
  groups: readonly FriendGroup[]
  become: Suggested['become']
  onDismiss(): void
  onBlock(): void
}

/** Somebody from the user's contacts. Once asked, they can be put into groups for when they accept. */
export function SuggestedContact({ match, groups, become, onDismiss, onBlock }: SuggestedContactProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const [picks, setPicks] = useState<readonly Id[]>([])
  const opacity = useSharedValue(1)
  const fade = useAnimatedStyle(() => ({ opacity: opacity.value }))
  const isSent = match.friendship === 'outgoing'
  useEffect(() => {
    void picksFor(match.id).then(before => setPicks(now => (now.length > 0 ? now : before)))
  }, [match.id])

  const add = useGuarded(async () => {
    const isMine = sessionGuard()
    const before = match.friendship
    become(match.id, 'outgoing')
    try {
      const { status } = await friendsApi.signal(match.id)
      if (!isMine()) return
      become(match.id, status)
      if (status === 'outgoing') announce(t('participantCard.sent')) // the button that was pressed is gone
    } catch (failure) {
      if (!isMine()) return
      become(match.id, before)
      showError(errorMessage(t, failure))
    }
  })
  return (
    <Animated.View style={fade}>
      <SuggestedPerson
        person={match}
        about={
          <IconText mci="card-account-phone-outline" style={styles.badge}>
            {t('contactsMatch.inContacts')}
          </IconText>
        }
        add={
          isSent
            ? null
            : { label: t('participantCard.add'), icon: 'add-circle-outline', onPress: () => void add.run() }
        }
        sentLabel={t('participantCard.sent')}
        dismissLabel={t('contactsMatch.dismiss')}
        onBlock={onBlock}
        onDismiss={() => {
          opacity.value = withTiming(0, { duration: still ? 0 : FADE_MS }, () => {
            'worklet'
            scheduleOnRN(onDismiss) // also when the window is closed before it has faded
          })
        }}
      />
      {isSent && groups.length > 0 ? (
        <View style={styles.chips}>
          {groups.map(({ id, name }) => (
            <Chip
              key={id}
              size="sm"
              label={name}
              selected={picks.includes(id)}
              onPress={() => {
                const next = toggleId(picks, id)
                setPicks(next)
                rememberPicks(match.id, next) // for when they accept
              }}
            />
          ))}
        </View>
      ) : null}
    </Animated.View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    badge: { color: palette.muted, fontSize: 13 },
    chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm, paddingStart: 52 },
  })
