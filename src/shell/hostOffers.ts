import { whenUnlocked } from '../account/appLock'
import { readMyActivities } from '../activities/mine/readMyActivities'
import { t } from '../i18n/i18n'
import { api } from '../services/api'
import { codeOf } from '../services/client'
import { errorMessage } from '../services/errorMessage'
import type { HostOffer } from '../services/records/joining'
import type { MyActivity } from '../services/records/myActivities'
import { sessionGuard } from '../services/sessionGuard'
import { activityTitle } from '../ui/activityTypes'
import { showError, showPopup } from '../ui/popups'
import { presentAppBanner } from './notifications/banners'
import { confirmPrompt } from './notifications/confirmPrompt'

/** The offers that were answered, or are being asked about. */
const prompted = new Set<string>()
const keyOf = ({ intent_id, deadline }: HostOffer) => `${intent_id}:${deadline}`

/** A host leaves: will this user take over? */
export async function promptHostOffer(offer: HostOffer): Promise<void> {
  const isMine = sessionGuard()
  await whenUnlocked() // until then the offer may have run out
  const key = keyOf(offer)
  const isOver = () => Date.parse(offer.deadline) < Date.now()
  if (!isMine() || prompted.has(key) || isOver()) return
  prompted.add(key)

  const activity = offer.custom_title || offer.activity_type ? activityTitle(t, offer) : ''
  const accept = await confirmPrompt(
    t('hostOffer.title', { name: offer.from_name || t('notifications.someone') }),
    t('hostOffer.body', { activity }),
    t('hostOffer.accept'),
    t('hostOffer.decline'),
    () => !isOver(),
    true,
  )
  if (!isMine()) {
    prompted.delete(key) // the dialog outlived whoever was asked, and the server still waits for an answer
    return
  }
  if (!accept && isOver()) return // the server would take it for the answer to a newer offer

  try {
    const { outcome } = await api.respondHostOffer(offer.intent_id, accept)
    if (accept && outcome === 'transferred' && isMine()) tellHost(offer, activity)
  } catch (error) {
    if (!accept) return // no answer is a no as well
    prompted.delete(key) // or the activity would be cancelled, although somebody agreed
    // the lost reply may have been to a yes, and on a phone nothing closes the dialog once somebody else is asked
    const mine = await readMyActivities().catch(() => null)
    if (!isMine()) return
    const isAmong = (list: MyActivity[] = []) => list.some(({ id }) => id === offer.intent_id)
    if (isAmong(mine?.created)) tellHost(offer, activity)
    else if (isAmong(mine?.joined) && codeOf(error) === 'intent_not_found') {
      showPopup({ message: t('hostOffer.tooLate'), tone: 'info' })
    } else showError(errorMessage(t, error))
  }
}

function tellHost({ intent_id }: HostOffer, activity: string): void {
  presentAppBanner({
    id: `host-${intent_id}`,
    title: t('hostOffer.youAreHost'),
    body: activity,
    href: '/activities',
  })
}

/** Asks about every offer that waits, one after the other. `arrived` has just been announced. */
export async function checkHostOffers(arrived?: HostOffer): Promise<void> {
  const isMine = sessionGuard()
  const { offers } = await api.myHostOffers().catch(() => ({ offers: [] as HostOffer[] }))
  const isListed = arrived && offers.some(offer => keyOf(offer) === keyOf(arrived))
  for (const offer of arrived && !isListed ? [...offers, arrived] : offers) {
    if (!isMine()) return // they were for somebody else
    await promptHostOffer(offer)
  }
}
