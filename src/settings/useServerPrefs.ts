import { useCallback, useEffect, useState } from 'react'
import { t } from '../i18n/i18n'
import { onAppState } from '../platform/appState'
import { errorMessage } from '../services/errorMessage'
import { showError } from '../ui/popups'
import { useLoaded } from '../ui/useLoaded'
import { createServerPrefs } from './serverPrefs'

type Calls<Prefs extends object> = Parameters<typeof createServerPrefs<Prefs>>[0]

/** For one screen. `calls` must stay the same object. */
export function useServerPrefs<Prefs extends object>(calls: Calls<Prefs>) {
  const [prefs] = useState(() => createServerPrefs(calls, error => showError(errorMessage(t, error))))
  const { error, load } = useLoaded(useCallback(() => prefs.load(), [prefs]))
  useEffect(() => {
    const stop = onAppState(state => {
      if (state !== 'active') prefs.leave() // the system may end the app, and timers stand still from here on
    })
    return () => {
      stop()
      prefs.leave()
    }
  }, [prefs])
  return { prefs: prefs.use(), change: prefs.change, error, load }
}
