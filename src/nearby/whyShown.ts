import type { Translate } from '../i18n/i18n'
import { formatDistance } from '../location/distanceText'
import type { Iso } from '../services/records/common'

const SOON_MS = 3 * 60 * 60 * 1000
const NEAR_M = 3000
const MOST_TAGS = 3

export type WhyReason =
  | { key: 'interest'; tags: string }
  | { key: 'soon' }
  | { key: 'near'; distanceM: number }
  | { key: 'filters' }

export interface Shown {
  matchTags?: readonly string[]
  /** Absent: it runs now. */
  startsAt?: Iso
  distanceM?: number
  now: number
}

export function whyShown({ matchTags = [], startsAt, distanceM, now }: Shown): WhyReason[] {
  const reasons: WhyReason[] = []
  if (matchTags.length > 0) {
    reasons.push({ key: 'interest', tags: matchTags.slice(0, MOST_TAGS).join(', ') })
  }
  if ((startsAt ? Date.parse(startsAt) : now) - now <= SOON_MS) reasons.push({ key: 'soon' })
  if (typeof distanceM === 'number' && distanceM <= NEAR_M) reasons.push({ key: 'near', distanceM })
  return [...reasons, { key: 'filters' }]
}

export function whyText(t: Translate, reasons: readonly WhyReason[]): string {
  const texts = reasons.map(reason => {
    switch (reason.key) {
      case 'interest':
        return t('nearby.why.interest', { tags: reason.tags })
      case 'near':
        return t('nearby.why.near', { distance: formatDistance(t, reason.distanceM) })
      default:
        return t(`nearby.why.${reason.key}`)
    }
  })
  return texts.join(' · ')
}
