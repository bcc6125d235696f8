import { whenUnlocked } from '../account/appLock'
import { t } from '../i18n/i18n'
import { api } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import type { HostOffer } from '../services/records/joining'
import { sessionGuard } from '../services/sessionGuard'
import { activityTitle } from '../ui/activityTypes'
import { showError } from '../ui/popups'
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
  if (!isMine() || prompted.has(key) || Date.parse(offer.deadline) < Date.now()) return
  prompted.add(key)

  const activity = offer.custom_title || offer.activity_type ? activityTitle(t, offer) : ''
  const accept = await confirmPrompt(
    t('hostOffer.title', { name: offer.from_name ?? t('notifications.someone') }),
    t('hostOffer.body', { activity }),
    t('hostOffer.accept'),
    t('hostOffer.decline'),
  )
  if (!isMine()) {
    prompted.delete(key) // the dialog outlived whoever was asked, and the server still waits for an answer
    return
  }

  try {
    const { outcome } = await api.respondHostOffer(offer.intent_id, accept)
    if (!accept || outcome !== 'transferred' || !isMine()) return
    presentAppBanner({
      id: `host-${offer.intent_id}`,
      title: t('hostOffer.youAreHost'),
      body: activity,
      href: '/activities',
    })
  } catch (error) {
    if (!accept) return // no answer is a no as well
    prompted.delete(key) // or the activity would be cancelled, although somebody agreed
    if (isMine()) showError(errorMessage(t, error))
  }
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
