import type { Haptics } from './haptics'
import { lacks, record } from './hook'
import { once } from './once'

export const loadHaptics = once<Haptics>(() =>
  lacks('haptics')
    ? null
    : {
        selection: () => record('haptics', 'selection'),
        impact: strength => record('haptics', 'impact', strength),
      },
)

export function vibrate(pattern: number | number[]): void {
  record('haptics', 'vibrate', pattern)
}
