import { usePathname } from 'expo-router'
import { useEffect } from 'react'
import { supportApi } from '../services/api'
import { appDetails, collectAppInfo } from '../services/appInfo'
import {
  type CrashRecord,
  sendNativeCrashes,
  sendPendingCrash,
  setCrashScreen,
} from '../services/crashReports'
import type { AppDetails, CrashReport } from '../services/records/app'

function reportOf({ name, message, stack, screen, at }: CrashRecord, details: AppDetails): CrashReport {
  return {
    details,
    error: { ...(name && { name }), message, ...(stack && { stack }), fatal: true },
    ...(screen && { screen }),
    occurred_at: at,
  }
}

/** Sends the crashes of earlier runs, and notes where the user is for the next one. */
export function CrashReporter() {
  const path = usePathname()
  useEffect(() => setCrashScreen(path), [path])
  useEffect(() => {
    const details = appDetails(collectAppInfo())
    const send = (crash: CrashRecord) => supportApi.sendCrashReport(reportOf(crash, details))
    void sendPendingCrash(send).then(() => sendNativeCrashes(send))
  }, [])
  return null
}
