import type { ReactElement } from 'react'
import type { ColorValue } from 'react-native'
import { StyleSheet, useWindowDimensions } from 'react-native'
import { useAccessibility } from './accessibility'
import { fittingSize } from './fittingSize'
import { HeadingLevel, Text } from './Text'
import { type Palette, useThemedStyles } from './theme'
import { Opening } from './useSeen'

const SIZE = 20
/** The height of a line, for a text of size 1. */
const LINE = 1.2
/** Of the lowest header, which doesn't grow with its title. */
const HEADER_HEIGHT = 56

interface HeaderTitleProps {
  children: string
  tintColor?: ColorValue
  /** The width that buttons and distances take from it. */
  beside: number
}

/** For the navigators, whose own titles know nothing of the user's text size. */
function HeaderTitle({ children: title, tintColor, beside }: HeaderTitleProps) {
  const styles = useThemedStyles(makeStyles)
  const { width, fontScale } = useWindowDimensions()
  const room = (width - beside) / fontScale
  const height = HEADER_HEIGHT / fontScale / LINE
  const onOneLine = Math.min(fittingSize(title.replace(/\s/g, '_'), room), height)
  const onTwoLines = Math.min(fittingSize(title, room), height / 2)
  const fontSize = Math.max(SIZE, Math.min(styles.title.fontSize, Math.max(onOneLine, onTwoLines)))
  return (
    <Text
      role={title ? 'heading' : undefined}
      aria-level={title ? '1' : undefined}
      numberOfLines={2}
      style={[
        styles.title,
        { fontSize, lineHeight: Math.round(fontSize * LINE) },
        tintColor !== undefined && { color: tintColor },
      ]}
    >
      {title}
    </Text>
  )
}

/** For the navigators: below a header without a text, the screen's own title is the first heading. */
export const belowHeader = ({
  options,
  children,
}: {
  options: { title?: string }
  children: ReactElement
}) => (
  <HeadingLevel value={options.title === '' ? '1' : '2'}>
    {children}
    <Opening />
  </HeadingLevel>
)

type Given = Omit<HeaderTitleProps, 'beside'>

/** Beside the way back. */
export const headerTitle = (props: Given) => <HeaderTitle {...props} beside={2 * 52} />

/** By the number of a tab's buttons: their width, and the window in which they reach into its title. */
const BESIDE = { 2: { taken: 108, narrow: 335 }, 3: { taken: 156, narrow: 375 } }
type Buttons = keyof typeof BESIDE

/** A tab has its title in the middle, or beside its buttons where those leave no room there. */
export function useTabTitleAlign(buttons: Buttons = 2): 'left' | 'center' {
  const { width, fontScale } = useWindowDimensions()
  const { textScale } = useAccessibility().effective
  return width / (fontScale * textScale) < BESIDE[buttons].narrow ? 'left' : 'center'
}

function TabTitle({ buttons, ...title }: Given & { buttons: Buttons }) {
  const { taken } = BESIDE[buttons]
  return <HeaderTitle {...title} beside={useTabTitleAlign(buttons) === 'center' ? 2 * taken : taken + 20} />
}

export const tabTitle = (props: Given) => <TabTitle {...props} buttons={2} />
export const narrowTabTitle = (props: Given) => <TabTitle {...props} buttons={3} />

const makeStyles = (palette: Palette) =>
  StyleSheet.create({ title: { color: palette.text, fontSize: SIZE, fontWeight: '500' } })
