import type { AppInfo, ApplicationInfo, DeviceInfo } from './device'
import { lacks, settingsOf } from './hook'
import { once } from './once'

export const device: DeviceInfo = { os: 'android', ...settingsOf('device') }

const { version, packageName } = settingsOf('app')
export const app: AppInfo = {
  version,
  packageName,
  buildDate: process.env.EXPO_PUBLIC_BUILD_DATE || null,
}

export const loadApplication = once<ApplicationInfo>(() =>
  lacks('application')
    ? null
    : {
        buildNumber: settingsOf('app').buildNumber,
        installReferrer: async () => settingsOf('app').installReferrer,
      },
)
