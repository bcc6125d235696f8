import { createContext, type ReactNode, useContext } from 'react'

export interface Palette {
  scheme: 'light' | 'dark'
  primary: string
  primaryText: string
  text: string
  muted: string
  border: string
  background: string
  surface: string
  danger: string
  accentSoft: string
  success: string
  successBg: string
  warning: string
  readTick: string
  glass: string
  glassBorder: string
  accent: string
  glow: string
  live: string
}

export const NEON: Palette = {
  scheme: 'dark',
  primary: '#9F7AEA',
  primaryText: '#0B0E14',
  text: '#E6E9F2',
  muted: '#A1A9B8',
  border: '#262D3B',
  background: '#0B0E14',
  surface: '#151A24',
  danger: '#F87171',
  accentSoft: '#221B3A',
  success: '#34D399',
  successBg: '#0F2A22',
  warning: '#FBBF24',
  readTick: '#0E3A8A',
  glass: 'rgba(255,255,255,0.06)',
  glassBorder: 'rgba(255,255,255,0.12)',
  accent: '#06B6D4',
  glow: '#8B5CF6',
  live: '#10B981',
}

export type ThemeId = string
export const DEFAULT_THEME: ThemeId = 'neon'
export const spacing = { xs: 4, sm: 8, md: 16, lg: 24, xl: 32 }

export async function loadStoredTheme(): Promise<ThemeId> {
  return DEFAULT_THEME
}

const PaletteContext = createContext(NEON)

export function ThemeProvider({ children }: { initialTheme?: ThemeId; children: ReactNode }) {
  return <PaletteContext.Provider value={NEON}>{children}</PaletteContext.Provider>
}

export function usePalette(): Palette {
  return useContext(PaletteContext)
}

export function useThemedStyles<Sheet>(factory: (palette: Palette) => Sheet): Sheet {
  return factory(usePalette())
}

export function nativeDir(direction: 'ltr' | 'rtl') {
  return { direction }
}
