import { loadNetwork, type NetworkState } from '../../platform/network'
import type { Stop } from '../../platform/once'
import { log } from '../../services/log'

/** Not knowing whether the internet answers counts as usable. */
export function usable(state: NetworkState | null): boolean {
  return state?.connected === true && state.internetReachable !== false
}

const isKnownType = (type: string) => !['', 'NONE', 'UNKNOWN'].includes(type)

/** The network is back, or another one has taken over: connections made before are dead. */
export function regained(previous: NetworkState | null, next: NetworkState): boolean {
  if (!usable(next)) return false
  if (!previous || !usable(previous)) return true
  return isKnownType(previous.type) && isKnownType(next.type) && previous.type !== next.type
}

export function watchNetworkRegained(onRegained: () => void): Stop {
  const network = loadNetwork()
  if (!network) return () => undefined
  let previous: NetworkState | null = null
  network.current().then(
    state => {
      previous ??= state
    },
    () => undefined,
  )
  try {
    return network.onChange(state => {
      const isBack = regained(previous, state)
      previous = state
      const { connected, internetReachable: internet, type } = state
      log('net').info('network state', { connected, internet, type, regained: isBack })
      if (isBack) onRegained()
    })
  } catch {
    return () => undefined
  }
}
