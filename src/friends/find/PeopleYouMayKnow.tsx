import { useCallback, useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import type { PeopleSuggestion } from '../../services/records/friends'
import { sessionGuard } from '../../services/sessionGuard'
import { useRealtime } from '../../shell/realtime/realtime'
import { useComebacks } from '../../ui/comeback'
import { IconText } from '../../ui/IconText'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useRuns } from '../../ui/useRuns'
import { LeavingRows } from '../LeavingRows'
import { openFriendTagging } from '../tagging/friendTagging'
import { SuggestedPerson } from './SuggestedPerson'
import type { Suggested } from './useSuggested'

const SHOWN_AT_FIRST = 3

export interface PeopleYouMayKnowProps {
  suggested: Suggested
  onBlock(person: PeopleSuggestion): void
}

/** People whom the server proposes. Nothing while there is nobody. */
export function PeopleYouMayKnow({ suggested, onBlock }: PeopleYouMayKnowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { friendsVersion } = useRealtime()
  const [people, setPeople] = useState<readonly PeopleSuggestion[]>([])
  const [expanded, setExpanded] = useState(false)
  const begin = useRuns()

  const load = useCallback(() => {
    const isNewest = begin()
    friendsApi.peopleYouMayKnow().then(
      reply => {
        if (isNewest()) setPeople(reply.people)
      },
      () => undefined, // those who are there are better than none
    )
  }, [begin])
  const comeback = useComebacks()
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again when friends have changed, or the app is back
  useEffect(load, [load, friendsVersion, comeback])

  const { become, takeOut } = suggested
  const add = async (person: PeopleSuggestion) => {
    const isMine = sessionGuard()
    become(person.id, 'outgoing')
    try {
      const { status } = await friendsApi.signal(person.id)
      become(person.id, status)
      if (status === 'outgoing') announce(t('pymk.sent')) // the button that was pressed is gone
      if (isMine() && status === 'friends') openFriendTagging(person)
    } catch (error) {
      become(person.id, person.friendship)
      if (isMine()) showError(errorMessage(t, error))
    }
  }
  const dismiss = async (id: Id) => {
    const isMine = sessionGuard()
    await takeOut(id, () => friendsApi.dismissSuggestion(id)).catch(error => {
      if (isMine()) showError(errorMessage(t, error))
    })
  }

  const visible = suggested.present(people)
  const more = visible.length - SHOWN_AT_FIRST
  return (
    <LeavingRows ids={visible.map(({ id }) => id)} style={styles.section}>
      <IconText role="heading" icon="people-outline" iconColor={palette.primary} style={styles.title}>
        {t('pymk.title')}
      </IconText>
      {visible.slice(0, expanded ? undefined : SHOWN_AT_FIRST).map(person => {
        const asksMe = person.friendship === 'incoming'
        const reason = person.reason === 'mutual_contacts' ? 'pymk.mutualContacts' : 'pymk.mutualFriends'
        return (
          <SuggestedPerson
            key={person.id}
            person={person}
            about={
              <Text numberOfLines={2} style={styles.reason}>
                {t(reason, { count: person.mutual_friends })}
              </Text>
            }
            add={
              person.friendship === 'outgoing'
                ? null
                : {
                    label: t(asksMe ? 'friendRequests.accept' : 'pymk.add'),
                    icon: asksMe ? 'checkmark-circle-outline' : 'add-circle-outline',
                    onPress: () => void add(person),
                  }
            }
            sentLabel={t('pymk.sent')}
            dismissLabel={t('pymk.dismiss')}
            onBlock={() => onBlock(person)}
            onDismiss={() => void dismiss(person.id)}
          />
        )
      })}
      {more > 0 ? (
        <TextButton
          label={expanded ? t('pymk.less') : t('pymk.more', { count: more })}
          onPress={() => setExpanded(!expanded)}
        />
      ) : null}
    </LeavingRows>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    reason: { color: palette.muted, fontSize: 13 },
    section: { gap: spacing.sm },
    title: { color: palette.text, fontSize: 17, fontWeight: '700' },
  })
