export interface Palette {
  scheme: 'light' | 'dark'
  /** Filled buttons, selected states, links, focus rings, most icons. */
  primary: string
  /** On a `primary` fill. */
  primaryText: string
  text: string
  muted: string
  border: string
  background: string
  /** Cards, sheets, popups and banners. */
  surface: string
  danger: string
  /** Behind selected options, own reactions and match badges. */
  accentSoft: string
  success: string
  successBg: string
  warning: string
  readTick: string
  /** Translucent panels: pills, the tab bar. */
  glass: string
  glassBorder: string
  /** The far end of gradients that start at `primary`. */
  accent: string
  glow: string
  live: string
}

type Own = Omit<Palette, 'glass' | 'glassBorder' | 'accent' | 'glow' | 'live'>

/** A theme without glass: its panels are opaque, its gradients flat. */
function plain(own: Own): Palette {
  return {
    ...own,
    glass: own.surface,
    glassBorder: own.border,
    accent: own.primary,
    glow: own.primary,
    live: own.success,
  }
}

export const PALETTES = {
  neon: {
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
  },
  ember: {
    scheme: 'dark',
    primary: '#FF7A1A',
    primaryText: '#0A0A0B',
    text: '#F4EEE8',
    muted: '#B3A79C',
    border: '#2C2520',
    background: '#0A0A0B',
    surface: '#17130F',
    danger: '#F87171',
    accentSoft: '#2B1A0B',
    success: '#34D399',
    successBg: '#0F2A22',
    warning: '#FBBF24',
    readTick: '#0B2A6B',
    glass: 'rgba(255,255,255,0.06)',
    glassBorder: 'rgba(255,150,70,0.18)',
    accent: '#FFB21E',
    glow: '#FF5A00',
    live: '#10B981',
  },
  light: plain({
    scheme: 'light',
    primary: '#5B4BDB',
    primaryText: '#FFFFFF',
    text: '#1A1A1F',
    muted: '#6B6B76',
    border: '#E2E2E8',
    background: '#FFFFFF',
    surface: '#F5F5F8',
    danger: '#C62828',
    accentSoft: '#EEEBFF',
    success: '#1B7A3D',
    successBg: '#E7F6EC',
    warning: '#8A5300',
    readTick: '#7DD3FC',
  }),
  vscode_dark: plain({
    scheme: 'dark',
    primary: '#4DAAFC',
    primaryText: '#1E1E1E',
    text: '#D4D4D4',
    muted: '#A0A0A0',
    border: '#3C3C3C',
    background: '#1E1E1E',
    surface: '#252526',
    danger: '#F48771',
    accentSoft: '#264F78',
    success: '#89D185',
    successBg: '#1F3A24',
    warning: '#E5B567',
    readTick: '#08306B',
  }),
  cyberpunk: plain({
    scheme: 'dark',
    primary: '#FF2A6D',
    primaryText: '#0D0221',
    text: '#F5F3FF',
    muted: '#B8A9E0',
    border: '#3A1F5D',
    background: '#0D0221',
    surface: '#1A0B33',
    danger: '#FF6B6B',
    accentSoft: '#2E1065',
    success: '#05FFA1',
    successBg: '#062B22',
    warning: '#FFC857',
    readTick: '#0B2A7A',
  }),
  solarized: plain({
    scheme: 'light',
    primary: '#1C6E9E',
    primaryText: '#FDF6E3',
    text: '#073642',
    muted: '#4F6470',
    border: '#E4DCC2',
    background: '#FDF6E3',
    surface: '#F3EBD3',
    danger: '#B22424',
    accentSoft: '#E6E0C8',
    success: '#4B6B00',
    successBg: '#EEF0D2',
    warning: '#7A5500',
    readTick: '#9BE3FF',
  }),
  nord: plain({
    scheme: 'dark',
    primary: '#88C0D0',
    primaryText: '#2E3440',
    text: '#ECEFF4',
    muted: '#C0C8D6',
    border: '#4C566A',
    background: '#2E3440',
    surface: '#3B4252',
    danger: '#F2A0A6',
    accentSoft: '#434C5E',
    success: '#A3BE8C',
    successBg: '#2F3A2E',
    warning: '#EBCB8B',
    readTick: '#1D3B6E',
  }),
  sunset: plain({
    scheme: 'light',
    primary: '#B93D0B',
    primaryText: '#FFFFFF',
    text: '#3B1D12',
    muted: '#6E4A3B',
    border: '#F3D6C4',
    background: '#FFF7F0',
    surface: '#FDEBDD',
    danger: '#B91C1C',
    accentSoft: '#FCE0CC',
    success: '#166534',
    successBg: '#E6F4E8',
    warning: '#8A4B00',
    readTick: '#9BE3FF',
  }),
  forest: plain({
    scheme: 'dark',
    primary: '#7BD389',
    primaryText: '#10251A',
    text: '#E6F2E8',
    muted: '#A9C4AF',
    border: '#2E4A38',
    background: '#10251A',
    surface: '#173324',
    danger: '#FF8A80',
    accentSoft: '#1F4430',
    success: '#B5E48C',
    successBg: '#1C3A20',
    warning: '#F2C14E',
    readTick: '#0B3C8C',
  }),
  midnight: plain({
    scheme: 'dark',
    primary: '#8AA4FF',
    primaryText: '#0B1026',
    text: '#E3E8FF',
    muted: '#A6B0D6',
    border: '#262F57',
    background: '#0B1026',
    surface: '#131A3A',
    danger: '#FF8F8F',
    accentSoft: '#1E2A5C',
    success: '#7EE2B8',
    successBg: '#0F2E2A',
    warning: '#FFCB6B',
    readTick: '#0A2A6B',
  }),
  monokai: plain({
    scheme: 'dark',
    primary: '#A6E22E',
    primaryText: '#272822',
    text: '#F8F8F2',
    muted: '#C2C0B0',
    border: '#49483E',
    background: '#272822',
    surface: '#33342C',
    danger: '#FF8FA8',
    accentSoft: '#3E3D32',
    success: '#A6E22E',
    successBg: '#2E3A1A',
    warning: '#E6DB74',
    readTick: '#0B3C8C',
  }),
  high_contrast: plain({
    scheme: 'dark',
    primary: '#F38518',
    primaryText: '#000000',
    text: '#FFFFFF',
    muted: '#FFFFFF',
    border: '#6FC3DF',
    background: '#000000',
    surface: '#0C0C0C',
    danger: '#FF6B6B',
    accentSoft: '#1A1A1A',
    success: '#7CFC7C',
    successBg: '#000000',
    warning: '#FFD700',
    readTick: '#002B80',
  }),
} satisfies Record<string, Palette>

export type ThemeId = keyof typeof PALETTES
export const THEME_IDS = Object.keys(PALETTES) as ThemeId[]
export const DEFAULT_THEME: ThemeId = 'neon'
