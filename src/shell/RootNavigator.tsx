import {
  DarkTheme,
  DefaultTheme,
  LocaleProvider,
  ThemeProvider as NavigationTheme,
  router,
  Stack,
} from 'expo-router'
import { useEffect, useMemo } from 'react'
import { View } from 'react-native'
import { AppLockGate } from '../account/AppLockGate'
import { StepUpHost } from '../account/StepUpHost'
import { ReportHost } from '../account/safety/ReportHost'
import { SupportSheet } from '../account/safety/SupportSheet'
import { useSession } from '../account/session'
import { UnsentTexts } from '../chat/session/UnsentTexts'
import { currentLanguage, isRTLLanguage, type LanguageCode, NATIVE_NAMES, useTranslation } from '../i18n/i18n'
import { GpsLifecycleProvider } from '../location/gps/GpsLifecycleProvider'
import { setStatusBar } from '../platform/appearance'
import { isRightToLeft } from '../platform/direction'
import { backInPage } from '../platform/page'
import { useTestModeFlag } from '../services/appConfig'
import { useReducedMotion } from '../ui/accessibility'
import { ErrorPopupHost } from '../ui/ErrorPopupHost'
import { fontsReady } from '../ui/fonts'
import { useHeaderBack } from '../ui/headerBack'
import { belowHeader, headerTitle } from '../ui/headerTitle'
import { Later } from '../ui/Later'
import { oneLine } from '../ui/oneLine'
import { HOME } from '../ui/openRoute'
import { nativeDir, type Palette, usePalette, webDir } from '../ui/theme'
import { needsSystemFont, rubikFamily } from '../ui/typeface'
import { ActivityCheckInGate } from './ActivityCheckInGate'
import { CrashReporter } from './CrashReporter'
import { checkHostOffers } from './hostOffers'
import { NoConnectionScreen } from './NoConnectionScreen'
import { InAppBanner } from './notifications/InAppBanner'
import { PushBridge } from './notifications/PushBridge'
import { oneScreenPerChat } from './oneScreenPerChat'
import { PermissionPrimerHost } from './PermissionPrimerHost'
import { RegionGate } from './RegionGate'
import { RescheduleGate } from './RescheduleGate'
import { RealtimeProvider } from './realtime/realtime'
import { listenToEvents } from './realtimeEvents'
import { OPEN_ROUTES, type Route, SIGNED_IN_ROUTES } from './routes'
import { TermsGate } from './TermsGate'
import { TEST_HEADER } from './TestServerFrame'
import { TimeZoneRestart } from './TimeZoneRestart'
import { UpdateGate } from './UpdateGate'
import { Windows } from './Windows'

/** Headers are drawn by the navigator, which knows nothing of the app's typeface. */
function headerFonts(language: LanguageCode) {
  const name = NATIVE_NAMES[language] // in the letters that titles will have
  const face = (fontWeight: '400' | '500' | '600' | '700') => ({
    fontFamily: rubikFamily(fontWeight),
    fontWeight: 'normal' as const, // the face carries the weight
  })
  if (!fontsReady() || needsSystemFont(name)) return DefaultTheme.fonts
  return { regular: face('400'), medium: face('500'), bold: face('600'), heavy: face('700') }
}

function navigationTheme(palette: Palette, language: LanguageCode) {
  const dark = palette.scheme === 'dark'
  const base = dark ? DarkTheme : DefaultTheme
  return {
    ...base,
    dark,
    fonts: headerFonts(language),
    colors: {
      ...base.colors,
      primary: palette.primary,
      background: palette.background,
      card: palette.background,
      text: palette.text,
      border: palette.border,
      notification: palette.danger,
    },
  }
}

/** Bar icons must be seen on the header: the palette's, or the bright frame of a test. */
function StatusBar({ dark }: { dark: boolean }) {
  useEffect(() => setStatusBar(dark ? 'dark' : 'light'), [dark])
  return null
}

