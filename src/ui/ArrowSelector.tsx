import { useId } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'
import { sideClicks, stepper } from '../platform/accessibility'
import { isRightToLeft } from '../platform/direction'
import { useShowNavArrows } from './accessibility'
import { Glyph, type MciName } from './Glyph'
import { useLiveOnceChanged } from './Live'
import { useOff } from './sentForm'
import { SwipeArea, useSwipeFeed } from './swipeFeed'
import type { SwipeDirection } from './swipeMaths'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

const SLIDE = 220
const ARROW = 46

export interface ArrowAction {
  label: string
  onPress(): void
  disabled?: boolean
}

export interface ArrowSelectorProps {
  label: string
  sub?: string
  /** Absent: no step that way. */
  back?: ArrowAction
  forward?: ArrowAction
  highlight?: boolean
  accessibilityLabel?: string
  icon?: MciName
}

/** One value in a line, with its neighbours a swipe, an arrow or a key away. */
export function ArrowSelector({
  label,
  sub,
  back,
  forward,
  highlight = false,
  accessibilityLabel,
  icon,
}: ArrowSelectorProps) {
  const styles = useThemedStyles(makeStyles)
  const showArrows = useShowNavArrows()
  const { disabled, isPale } = useOff()
  const valueId = useId()
  const value = [label, sub].filter(part => part && !accessibilityLabel?.includes(part)).join(', ')
  const live = useLiveOnceChanged(`${label} ${sub}`)
  const rtl = isRightToLeft() || isRTLLanguage(currentLanguage())
  const openStep = (direction: SwipeDirection) => {
    const action = direction === 'next' ? forward : back
    return action && !action.disabled ? action : undefined
  }
  const step = (direction: SwipeDirection) => {
    if (!disabled) openStep(direction)?.onPress()
  }
  const swipe = useSwipeFeed({
    rtl,
    span: SLIDE,
    canStep: direction => !disabled && openStep(direction) !== undefined,
    onStep: step,
  })
  const keys: Record<string, SwipeDirection> = {
    [rtl ? 'ArrowLeft' : 'ArrowRight']: 'next',
    [rtl ? 'ArrowRight' : 'ArrowLeft']: 'prev',
  }
  /** Where that side has no neighbour, to the other: else a click would seem to do nothing. */
  const stepTowards = (side: 'left' | 'right') => {
    const order: SwipeDirection[] = (side === 'right') === rtl ? ['prev', 'next'] : ['next', 'prev']
    const open = order.find(openStep)
    if (open) step(open)
  }
  const arrow = (action: ArrowAction | undefined, towards: 'start' | 'end') =>
    showArrows ? <Arrow action={action} sign={(towards === 'end') === rtl ? '←' : '→'} /> : null

  return (
    <SwipeArea swipe={swipe} animate={false}>
      <View
        aria-live={live}
        {...stepper(value, showArrows)}
        {...(showArrows ? undefined : sideClicks(stepTowards))}
        tabIndex={0}
        aria-label={accessibilityLabel}
        aria-describedby={value && showArrows ? valueId : undefined}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent }) =>
          step(nativeEvent.actionName === 'increment' ? 'next' : 'prev')
        }
        onKeyDown={event => {
          const direction = keys[event.nativeEvent.key]
          if (!direction) return
          event.preventDefault() // else the screen scrolls as well
          step(direction)
        }}
        style={[styles.row, !showArrows && styles.clickable]}
      >
        {arrow(back, 'start')}
        <View style={[styles.window, isPale && styles.pale]}>
          <Animated.View style={[styles.value, swipe.style]}>
            {icon ? <Glyph mci={icon} size={22} style={styles.icon} /> : null}
            <View id={valueId} style={styles.texts}>
              <Text style={[styles.label, highlight && styles.highlight]}>{label}</Text>
              {sub ? <Text style={styles.sub}>{sub}</Text> : null}
            </View>
          </Animated.View>
          {showArrows ? null : (
            <Dots before={openStep('prev') !== undefined} after={openStep('next') !== undefined} />
          )}
        </View>
        {arrow(forward, 'end')}
      </View>
    </SwipeArea>
  )
}

/** As below pictures that are swiped: this one, and where there are others. */
function Dots({ before, after }: { before: boolean; after: boolean }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.dots}>
      <View style={[styles.dot, !before && styles.none]} />
      <View style={[styles.dot, styles.here, !before && !after && styles.none]} />
      <View style={[styles.dot, !after && styles.none]} />
    </View>
  )
}

function Arrow({ action, sign }: { action: ArrowAction | undefined; sign: string }) {
  const { disabled, isPale } = useOff(action?.disabled)
  const styles = useThemedStyles(makeStyles)
  if (!action) return <View style={styles.space} /> // the value stays in the middle
  return (
    <Pressable
      role="button"
      aria-label={action.label}
      disabled={disabled}
      hitSlop={8}
      onPress={action.onPress}
      style={({ pressed }) => [styles.arrow, isPale ? styles.disabled : pressed && styles.pressed]}
    >
      <Text aria-hidden style={styles.sign}>
        {sign}
      </Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    arrow: {
      alignItems: 'center',
      backgroundColor: palette.accentSoft,
      borderRadius: ARROW / 2,
      height: ARROW,
      justifyContent: 'center',
      width: ARROW,
    },
    clickable: { cursor: 'pointer' },
    disabled: { opacity: 0.3 },
    dot: { backgroundColor: palette.muted, borderRadius: 2, height: 4, width: 4 },
    dots: { flexDirection: 'row', gap: 4, justifyContent: 'center' },
    here: { backgroundColor: palette.primary, width: 12 },
    highlight: { color: palette.primary },
    icon: { color: palette.primary },
    label: { color: palette.text, fontSize: 17, fontWeight: '600', textAlign: 'center' },
    none: { opacity: 0 },
    pale: { opacity: 0.6 },
    pressed: { opacity: 0.6 },
    // a field's frame: words alone would look as if there were nothing to change
    row: {
      alignItems: 'center',
      borderColor: palette.border,
      borderRadius: 10,
      borderWidth: 1,
      flexDirection: 'row',
      minHeight: 48,
      padding: 2,
    },
    sign: { color: palette.primary, fontSize: 20, fontWeight: '700' },
    space: { height: ARROW, width: ARROW },
    sub: { color: palette.muted, fontSize: 13, textAlign: 'center' },
    texts: { flexShrink: 1 },
    value: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm, justifyContent: 'center' },
    window: { flex: 1, gap: spacing.xs, overflow: 'hidden', padding: spacing.xs },
  })
