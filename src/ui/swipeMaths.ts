// Called frame by frame on the thread that draws: plain numbers in, plain numbers out.

/** How far a finger moves sideways before it swipes, or up and down before it can't any more. */
export const ACTIVE_OFFSET = 12
/** The share of the width that a slow drag must cover. */
export const SWITCH_FRACTION = 0.2
/** Points a second: a release this fast steps after a short drag too. */
export const FLING_VELOCITY = 500
const RUBBER = 0.55

export type SwipeDirection = 'next' | 'prev'

/** Whether a drag was meant: far enough, or fast enough in its own direction. */
export function isSwipe(dx: number, vx: number, width: number): boolean {
  'worklet'
  const far = Math.abs(dx) >= SWITCH_FRACTION * Math.max(width, 1)
  const fling = Math.abs(vx) >= FLING_VELOCITY && Math.sign(vx) === Math.sign(dx)
  return far || fling
}

export function stepForDrag(dx: number, rtl: boolean): SwipeDirection {
  'worklet'
  return dx > 0 === rtl ? 'next' : 'prev'
}

export function swipeStep(dx: number, vx: number, width: number, rtl: boolean): SwipeDirection | null {
  'worklet'
  return isSwipe(dx, vx, width) ? stepForDrag(dx, rtl) : null
}

/** Where to draw what is dragged: with nothing beyond it, it gives less and less, to a quarter of its size. */
export function resistedOffset(dx: number, canGo: boolean, dimension = 300): number {
  'worklet'
  if (canGo) return dx
  const size = Math.max(dimension, 1)
  const band = (1 - 1 / ((Math.abs(dx) * RUBBER) / size + 1)) * size
  return Math.sign(dx) * Math.min(band, 0.25 * size)
}

/** Stands for the feed without a filter; no feed has it as its key. */
export const ALL_FEEDS = null
export type FeedPlace = string | typeof ALL_FEEDS

export function feedOrder(feeds: readonly { key: string }[]): FeedPlace[] {
  return [ALL_FEEDS, ...feeds.map(feed => feed.key)]
}

/** The neighbour, which may be the feed without a filter; undefined: there is none. */
export function adjacentFeed(
  order: readonly FeedPlace[],
  current: FeedPlace,
  direction: SwipeDirection,
): FeedPlace | undefined {
  const place = order.indexOf(current)
  if (place < 0) return undefined
  const next = place + (direction === 'next' ? 1 : -1)
  return next < 0 ? undefined : order[next]
}
