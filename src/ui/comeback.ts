import { lookAtDay } from '../i18n/today'
import { invalidateRecentGets } from '../services/recentGets'
import { createStore } from '../services/store'

/** How often the app has come back: to the front, to the server, or into a new day. */
const comebacks = createStore(0)

/** What is on screen may be old: everything that is shown is asked for again. */
export function tellComeback(): void {
  lookAtDay()
  invalidateRecentGets()
  comebacks.set(comebacks.get() + 1)
}

/** Another number after each comeback, for what loads without a screen of its own; screens have `useFresh`. */
export const useComebacks = comebacks.use

export const onComeback = comebacks.subscribe
