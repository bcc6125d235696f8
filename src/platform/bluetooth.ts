// biome-ignore lint/correctness/useReactNativePlatformComponents: the browser has a file of its own
import { type Permission, PermissionsAndroid } from 'react-native'
import { writeLog } from './log'
import { hasNative, loadNative } from './native'
import { once, type Stop } from './once'
import { askInTurn } from './question'

export type AdapterState =
  'Unknown' | 'Resetting' | 'Unsupported' | 'Unauthorized' | 'PoweredOff' | 'PoweredOn'

export interface Advert {
  serviceUuids: string[]
  rssi: number | null
}
export interface BleScanner {
  /** The present state comes first. */
  onState(changed: (state: AdapterState) => void): Stop
  /**
   * Reports every advertisement of every device, as fast as it can. An error ends the scan: no permission, location
   * switched off, or started too often.
   */
  start(found: (error: Error | null, advert: Advert | null) => void): void
  stop(): Promise<void>
}

export interface BleAdvertiser {
  /** Gives `advertising`, or why not: `unauthorized`, `powered_off`, `unsupported` or a word of its own. */
  start(serviceUuid: string): Promise<string>
  stop(): Promise<void>
}

/** In one question; whether all are granted. */
export async function requestPermissions(names: string[]): Promise<boolean> {
  const answers = await askInTurn(() => PermissionsAndroid.requestMultiple(names as Permission[]))
  return names.every(name => answers[name as Permission] === PermissionsAndroid.RESULTS.GRANTED)
}

export const loadBleScanner = once<BleScanner>(() => {
  if (!hasNative('BlePlx')) return null
  try {
    return createScanner()
  } catch (error) {
    writeLog('warn', `[ble] BLE manager unavailable: ${(error as Error).message}`)
    return null
  }
})

function createScanner(): BleScanner {
  const { BleManager, ScanMode } = require('react-native-ble-plx') as typeof import('react-native-ble-plx')
  const manager = new BleManager()
  return {
    onState(changed) {
      let isAwaited = true
      const listener = manager.onStateChange(state => {
        isAwaited = false // the present one, when it comes after a change, is the past one
        changed(state)
      })
      // the listener could ask for it too, but then nobody would catch its failure
      manager.state().then(
        state => {
          if (isAwaited) changed(state)
        },
        () => undefined,
      )
      return () => {
        isAwaited = false
        listener.remove()
      }
    },
    start(found) {
      // a second scan would run beside the first
      manager.stopDeviceScan().catch(() => undefined)
      manager
        .startDeviceScan(null, { allowDuplicates: true, scanMode: ScanMode.LowLatency }, (error, device) =>
          found(error, device && { serviceUuids: device.serviceUUIDs ?? [], rssi: device.rssi }),
        )
        .catch((error: Error) => found(error, null))
    },
    stop: () => manager.stopDeviceScan(),
  }
}

/** Its code lies in `modules/`. */
export function loadAdvertiser(): BleAdvertiser | null {
  return loadNative('MevraBleAdvertiser')
}
