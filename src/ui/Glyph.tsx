import ionicons from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/Ionicons.json'
import type community from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/MaterialCommunityIcons.json'
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'
import { usePalette } from './theme'

export type IconName = keyof typeof ionicons
export type MciName = keyof typeof community

/** Seven thousand names, of which the first screen needs none. */
const communityCodes = () =>
  require('@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/MaterialCommunityIcons.json') as typeof community

export interface GlyphProps {
  name?: IconName
  /** A name of the Material Design Icons community set; it wins over `name`. */
  mci?: MciName
  style?: StyleProp<TextStyle>
  size?: number
  color?: string
}

/** An icon. What it means is always said beside it, so screen readers pass it over. */
export function Glyph({ name = 'ellipse', mci, style, size, color }: GlyphProps) {
  const palette = usePalette()
  // not through the package's component: it makes a set ready, with its thousands of names, for every start
  const code: number | undefined = mci ? communityCodes()[mci] : ionicons[name]
  return (
    <Text
      aria-hidden
      importantForAccessibility="no"
      selectable={false}
      allowFontScaling={false}
      style={[
        { color: palette.text, fontSize: 16 },
        style,
        color !== undefined && { color },
        size !== undefined && { fontSize: size },
        mci ? styles.community : styles.ionicons,
        name === 'send' && isRTLLanguage(currentLanguage()) && styles.mirrored, // it flies the way one writes
      ]}
    >
      {code === undefined ? '?' : String.fromCodePoint(code)}
    </Text>
  )
}

const face = (fontFamily: string) => ({ fontFamily, fontStyle: 'normal', fontWeight: 'normal' }) as const

const styles = StyleSheet.create({
  community: face('MaterialCommunityIcons'),
  ionicons: face('Ionicons'),
  mirrored: { transform: [{ scaleX: -1 }] },
})
