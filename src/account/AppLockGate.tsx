import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { hideKeyboard, onBack } from '../platform/keyboard'
import { loadRecentApps } from '../platform/ownModules'
import { useNoScreenCapture } from '../services/screenCapture'
import { ModalCover } from '../ui/Modal'
import { AppLockCover } from './AppLockCover'
import { releaseAppLock, useAppLock, watchAppLock } from './appLock'
import { useSession } from './session'

/** Hides the app, with every window that it has open, while it is locked or not in front. */
export function AppLockGate({ children }: { children: ReactNode }) {
  const signedIn = useSession().session !== null
  const { prefs, locked, shielded } = useAppLock()
  const isLocked = signedIn && locked
  const isCovered = isLocked || (signedIn && shielded)
  // the phone draws nothing more once the app is behind: the cover alone would miss the list of recent apps
  useNoScreenCapture('app-lock', signedIn && shielded)
  const hidesPicture = signedIn && prefs.enabled
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever comes back may have another window
  useEffect(() => {
    // from Android 13 on; until then the picture may have been taken before the script hears that the app is left
    loadRecentApps()
      ?.hidePicture(hidesPicture)
      .catch(() => undefined)
  }, [hidesPicture, shielded])

  useEffect(() => {
    if (signedIn) return watchAppLock()
    releaseAppLock()
  }, [signedIn])

  useEffect(() => {
    if (!isLocked) return
    hideKeyboard()
    return onBack(() => true)
  }, [isLocked])

  return (
    <View style={styles.fill}>
      {/* else the phone takes all of it off the screen and puts it back */}
      <View
        collapsable={false}
        aria-hidden={isCovered}
        style={[styles.fill, isCovered && styles.untouchable]}
      >
        <ModalCover value={isCovered ? AppLockCover : null}>{children}</ModalCover>
      </View>
      {isCovered ? <AppLockCover /> : null}
    </View>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 }, untouchable: { pointerEvents: 'none' } })