export function RootNavigator() {
  const { session, pending, isLoaded } = useSession()
  const { t, i18n } = useTranslation()
  const headerBack = useHeaderBack(() => {
    if (!backInPage()) router.replace(session ? HOME : '/')
  })
  const palette = usePalette()
  const reducedMotion = useReducedMotion()
  const testing = useTestModeFlag() && session !== null
  const language = currentLanguage()
  const theme = useMemo(() => navigationTheme(palette, language), [palette, language])

  if (!isLoaded) return null

  const direction = isRightToLeft() || isRTLLanguage(language) ? 'rtl' : 'ltr'
  const userId = session?.userId ?? null
  const user = userId ?? 'signed out'
  const confirming = userId ?? pending?.userId // a pending sign-up may have to confirm a deletion
  const screen = ({ name, title, modal }: Route) => (
    <Stack.Screen
      key={name}
      name={name}
      options={() => ({
        ...(title === undefined ? { headerShown: false } : { title: title && oneLine(t(title)) }),
        ...(modal && { presentation: 'modal' as const }),
      })}
    />
  )

  return (
    // another language rebuilds everything inside, so that no text of the old one stays
    <LocaleProvider key={i18n.language} direction={direction}>
      <View {...webDir(direction)} style={[{ flex: 1 }, nativeDir(direction)]}>
        <AppLockGate>
          <UpdateGate>
            <RegionGate>
              <RealtimeProvider
                key={user}
                token={session?.token ?? null}
                userId={userId}
                listen={listenToEvents}
                onCatchUp={checkHostOffers}
              >
                <GpsLifecycleProvider key={user} userId={userId}>
                  <StatusBar dark={testing || palette.scheme !== 'dark'} />
                  <TimeZoneRestart />
                  {session ? (
                    <>
                      <CrashReporter />
                      <Later>
                        <UnsentTexts />
                        <Windows>
                          <PushBridge />
                          <ActivityCheckInGate />
                          <RescheduleGate />
                          <TermsGate />
                        </Windows>
                      </Later>
                    </>
                  ) : null}
                  <NavigationTheme value={theme}>
                    <Stack
                      UNSTABLE_router={oneScreenPerChat}
                      screenLayout={belowHeader}
                      screenOptions={{
                        headerBackButtonDisplayMode: 'minimal',
                        headerBackTitle: t('common.back'), // read aloud; it would be the name of a route
                        animation: reducedMotion ? 'none' : 'default',
                        headerLeft: headerBack,
                        headerTitle,
                        headerTransparent: false,
                        headerStyle: {
                          backgroundColor: testing ? TEST_HEADER.background : palette.background,
                        },
                        ...(testing && {
                          headerTintColor: TEST_HEADER.tint,
                          headerTitleStyle: { color: TEST_HEADER.tint },
                        }),
                      }}
                    >
                      <Stack.Protected guard={!session}>
                        <Stack.Screen name="(onboarding)" options={{ headerShown: false }} />
                      </Stack.Protected>
                      <Stack.Protected guard={!!session}>
                        <Stack.Screen name="(tabs)" options={{ headerShown: false }} />
                        {SIGNED_IN_ROUTES.map(screen)}
                      </Stack.Protected>
                      {OPEN_ROUTES.map(screen)}
                    </Stack>
                  </NavigationTheme>
                  {/* these stand from the first moment: what finds nobody to show it is lost, or goes on unasked */}
                  {session ? <InAppBanner /> : null}
                  <ErrorPopupHost />
                  <PermissionPrimerHost />
                  {confirming ? <StepUpHost key={confirming} /> : null}
                  {session ? <ReportHost /> : null}
                  <Later>{session ? <SupportSheet /> : null}</Later>
                </GpsLifecycleProvider>
              </RealtimeProvider>
              <NoConnectionScreen />
            </RegionGate>
          </UpdateGate>
        </AppLockGate>
      </View>
    </LocaleProvider>
  )
}
