import { usePathname, useRouter } from 'expo-router'
import { useEffect, useRef } from 'react'
import { useRequiredSession } from '../account/session'
import { LiveActivityModal } from '../activities/live/LiveActivityModal'
import { SharePromptModal } from '../activities/sharing/SharePromptModal'
import { FriendFoundModal } from '../friends/FriendFoundModal'
import { FriendTagModal } from '../friends/FriendTagModal'
import { consumeReturnRoute, markReturnHandled } from '../i18n/returnRoute'
import { isTyping } from '../platform/keyboard'
import { Later } from '../ui/Later'
import { HOME, openRoute } from '../ui/openRoute'
import { HomeTabs } from './HomeTabs'
import { InviteRouter } from './invites/InviteRouter'
import { BroadcastPopup } from './notifications/BroadcastPopup'
import { HolidayGreeting } from './notifications/HolidayGreeting'
import { ActiveIntentProvider } from './realtime/activeIntent'
import { useRealtime } from './realtime/realtime'
import { TestServerFrame } from './TestServerFrame'
import { useIsBusy } from './useIsBusy'
import { Windows } from './Windows'

/** The signed-in home: five tabs, and the windows that open by themselves. */
export function TabsLayout() {
  const { userId } = useRequiredSession()
  useReturnRoute()
  useHomeAfterMeetup()
  return (
    <ActiveIntentProvider key={userId} userId={userId}>
      <TestServerFrame signedIn>
        <HomeTabs />
      </TestServerFrame>
      <Windows>
        <InviteRouter /* at once: the questions of the start wait for it */ />
        <FriendFoundModal /* at once: what these two hear is told only once */ />
        <FriendTagModal />
      </Windows>
      <Later>
        <Windows>
          <BroadcastPopup />
          <HolidayGreeting />
        </Windows>
        <LiveActivityModal myUserId={userId} />
        <Windows>
          <SharePromptModal />
        </Windows>
      </Later>
    </ActiveIntentProvider>
  )
}

/** Back to where a change of language was made. */
function useReturnRoute(): void {
  const router = useRouter()
  const opened = useRef(usePathname())
  useEffect(() => {
    const route = consumeReturnRoute()
    // without a restart the screen is still there, above the tabs
    if (route && route !== opened.current)
      router.push({ pathname: route as '/settings', params: { instant: '1' } })
    const frame = requestAnimationFrame(markReturnHandled) // by then it is drawn, and the splash may go
    return () => cancelAnimationFrame(frame)
  }, [router])
}

/** The first tab tells how a meetup ended, and asks how it was. */
function useHomeAfterMeetup(): void {
  const router = useRouter()
  const endedId = useRealtime().endedMeetup?.intent_id
  const isBusy = useIsBusy()
  const lastId = useRef<string>(undefined)
  useEffect(() => {
    if (isBusy || lastId.current === endedId || isTyping()) return // the first tab keeps what it has to tell
    lastId.current = endedId
    if (endedId) openRoute(router, HOME)
  }, [endedId, isBusy, router])
}
