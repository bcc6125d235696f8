import type { NetworkState as PackageState } from 'expo-network'
import { hasNative } from './native'
import { once, type Stop } from './once'

export interface NetworkState {
  connected: boolean
  /** Null: the system doesn't know. */
  internetReachable: boolean | null
  /** `NONE`, `UNKNOWN`, `WIFI`, `CELLULAR`, `ETHERNET`, `VPN` and others. */
  type: string
}
export interface NetworkWatch {
  current(): Promise<NetworkState>
  onChange(changed: (state: NetworkState) => void): Stop
}

export const loadNetwork = once<NetworkWatch>(() => {
  if (!hasNative('ExpoNetwork')) return null
  const N = require('expo-network') as typeof import('expo-network')
  return {
    current: async () => stateOf(await N.getNetworkStateAsync()),
    onChange(changed) {
      const listener = N.addNetworkStateListener(state => changed(stateOf(state)))
      return () => listener.remove()
    },
  }
})

function stateOf({ isConnected, isInternetReachable, type }: PackageState): NetworkState {
  return {
    connected: isConnected ?? false,
    internetReachable: isInternetReachable ?? null,
    type: type ?? 'UNKNOWN',
  }
}
