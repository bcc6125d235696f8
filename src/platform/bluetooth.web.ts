import type { AdapterState, Advert, BleAdvertiser, BleScanner } from './bluetooth'
import { lacks, onEmit, onSettings, record, settingsOf } from './hook'
import { once, type Stop } from './once'

export async function requestPermissions(_names: string[]): Promise<boolean> {
  return settingsOf('bluetooth').granted
}

/** Hears only what a test carries over from another browser. */
export const loadBleScanner = once<BleScanner>(() => {
  if (lacks('bluetooth')) return null
  let stopScan: Stop | undefined
  return {
    onState(changed) {
      let last: AdapterState | undefined
      const tell = () => {
        const { state } = settingsOf('bluetooth')
        if (state === last) return
        last = state
        changed(state)
      }
      const first = setTimeout(tell)
      const stop = onSettings('bluetooth', tell)
      return () => {
        clearTimeout(first)
        stop()
      }
    },
    start(found) {
      stopScan?.()
      stopScan = onEmit('bluetooth', 'advert', (advert: Advert) => found(null, advert))
    },
    async stop() {
      stopScan?.()
    },
  }
})

export function loadAdvertiser(): BleAdvertiser | null {
  if (lacks('bluetooth')) return null
  return {
    async start(serviceUuid) {
      record('bluetooth', 'advertise', serviceUuid)
      return settingsOf('bluetooth').advertising
    },
    async stop() {
      record('bluetooth', 'silent')
    },
  }
}
