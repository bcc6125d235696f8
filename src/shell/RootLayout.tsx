import '../platform/locale' // first: it brings the plural rules that the texts need

import { useEffect, useState } from 'react'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { purgeRetiredLocalData } from '../account/accountWipe'
import { loadStoredAppLock } from '../account/appLock'
import { forgetOldCodes } from '../account/awaitedCode'
import { SessionProvider } from '../account/session'
import { createSession } from '../account/sessionState'
import { sweepOldMedia } from '../chat/mediaCache'
import { initI18n } from '../i18n/i18n'
import { loadReturnRoute, whenReturnHandled } from '../i18n/returnRoute'
import { hideSplash, keepSplash } from '../platform/appearance'
import { isRightToLeft } from '../platform/direction'
import { KeyboardRoot } from '../platform/keyboard'
import { timeZone } from '../platform/locale'
import { DEFAULT_API_BASE_URL } from '../services/baseUrl'
import { installCrashLogging, installNativeCrashCapture } from '../services/crashReports'
import { loadInstallId } from '../services/installId'
import { log, logLevel, offsetFromIsrael } from '../services/log'
import { loadStoredLab } from '../services/serverOverride'
import { AccessibilityProvider, DEFAULT_A11Y, loadStoredA11y } from '../ui/accessibility'
import { loadAppFonts } from '../ui/fonts'
import { DEFAULT_THEME, loadStoredTheme, ThemeProvider } from '../ui/theme'
import { configureNotificationHandling } from './notifications/notifications'
import { RootNavigator } from './RootNavigator'

const RETURN_WAIT_MS = 1500

installCrashLogging()
installNativeCrashCapture()
const logger = log('app')
if (logger.enabled('info')) logger.info(startLine()) // asking for the time zone is slow
keepSplash()
configureNotificationHandling()

function startLine(): string {
  const zone = timeZone()
  const offset = offsetFromIsrael(zone, Date.now())
  const away = offset && offset !== '0h' ? ` (${offset} from Israel)` : ''
  return (
    `start: api=${DEFAULT_API_BASE_URL} log_level=${logLevel} platform=android ` +
    `layout_rtl=${isRightToLeft()} tz=${zone ?? 'unknown'}${away}`
  )
}

const session = createSession()

/** What the first drawing needs. Nothing here stops the start: each load has a fall-back. */
async function loadStart() {
  const [, theme, a11y, , , , , returning] = await Promise.all([
    initI18n().catch(error => console.error('[i18n] init failed', error)),
    loadStoredTheme().catch(() => DEFAULT_THEME),
    loadStoredA11y().catch(() => DEFAULT_A11Y),
    loadStoredLab().catch(() => undefined),
    loadAppFonts().catch(() => undefined),
    loadStoredAppLock().catch(() => undefined),
    loadInstallId().catch(() => undefined),
    loadReturnRoute().catch(() => false),
    session.load(),
  ])
  return { theme, a11y, returning }
}

type Start = Awaited<ReturnType<typeof loadStart>>

const loading = loadStart() // while the navigator is being made ready

export function RootLayout() {
  const [start, setStart] = useState<Start | null>(null)
  useEffect(() => void loading.then(setStart), [])

  useEffect(() => {
    if (!start) return
    void purgeRetiredLocalData() // now, since no screen waits for it
    forgetOldCodes()
    void sweepOldMedia(session.get().session?.userId)
    // after a restart for the other direction, the screen that the user came from is to be the first one seen
    if (start.returning) void whenReturnHandled(RETURN_WAIT_MS).then(hideSplash)
    else hideSplash()
  }, [start])

  if (!start) return null
  return (
    <GestureHandlerRootView style={{ flex: 1 }}>
      <KeyboardRoot>
        <AccessibilityProvider initial={start.a11y}>
          <ThemeProvider initialTheme={start.theme}>
            <SessionProvider session={session}>
              <RootNavigator />
            </SessionProvider>
          </ThemeProvider>
        </AccessibilityProvider>
      </KeyboardRoot>
    </GestureHandlerRootView>
  )
}
