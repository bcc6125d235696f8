import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { StyleSheet } from 'react-native'
import { setAppearance } from '../platform/appearance'
import { setFocusColor } from '../platform/page'
import { storage } from '../platform/storage'
import { scaleStyles } from './a11yRules'
import { useAccessibility } from './accessibility'
import { DEFAULT_THEME, PALETTES, type Palette, type ThemeId } from './palettes'

export { DEFAULT_THEME, PALETTES, type Palette, THEME_IDS, type ThemeId } from './palettes'

const STORAGE_KEY = 'mevra.theme'

export const spacing = { xs: 4, sm: 8, md: 16, lg: 24, xl: 32 } as const

/** The side where a line begins: left in English, right in Hebrew. */
export const textStart = 'start'
export const inputStart = 'start'

/**
 * The direction of everything inside a view. In a browser the sides of boxes follow the `dir` of a view above
 * them, on the phone its style: so a view that sets its own direction takes both.
 */
export function nativeDir(direction: 'ltr' | 'rtl'): { direction: 'ltr' | 'rtl' } {
  return { direction }
}
export function webDir(direction: 'ltr' | 'rtl'): object {
  return { dir: direction }
}
export const webLtr = webDir('ltr')

export function parseThemeId(value: unknown): ThemeId {
  return typeof value === 'string' && Object.hasOwn(PALETTES, value) ? (value as ThemeId) : DEFAULT_THEME
}

export async function loadStoredTheme(): Promise<ThemeId> {
  return parseThemeId(await storage.get(STORAGE_KEY).catch(() => null))
}

interface ThemePreference {
  themeId: ThemeId
  setThemeId(id: ThemeId): void
}

const PreferenceContext = createContext<ThemePreference>({
  themeId: DEFAULT_THEME,
  setThemeId: () => undefined,
})
const PaletteContext = createContext<Palette>(PALETTES[DEFAULT_THEME])

export function ThemeProvider({ initialTheme, children }: { initialTheme?: ThemeId; children: ReactNode }) {
  const [themeId, setThemeId] = useState(initialTheme ?? DEFAULT_THEME)
  const { highContrast } = useAccessibility().effective
  const palette: Palette = PALETTES[highContrast ? 'high_contrast' : themeId]

  useEffect(() => {
    setAppearance(palette.scheme, palette.background)
    setFocusColor(palette.primary)
  }, [palette])

  const preference = useMemo(
    () => ({
      themeId,
      setThemeId(id: ThemeId) {
        setThemeId(id)
        storage.set(STORAGE_KEY, id).catch(() => undefined)
      },
    }),
    [themeId],
  )
  return (
    <PreferenceContext.Provider value={preference}>
      <PaletteContext.Provider value={palette}>{children}</PaletteContext.Provider>
    </PreferenceContext.Provider>
  )
}

export function useThemePreference(): ThemePreference {
  return useContext(PreferenceContext)
}

export function usePalette(): Palette {
  return useContext(PaletteContext)
}

type StyleFactory<Sheet> = (palette: Palette) => Sheet

/** One sheet for each factory, palette and text size: at most 72 a factory, and they go with it. */
const sheets = new WeakMap<StyleFactory<unknown>, Map<Palette, Map<number, unknown>>>()

export function themedStyles<Sheet>(factory: StyleFactory<Sheet>, palette: Palette, scale: number): Sheet {
  const ofFactory = sheets.get(factory) ?? new Map<Palette, Map<number, unknown>>()
  sheets.set(factory, ofFactory)
  const ofPalette = ofFactory.get(palette) ?? new Map<number, unknown>()
  ofFactory.set(palette, ofPalette)
  if (!ofPalette.has(scale))
    ofPalette.set(scale, StyleSheet.create(scaleStyles(factory(palette), scale) as Record<string, object>))
  return ofPalette.get(scale) as Sheet
}

/** Define the factory at module level, so that its sheets are kept. */
export function useThemedStyles<Sheet>(factory: StyleFactory<Sheet>): Sheet {
  const palette = usePalette()
  const { textScale } = useAccessibility().effective
  return themedStyles(factory, palette, textScale)
}

/** A hex colour made translucent; anything else stays as it is. */
export function withAlpha(color: string, alpha: number): string {
  const digits = /^#([\da-f]{6}|[\da-f]{3})$/i.exec(color)?.[1]
  if (!digits) return color
  const pairs = digits.length === 3 ? [...digits].map(digit => digit + digit) : digits.match(/../g)
  const channels = (pairs ?? []).map(pair => Number.parseInt(pair, 16))
  return `rgba(${[...channels, alpha].join(',')})`
}
