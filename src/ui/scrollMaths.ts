const EDGE_SLOP = 4
const PAGE_FRACTION = 0.8

export interface ScrollMetrics {
  /** From the left, also where lines begin on the right. */
  x: number
  contentWidth: number
  viewportWidth: number
}

export type Side = 'left' | 'right'

function furthest({ contentWidth, viewportWidth }: ScrollMetrics): number {
  return Math.max(0, contentWidth - viewportWidth)
}

function clamp(x: number, most: number): number {
  return Math.min(Math.max(x, 0), most)
}

export function leftOffset(metrics: ScrollMetrics): number {
  return clamp(metrics.x, furthest(metrics))
}

/** Which way there is more to see. */
export function arrowState(metrics: ScrollMetrics): Record<Side, boolean> {
  const most = furthest(metrics)
  const x = leftOffset(metrics)
  if (most <= EDGE_SLOP) return { left: false, right: false }
  return { left: x > EDGE_SLOP, right: x < most - EDGE_SLOP }
}

export function scrollTargetX(metrics: ScrollMetrics, side: Side, fraction = PAGE_FRACTION): number {
  const page = metrics.viewportWidth * fraction
  return clamp(leftOffset(metrics) + (side === 'right' ? page : -page), furthest(metrics))
}

export function edgeX(metrics: ScrollMetrics, side: Side): number {
  return side === 'right' ? furthest(metrics) : 0
}

/** The layout already turns rows around for its own direction; only a language against it needs it done. */
export function itemDirection(rtlLanguage: boolean, rtlLayout: boolean): 'row' | 'row-reverse' {
  return rtlLanguage === rtlLayout ? 'row' : 'row-reverse'
}
