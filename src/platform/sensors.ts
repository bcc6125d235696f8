import { hasNative } from './native'
import { once, type Stop } from './once'

export interface Sensors {
  isAvailable(): Promise<boolean>
  requestPermission(): Promise<boolean>
  /** In units of g: at rest the three make a length of 1. */
  listen(intervalMs: number, reading: (g: { x: number; y: number; z: number }) => void): Stop
}

/** The accelerometer. */
export const loadSensors = once<Sensors>(() => {
  if (!hasNative('ExponentAccelerometer')) return null
  const { Accelerometer } = require('expo-sensors') as typeof import('expo-sensors')
  return {
    isAvailable: () => Accelerometer.isAvailableAsync(),
    async requestPermission() {
      return (await Accelerometer.requestPermissionsAsync()).granted
    },
    listen(intervalMs, reading) {
      Accelerometer.setUpdateInterval(intervalMs)
      const listener = Accelerometer.addListener(({ x, y, z }) => reading({ x, y, z }))
      return () => listener.remove()
    },
  }
})
