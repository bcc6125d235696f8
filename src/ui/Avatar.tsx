import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { RemoteImage } from '../platform/remote'
import { resolveMediaUrl } from '../services/media'
import { Text } from './Text'
import { usePalette } from './theme'

const LOCAL = /^(file|content|blob|data|ph|assets-library):/i

export interface AvatarProps {
  uri?: string | null
  name?: string | null
  size?: number
}

/** In code points: half an emoji would be drawn as a box. */
export function initialOf(name: string | null | undefined): string {
  const [first] = name?.trim() ?? ''
  return first?.toLocaleUpperCase() ?? '?'
}

export function Avatar({ uri, name, size = 88 }: AvatarProps) {
  const palette = usePalette()
  const source = uri && LOCAL.test(uri) ? uri : resolveMediaUrl(uri)
  return (
    <View
      role="img"
      aria-label={name?.trim() || undefined}
      style={[
        styles.disc,
        { backgroundColor: palette.primary, borderRadius: size / 2, height: size, width: size },
      ]}
    >
      <Text
        allowFontScaling={false}
        style={{ color: palette.primaryText, fontSize: 0.4 * size, fontWeight: '700' }}
        aria-hidden
      >
        {initialOf(name)}
      </Text>
      {source ? <Picture key={source} uri={source} /> : null}
    </View>
  )
}

/** Gone for good when it can't be loaded: the initial is seen again. */
function Picture({ uri }: { uri: string }) {
  const [failed, setFailed] = useState(false)
  if (failed) return null
  return (
    <RemoteImage
      source={{ uri }}
      fit="cover"
      fadeMs={150}
      style={StyleSheet.absoluteFill}
      onError={() => setFailed(true)}
    />
  )
}

const styles = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
})
