import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { ReportBlockModal } from '../account/safety/ReportBlockModal'
import type { ReportBlockOutcome } from '../account/safety/reportBlock'
import { useDirectChat } from '../chat/direct/useDirectChat'
import { currentLanguage, useTranslation } from '../i18n/i18n'
import type { Id } from '../services/records/common'
import type { Friend } from '../services/records/friends'
import type { Presence } from '../services/records/socket'
import { useRealtime } from '../shell/realtime/realtime'
import { useAnnounce } from '../ui/accessibility'
import { EmptyState } from '../ui/EmptyState'
import { Live } from '../ui/Live'
import { NotLoaded } from '../ui/NotLoaded'
import { useNow } from '../ui/useNow'
import { useOnFocus } from '../ui/useOnFocus'
import { useRefresh } from '../ui/useRefresh'
import { useRowsMoved } from '../ui/useRowsMoved'
import { useUntilLeft } from '../ui/useUntilLeft'
import { BirthdayCard } from './BirthdayCard'
import { FriendList } from './FriendList'
import { FriendRowMenu, type RowAction } from './FriendRowMenu'
import { FriendsHeader } from './FriendsHeader'
import { FriendsWishesStrip } from './FriendsWishesStrip'
import { FindFriendsModal } from './find/FindFriendsModal'
import { rankGroups, sortFriends } from './friendOrder'
import { loadFriendSort, useFriendSort } from './friendSort'
import { FriendGroupsSheet } from './groups/FriendGroupsSheet'
import { filterFriends, groupsMatching, searchable } from './groups/groupLists'
import { useFriendLists } from './groups/useFriendLists'
import { closeConnectPanel, useConnectPanel } from './meet/connectPanel'
import { FriendsActions } from './meet/FriendsActionsMenu'
import { GroupBumpModal } from './meet/GroupBumpModal'
import { NearbyConnectModal } from './meet/NearbyConnectModal'
import { QrConnectModal } from './meet/QrConnectModal'
import { applyPresence } from './presence'
import { type Removal, RemoveFriendFlow } from './RemoveFriendFlow'
import { loadFriendRequests } from './requests/friendRequests'

const CLOCK_MS = 60_000
/** A window that is about to close would take the next one along. */
const MENU_GONE_MS = 350

