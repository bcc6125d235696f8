import { askGrant, grantOf, onSettings, record, settingsOf } from './hook'
import type { Accuracy, Address, Fix, WatchOptions } from './location'
import type { Permission, Stop } from './once'

export async function locationPermission(): Promise<Permission> {
  return grantOf('location', 'permission')
}

export async function requestLocationPermission(): Promise<Permission> {
  return askGrant('location', 'permission')
}

export async function lastKnownFix(maxAgeMs: number): Promise<Fix | null> {
  needPermission()
  const fix = present()
  return fix && Date.now() - fix.timestamp! <= maxAgeMs ? fix : null
}

export async function currentFix(_accuracy: Accuracy): Promise<Fix> {
  needPermission()
  return (
    present() ??
    new Promise(found => {
      const stop = onSettings('location', () => {
        const fix = present()
        if (!fix) return
        stop()
        found(fix)
      })
    })
  )
}

export async function watchFix(options: WatchOptions, moved: (fix: Fix) => void): Promise<Stop> {
  needPermission()
  record('location', 'watch', options)
  const tell = () => {
    const fix = present()
    if (fix) moved(fix)
  }
  const first = setTimeout(tell)
  const stop = onSettings('location', tell)
  return () => {
    clearTimeout(first)
    stop()
    record('location', 'stop')
  }
}

export async function addressesAt(_point: { lat: number; lng: number }): Promise<Address[]> {
  needPermission()
  const { address } = settingsOf('location')
  return address ? [address] : []
}

/** A phone standing still goes on reporting, so a fix without a time is of now. */
function present(): Fix | null {
  const { fix } = settingsOf('location')
  return fix && { ...fix, timestamp: fix.timestamp ?? Date.now() }
}

function needPermission(): void {
  if (!settingsOf('location').permission.granted) throw new Error('no permission to read the location')
}
