export const ENTRY = 44
export const ENTRY_GAP = 10
export const MENU_PADDING = 8
export const MENU_WIDTH = ENTRY + 2 * MENU_PADDING
const APART = 6
/** To the edges of the window. */
export const MARGIN = 16
const TIP_WIDTH = 240
/** What a tip of many lines takes. */
const TIP_ROOM = 200

/** Of the button that opens the menu, from the window's top left corner. */
export interface Anchor {
  x: number
  y: number
  width: number
  height: number
}
interface Area {
  width: number
  height: number
}
/** What the system has at the edges of the window, over which the app is drawn. */
interface Bars {
  top: number
  bottom: number
}

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

/**
 * Where a menu and its tip stand: the menu below its button, or else above it, or beside it where a phone on its side
 * has no room for either; the tip below the menu, or beside its last entry.
 */
export function menuPlace(anchor: Anchor, window: Area, bars: Bars, entries: number, textScale = 1) {
  const height = entries * ENTRY + (entries - 1) * ENTRY_GAP + 2 * MENU_PADDING
  const highest = bars.top + MARGIN
  const lowest = window.height - bars.bottom - MARGIN - height
  const below = anchor.y + anchor.height + APART
  const above = anchor.y - APART - height
  const isBelow = below <= lowest
  const isBeside = !isBelow && above < highest
  const top = within(isBelow ? below : above, highest, lowest)
  const isLeft = anchor.x + anchor.width / 2 < window.width / 2
  const aside = isBeside ? anchor.width + APART : 0
  const left = within(
    isLeft ? anchor.x + aside : anchor.x + anchor.width - MENU_WIDTH - aside,
    MARGIN,
    window.width - MENU_WIDTH - MARGIN,
  )

  const end = top + height
  const width = TIP_WIDTH * textScale
  if (isBelow && end + TIP_ROOM * textScale < window.height) {
    const maxWidth = Math.min(width, window.width - 2 * MARGIN)
    const tipLeft = within(left, MARGIN, window.width - maxWidth - MARGIN)
    return { menu: { left, top }, tip: { left: tipLeft, maxWidth, top: end + APART } }
  }
  const room = (isLeft ? window.width - left - MENU_WIDTH : left) - APART - MARGIN
  const side = isLeft ? { left: left + MENU_WIDTH + APART } : { right: window.width - left + APART }
  return {
    menu: { left, top },
    tip: { ...side, bottom: window.height - end, maxWidth: Math.min(width, room) },
  }
}