export function Friends() {
  const { t } = useTranslation()
  const language = currentLanguage()
  const announce = useAnnounce()
  const { lists, loaded, error, load } = useFriendLists()
  const { socket } = useRealtime()
  const sort = useFriendSort()
  const panel = useConnectPanel()
  const chat = useDirectChat()
  const refresh = useRefresh(() => Promise.all([load(), loadFriendRequests()]))
  const [now, look] = useNow(CLOCK_MS)
  const [query, setQuery] = useState('')
  const [groupId, setGroupId] = useState<Id | null>(null)
  const [menuFor, setMenuFor] = useUntilLeft<Friend | null>(null)
  const [action, setAction] = useUntilLeft<{ key: RowAction; friend: Friend } | null>(null)
  const [adding, setAdding] = useUntilLeft(false)

  const picked = useRef<ReturnType<typeof setTimeout>>(undefined)
  useOnFocus(
    useCallback(() => {
      look()
      return () => {
        clearTimeout(picked.current)
        closeConnectPanel()
      }
    }, [look]),
  )
  useEffect(() => void loadFriendSort(), [])
  useEffect(() => {
    const changed = (presence: Presence) => {
      lists.change(({ friends }) => ({ friends: applyPresence(friends, presence) }))
      look()
    }
    socket?.on('friend:presence', changed)
    return () => void socket?.off('friend:presence', changed)
  }, [socket, lists, look])

  const friends = loaded?.friends
  const groups = useMemo(() => loaded?.groups ?? [], [loaded])
  const chosen = groups.some(({ id }) => id === groupId) ? groupId : null // it may have been deleted elsewhere
  const sorted = useMemo(
    () => searchable(sortFriends(friends ?? [], sort, language)),
    [friends, sort, language],
  )
  const shown = useMemo(() => filterFriends(sorted, groups, query, chosen), [sorted, groups, query, chosen])
  const ranked = useMemo(() => rankGroups(groups, friends ?? [], language), [groups, friends, language])
  const matching = useMemo(() => groupsMatching(ranked, query), [ranked, query])
  const offered = ranked.filter(group => group.id === chosen || matching.includes(group))
  const friendIds = useMemo(() => new Set(friends?.map(({ id }) => id)), [friends])

  const nameOf = (friend: Friend) => friend.display_name || t('nearby.anonymous')
  const closeAction = () => setAction(null)
  const remove = ({ friend, blocked, call }: Removal) => {
    const text = blocked ? 'a11y.friendBlocked' : 'a11y.friendRemoved'
    announce(t(text, { name: nameOf(friend) }))
    void lists.takeOut(friend.id, call)
  }
  const reported = (friend: Friend, { blocked }: Pick<ReportBlockOutcome, 'blocked'>) => {
    closeAction()
    if (blocked) remove({ friend, blocked, call: async () => undefined }) // the server has done it already
  }
  const pick = (key: RowAction) => {
    const friend = menuFor
    setMenuFor(null)
    if (friend) picked.current = setTimeout(() => setAction({ key, friend }), MENU_GONE_MS)
  }
  const closeAndLoad = () => {
    closeConnectPanel()
    void load()
  }
  const windows = [menuFor && 'menu', action?.key, panel].filter(name => name != null)
  const untouchable = useRowsMoved(windows) // a double tap on what closes a window isn't meant for the friend below
  const friendOf = (key: RowAction) => (action?.key === key ? action.friend : null)
  const accused = friendOf('report') ?? friendOf('block')

  const nobody = friends?.length ? (
    <Live>
      <EmptyState icon="search-outline" text={t('buddies.noMatch')} />
    </Live>
  ) : (
    <EmptyState
      icon="people-outline"
      text={t('buddies.none')}
      action={{ label: t('friendsMenu.addSection'), onPress: () => setAdding(true) }}
    />
  )

  return (
    <>
      <FriendList
        friends={shown}
        now={now}
        opening={chat.opening}
        onOpen={friend => chat.open(friend.id)}
        onMenu={setMenuFor}
        style={untouchable}
        {...refresh}
        /** Another search begins at its first result. */
        place={`${query} ${chosen}`}
        empty={friends ? nobody : null}
        header={
          <FriendsHeader
            count={friends?.length}
            query={query}
            onQuery={setQuery}
            groups={offered}
            findsNoGroup={groups.length > 0 && matching.length === 0}
            groupId={chosen}
            onGroup={setGroupId}
            sort={sort}
            cards={
              <>
                <BirthdayCard friends={friends ?? []} />
                <FriendsWishesStrip now={now} />
              </>
            }
          >
            {friends ? null : <NotLoaded error={error} load={load} />}
          </FriendsHeader>
        }
      />
      <FriendRowMenu name={menuFor && nameOf(menuFor)} onClose={() => setMenuFor(null)} onPick={pick} />
      <FriendGroupsSheet friend={friendOf('groups')} groups={groups} lists={lists} onClose={closeAction} />
      <RemoveFriendFlow friend={friendOf('remove')} onClose={closeAction} onRemove={remove} />
      <ReportBlockModal
        person={accused}
        defaultBlock={action?.key === 'block'}
        source="friends_list"
        onClose={closeAction}
        onDone={outcome => accused && reported(accused, outcome)}
      />
      {adding ? <FriendsActions onGone={() => setAdding(false)} /> : null}
      {panel === 'nearby' ? <NearbyConnectModal onClose={closeConnectPanel} /> : null}
      {panel === 'qr' ? <QrConnectModal onClose={closeConnectPanel} /> : null}
      {panel === 'bump' ? <GroupBumpModal onClose={closeAndLoad} /> : null}
      {panel === 'contacts' ? (
        <FindFriendsModal friendIds={friendIds} groups={groups} onClose={closeAndLoad} />
      ) : null}
    </>
  )
}
