import Constants from 'expo-constants'
import { brand, isDevice, manufacturer, modelName, platformApiLevel } from 'expo-device'
import { hasNative } from './native'
import { once } from './once'

export interface DeviceInfo {
  os: 'android'
  apiLevel: number | null
  brand: string | null
  manufacturer: string | null
  model: string | null
  /** False on an emulator. */
  isReal: boolean
}
export interface AppInfo {
  version: string
  packageName: string | null
  /** YYYY-MM-DD */
  buildDate: string | null
}
export interface ApplicationInfo {
  buildNumber: string | null
  /** What the store's link to the app carried; null without the store. */
  installReferrer(): Promise<string | null>
}

export const device: DeviceInfo = {
  os: 'android',
  apiLevel: platformApiLevel,
  brand,
  manufacturer,
  model: modelName,
  isReal: isDevice,
}

export const app: AppInfo = {
  version: Constants.expoConfig?.version ?? '',
  packageName: Constants.expoConfig?.android?.package ?? null,
  buildDate: process.env.EXPO_PUBLIC_BUILD_DATE || null,
}

export const loadApplication = once<ApplicationInfo>(() => {
  if (!hasNative('ExpoApplication')) return null
  const A = require('expo-application') as typeof import('expo-application')
  return {
    buildNumber: A.nativeBuildVersion,
    async installReferrer() {
      const referrer = await A.getInstallReferrerAsync().catch(() => null)
      return referrer === 'null' ? null : referrer // the package writes a missing one out as a word
    },
  }
})
