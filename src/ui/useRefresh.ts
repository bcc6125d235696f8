import { invalidateRecentGets } from '../services/recentGets'
import { useGuarded } from './useGuarded'

/** For whatever can be pulled: whoever pulls wants the server's word, not a reply kept for a few seconds. */
export function useRefresh(load: () => Promise<unknown>): { refreshing: boolean; onRefresh: () => void } {
  const { busy, run } = useGuarded(async () => {
    invalidateRecentGets()
    await load()
  })
  return { refreshing: busy, onRefresh: run }
}
