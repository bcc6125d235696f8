import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { RemoteImage } from '../platform/remote'
import { resolveMediaUrl } from '../services/media'
import { Text } from './Text'
import { usePalette } from './theme'

const LOCAL = /^(file|content|blob|data|ph|assets-library):/i
/** A round edge is drawn half transparent: a disc as large as the photo above it would shine through as a thin ring. */
const BEHIND = 1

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
  const source = (uri && LOCAL.test(uri) ? uri : resolveMediaUrl(uri)) || null
  const [picture, setPicture] = useState({ source, failed: false })
  if (picture.source !== source) setPicture({ source, failed: false })
  const shown = picture.failed ? null : source // gone for good when it can't be loaded
  return (
    <View
      role="img"
      aria-label={name?.trim() || undefined}
      importantForAccessibility="no" // a phone would stop at the face, and again at the name beside it
      style={[styles.face, { borderRadius: size / 2, height: size, width: size }]}
    >
      <View
        style={[
          styles.disc,
          { backgroundColor: palette.primary, borderRadius: size / 2, inset: shown ? BEHIND : 0 },
        ]}
      >
        <Text
          allowFontScaling={false}
          style={{ color: palette.primaryText, fontSize: 0.4 * size, fontWeight: '700' }}
          aria-hidden
        >
          {initialOf(name)}
        </Text>
      </View>
      {shown ? (
        <RemoteImage
          key={shown}
          source={{ uri: shown }}
          fit="cover"
          fadeMs={150}
          style={StyleSheet.absoluteFill}
          onError={() => setPicture({ source: shown, failed: true })}
        />
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center', position: 'absolute' },
  face: { overflow: 'hidden' },
})
