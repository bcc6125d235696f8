import type { ActivityType, Id, IntentCategory, Iso, Point } from '../../services/records/common'
import type { DemandCount, Wish, WishBody } from '../../services/records/joining'
import { type CategoryCount, type CategoryKey, CUSTOM_CATEGORY, categoryOf } from '../kinds/categories'

export type WishDuration = WishBody['duration']
export type WishAudience = WishBody['audience']

export const WISH_DURATIONS: readonly WishDuration[] = ['30m', '1h', '2h', 'today']
export const DEFAULT_WISH_DURATION: WishDuration = '1h'
export const WISH_AUDIENCES: readonly WishAudience[] = ['self', 'friends', 'public']
export const DEFAULT_WISH_AUDIENCE: WishAudience = 'friends'
/** One person looking for something could be told from the number. */
export const DEMAND_MIN_COUNT = 2
const MINUTE_MS = 60_000

export function createModeFrom(param: unknown): 'open' | 'join' {
  return param === 'join' ? 'join' : 'open'
}

/** Null: nobody can wish for it, since it has no type of its own. */
export function wishTypeOf(item: {
  activity_type: ActivityType
  intent_category?: IntentCategory
}): ActivityType | null {
  const category = categoryOf(item)
  return category === CUSTOM_CATEGORY ? null : category
}

export function openCountFor(counts: readonly CategoryCount[], key: CategoryKey | null): number {
  return counts.find(row => row.key === key)?.count ?? 0
}

export function liveWishes<T extends { expires_at: Iso }>(wishes: readonly T[], now: number): T[] {
  const end = ({ expires_at }: T) => Date.parse(expires_at)
  return wishes.filter(wish => end(wish) > now).sort((a, b) => end(a) - end(b))
}

function minutesLeft(expiresAt: Iso, now: number): number {
  return Math.max(0, Math.ceil((Date.parse(expiresAt) - now) / MINUTE_MS))
}

export type Remaining = { kind: 'minutes'; minutes: number } | { kind: 'until'; until: Date }

export function remaining(expiresAt: Iso, now: number): Remaining {
  const minutes = minutesLeft(expiresAt, now)
  return minutes < 60 ? { kind: 'minutes', minutes } : { kind: 'until', until: new Date(expiresAt) }
}

export function friendWhen(expiresAt: Iso, now: number): 'within30' | 'within60' | 'within120' | 'today' {
  const minutes = minutesLeft(expiresAt, now)
  if (minutes <= 30) return 'within30'
  if (minutes <= 60) return 'within60'
  return minutes <= 120 ? 'within120' : 'today'
}

export function wishAudienceBody(
  audience: WishAudience,
  groupId: Id | null,
): Pick<WishBody, 'audience' | 'group_id'> {
  return { audience, ...(audience === 'friends' && groupId && { group_id: groupId }) }
}

/** A group that has been deleted stands for all friends again. */
export function keepGroup(groupId: Id | null, groups: readonly { id: Id }[]): Id | null {
  return groups.some(({ id }) => id === groupId) ? groupId : null
}

export function audienceHint(audience: WishAudience, groupId: Id | null): WishAudience | 'group' {
  return audience === 'friends' && groupId ? 'group' : audience
}

export type AudienceLine =
  { kind: 'public' } | { kind: 'group'; name: string } | { kind: 'friends'; count: number } | { kind: 'none' }

/** Who knows about a wish. */
export function wishAudienceLine({
  audience,
  group_name: name,
  friends_told: count,
}: Pick<Wish, 'audience' | 'group_name' | 'friends_told'>): AudienceLine {
  if (audience === 'public') return { kind: 'public' }
  if ((audience ?? (count > 0 ? 'friends' : 'self')) === 'self') return { kind: 'none' }
  if (name) return { kind: 'group', name }
  return count > 0 ? { kind: 'friends', count } : { kind: 'none' }
}

/** A place to about a kilometre: more than that nobody needs to know. */
export function demandKey({ lat, lng }: Point): string {
  const rounded = (degrees: number) => String(Math.round(degrees * 100) / 100)
  return `${rounded(lat)},${rounded(lng)}`
}

export function topDemand(counts: readonly DemandCount[], most: number): DemandCount[] {
  return counts
    .filter(({ count }) => count >= DEMAND_MIN_COUNT)
    .sort((a, b) => b.count - a.count || a.activity_type.localeCompare(b.activity_type))
    .slice(0, most)
}

export function demandFor(counts: readonly DemandCount[], type: ActivityType | null): number {
  const count = counts.find(row => row.activity_type === type)?.count ?? 0
  return count >= DEMAND_MIN_COUNT ? count : 0
}
