import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { announce as announceToSystem, onSetting, readSetting } from '../platform/accessibility'
import { storage } from '../platform/storage'
import { log } from '../services/log'
import { type A11yPrefs, DEFAULT_A11Y, effectiveA11y, parseA11yPrefs } from './a11yRules'
import { setFeedbackMode } from './feedback'

export { type A11yPrefs, DEFAULT_A11Y, messageDuration, TEXT_SCALES } from './a11yRules'

const STORAGE_KEY = 'mevra.a11y'

export interface Accessibility {
  /** What the user chose. */
  prefs: A11yPrefs
  /** With the system's own settings. */
  effective: A11yPrefs
  update(change: Partial<A11yPrefs>): void
}

const Context = createContext<Accessibility>({
  prefs: DEFAULT_A11Y,
  effective: DEFAULT_A11Y,
  update: () => undefined,
})

export async function loadStoredA11y(): Promise<A11yPrefs> {
  return parseA11yPrefs(await storage.get(STORAGE_KEY).catch(() => null))
}

function useSystemFlags() {
  const [flags, setFlags] = useState({ reduceMotion: false, screenReader: false })
  useEffect(() => {
    let here = true
    void Promise.all([readSetting('reduceMotion'), readSetting('screenReader')]).then(
      ([reduceMotion, screenReader]) => {
        if (here && (reduceMotion || screenReader)) setFlags({ reduceMotion, screenReader })
      },
    )
    const stopMotion = onSetting('reduceMotion', reduceMotion => setFlags(now => ({ ...now, reduceMotion })))
    const stopReader = onSetting('screenReader', screenReader => setFlags(now => ({ ...now, screenReader })))
    return () => {
      here = false
      stopMotion()
      stopReader()
    }
  }, [])
  return flags
}

export function AccessibilityProvider({ initial, children }: { initial?: A11yPrefs; children: ReactNode }) {
  const [prefs, setPrefs] = useState(initial ?? DEFAULT_A11Y)
  const latest = useRef(prefs) // two changes before a redraw must both be kept
  const system = useSystemFlags()
  const effective = useMemo(() => effectiveA11y(prefs, system), [prefs, system])

  const update = useCallback((change: Partial<A11yPrefs>) => {
    latest.current = { ...latest.current, ...change }
    setPrefs(latest.current)
    storage.set(STORAGE_KEY, JSON.stringify(latest.current)).catch(() => undefined)
  }, [])

  useEffect(() => {
    log('a11y').info('accessibility in effect', {
      ...effective,
      os_screen_reader: system.screenReader,
      os_reduce_motion: system.reduceMotion,
    })
  }, [effective, system])
  useEffect(() => setFeedbackMode(effective.enhancedFeedback), [effective.enhancedFeedback])

  const value = useMemo(() => ({ prefs, effective, update }), [prefs, effective, update])
  return <Context.Provider value={value}>{children}</Context.Provider>
}

export function useAccessibility(): Accessibility {
  return useContext(Context)
}

export function useReducedMotion(): boolean {
  return useAccessibility().effective.reduceMotion
}

export function useShowNavArrows(): boolean {
  return useAccessibility().effective.showNavArrows
}

export function useLargeTargets(): boolean {
  return useAccessibility().effective.largeTargets
}

export function useAnnounce(): (text: string) => void {
  const { screenReader } = useAccessibility().effective
  return useCallback(
    text => {
      if (screenReader && text) announceToSystem(text)
    },
    [screenReader],
  )
}
