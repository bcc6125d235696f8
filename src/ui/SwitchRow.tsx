import { useEffect, useId } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { isRightToLeft } from '../platform/direction'
import { useReducedMotion } from './accessibility'
import { tapFeedback } from './feedback'
import { Glyph, type IconName } from './Glyph'
import { ROW_ICON, RowLabel } from './RowLabel'
import { useOff } from './sentForm'
import { Text } from './Text'
import { nativeDir, type Palette, spacing, usePalette, useThemedStyles, webDir } from './theme'

const TRACK = { width: 48, height: 28, rim: 4 }
const MOVE_MS = 120

export interface SwitchRowProps {
  label: string
  value: boolean
  onChange(value: boolean): void
  icon?: IconName
  /** What it does. */
  hint?: string
  /** Why it is as it is: it can't be changed, or something else is needed first. */
  note?: string
  disabled?: boolean
}

/** The whole row is one switch, to press and to read aloud. */
export function SwitchRow({ label, value, onChange, icon, hint, note, disabled: isOff }: SwitchRowProps) {
  const { disabled, isPale } = useOff(isOff)
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const hintId = useId()
  const off = isPale && styles.dimmed // but not the note, which says why
  return (
    <Pressable
      role="switch"
      aria-checked={value}
      aria-label={label}
      accessibilityHint={[hint, note].filter(Boolean).join(' ') || undefined}
      aria-describedby={hint || note ? hintId : undefined} // a browser knows no hint
      disabled={disabled}
      onPress={() => {
        tapFeedback()
        onChange(!value)
      }}
      style={({ pressed }) => [styles.row, pressed && styles.dimmed]}
    >
      {icon ? <Glyph name={icon} size={ROW_ICON} color={palette.primary} style={off} /> : null}
      <View style={styles.texts}>
        <RowLabel label={label} endWidth={TRACK.width} hasIcon={icon !== undefined} style={off} />
        {hint || note ? (
          <View id={hintId} style={styles.notes}>
            {hint ? <Text style={[styles.hint, off]}>{hint}</Text> : null}
            {note ? <Text style={styles.note}>{note}</Text> : null}
          </View>
        ) : null}
      </View>
      <View style={off}>
        <SwitchMark on={value} />
      </View>
    </Pressable>
  )
}

/** Shows the state. The system's own switch would be a second one to read aloud, and moves when nothing should. */
export function SwitchMark({ on }: { on: boolean }) {
  const styles = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const place = useSharedValue(on ? 1 : 0)
  useEffect(() => {
    place.value = still ? Number(on) : withTiming(Number(on), { duration: MOVE_MS })
  }, [on, still, place])
  const direction = isRightToLeft() ? 'rtl' : 'ltr'
  const way = (TRACK.width - TRACK.height) * (direction === 'rtl' ? -1 : 1)
  const thumb = useAnimatedStyle(() => ({ transform: [{ translateX: way * place.value }] }))
  return (
    <View {...webDir(direction)} style={[styles.track, nativeDir(direction), on && styles.on]}>
      <Animated.View style={[styles.thumb, on && styles.thumbOn, thumb]} />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    dimmed: { opacity: 0.6 },
    hint: { color: palette.muted, fontSize: 13 },
    note: { color: palette.warning, fontSize: 13 },
    notes: { gap: 2 },
    on: { backgroundColor: palette.primary, borderColor: palette.primary },
    row: {
      alignItems: 'center',
      flexDirection: 'row',
      gap: spacing.md,
      minHeight: 56,
      paddingVertical: spacing.sm,
    },
    texts: { flex: 1, gap: 2 },
    thumb: {
      backgroundColor: palette.muted,
      borderRadius: TRACK.height,
      height: TRACK.height - 2 * TRACK.rim,
      width: TRACK.height - 2 * TRACK.rim,
    },
    thumbOn: { backgroundColor: palette.background },
    // empty while it is off: filled in another colour it would look as if it were on
    track: {
      borderColor: palette.muted,
      borderRadius: TRACK.height,
      borderWidth: TRACK.rim / 2,
      height: TRACK.height,
      padding: TRACK.rim / 2,
      width: TRACK.width,
    },
  })
