import { StyleSheet, View } from 'react-native'
import { Glyph, type IconName, type MciName } from './Glyph'
import { Gradient } from './Gradient'
import { type Palette, usePalette, withAlpha } from './theme'

const SIZES = {
  xs: { disc: 28, glyph: 15, ring: 1.5 },
  sm: { disc: 36, glyph: 18, ring: 1.5 },
  md: { disc: 44, glyph: 21, ring: 2 },
  lg: { disc: 56, glyph: 26, ring: 2.5 },
}

export type GlowTone = 'brand' | 'live' | 'danger' | 'neutral'

const TONES: Record<
  GlowTone,
  (palette: Palette) => { colors: [string, string]; glyph: string; glow?: string }
> = {
  brand: p => ({ colors: [p.primary, p.accent], glyph: p.primary, glow: p.glow }),
  live: p => ({ colors: [p.live, p.accent], glyph: p.live, glow: p.glow }),
  danger: p => ({ colors: [p.danger, p.danger], glyph: p.danger, glow: p.danger }),
  neutral: p => ({ colors: [p.glassBorder, p.glassBorder], glyph: p.text }),
}

export interface GlowIconProps {
  name?: IconName
  mci?: MciName
  size?: keyof typeof SIZES
  tone?: GlowTone
  variant?: 'ring' | 'filled' | 'plain'
  glow?: boolean
}

export function GlowIcon({
  name,
  mci,
  size = 'md',
  tone = 'brand',
  variant = 'ring',
  glow = true,
}: GlowIconProps) {
  const palette = usePalette()
  const { disc, glyph, ring } = SIZES[size]
  const look = TONES[tone](palette)
  const filled = variant === 'filled'
  const onBrightDisc = filled && tone !== 'neutral' // that one is as dim as a border
  const color = onBrightDisc ? palette.primaryText : look.glyph
  const icon = <Glyph name={name} mci={mci} size={glyph} color={color} />
  if (variant === 'plain') return icon

  const shadow = glow &&
    look.glow && {
      boxShadow: filled ? `0 0 12px ${withAlpha(look.glow, 0.7)}` : `0 0 8px ${withAlpha(look.glow, 0.45)}`,
    }
  return (
    <View aria-hidden style={[{ borderRadius: disc / 2, height: disc, width: disc }, shadow]}>
      <Gradient colors={look.colors} style={[styles.disc, { borderRadius: disc / 2 }]}>
        {filled ? null : (
          <View style={[styles.inner, { backgroundColor: palette.surface, borderRadius: disc, inset: ring }]}>
            <View style={[StyleSheet.absoluteFill, { backgroundColor: palette.glass }]} />
          </View>
        )}
        <View style={[styles.sheen, { top: ring + 1, width: 0.46 * disc }]} />
        {icon}
      </Gradient>
    </View>
  )
}

const styles = StyleSheet.create({
  disc: { alignItems: 'center', flex: 1, justifyContent: 'center', overflow: 'hidden' },
  inner: { overflow: 'hidden', position: 'absolute' },
  sheen: {
    alignSelf: 'center',
    backgroundColor: 'rgba(255,255,255,0.28)',
    borderRadius: 1,
    height: 1.5,
    pointerEvents: 'none',
    position: 'absolute',
  },
})
