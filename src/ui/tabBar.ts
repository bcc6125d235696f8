import { useSafeAreaInsets } from 'react-native-safe-area-context'

export const TAB_BAR_HEIGHT = 72
export const TAB_BAR_GAP = 12

/** How far the floating bar stands above the bottom of the screen. */
export function useTabBarBottom(): number {
  return useSafeAreaInsets().bottom + TAB_BAR_GAP
}

/** What a tab's scrolling content leaves free, so that its last row clears the bar. */
export function useTabBarSpace(): number {
  return useTabBarBottom() + TAB_BAR_HEIGHT + 16
}
