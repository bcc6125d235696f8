import { parseJson } from '../services/parseJson'

export const TEXT_SCALES = [1, 1.15, 1.3, 1.5, 1.75, 2] as const

export interface A11yPrefs {
  textScale: number
  highContrast: boolean
  screenReader: boolean
  reduceMotion: boolean
  enhancedFeedback: boolean
  showNavArrows: boolean
  largeTargets: boolean
}

export const DEFAULT_A11Y: A11yPrefs = {
  textScale: 1,
  highContrast: false,
  screenReader: false,
  reduceMotion: false,
  enhancedFeedback: false,
  showNavArrows: false,
  largeTargets: false,
}

/** Field by field: one broken value costs no other its setting. */
export function parseA11yPrefs(text: string | null): A11yPrefs {
  const stored: Partial<Record<keyof A11yPrefs, unknown>> = Object(parseJson(text))
  const isOn = (name: keyof A11yPrefs) => stored[name] === true
  return {
    textScale: TEXT_SCALES.find(scale => scale === stored.textScale) ?? 1,
    highContrast: isOn('highContrast'),
    screenReader: isOn('screenReader'),
    reduceMotion: isOn('reduceMotion'),
    enhancedFeedback: isOn('enhancedFeedback'),
    showNavArrows: isOn('showNavArrows'),
    largeTargets: isOn('largeTargets'),
  }
}

export interface SystemFlags {
  reduceMotion: boolean
  screenReader: boolean
}

export function effectiveA11y(prefs: A11yPrefs, system: SystemFlags): A11yPrefs {
  return {
    ...prefs,
    reduceMotion: prefs.reduceMotion || system.reduceMotion,
    screenReader: prefs.screenReader || system.screenReader,
  }
}

/** How long a message that goes away by itself stays: a screen reader needs time to get to it. */
export function messageDuration(baseMs: number, screenReader: boolean): number {
  return screenReader ? Math.max(3 * baseMs, 10_000) : baseMs
}

function scaleStyle(style: Record<string, unknown>, scale: number): Record<string, unknown> {
  const scaled = { ...style }
  for (const name of ['fontSize', 'lineHeight', 'letterSpacing']) {
    const value = style[name]
    if (typeof value !== 'number') continue
    const step = name === 'letterSpacing' ? 10 : 1
    scaled[name] = Math.round(value * scale * step) / step
  }
  return scaled
}

/** Texts grow with the user's text size; boxes, icons and distances stay. */
export function scaleStyles<Sheet>(sheet: Sheet, scale: number): Sheet {
  if (scale === 1 || !sheet || typeof sheet !== 'object') return sheet
  return Object.fromEntries(
    Object.entries(sheet).map(([name, style]) => [
      name,
      style && typeof style === 'object' && !Array.isArray(style) ? scaleStyle(style, scale) : style,
    ]),
  ) as Sheet
}
