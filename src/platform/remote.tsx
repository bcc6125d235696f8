import { Image } from 'expo-image'
import type { ImageStyle, StyleProp } from 'react-native'
import { useSteadySource } from './steadySource'

/** A file of the server's, with the headers that open it, or a local one. */
export interface RemoteSource {
  uri: string
  headers?: Record<string, string>
}
export interface RemoteImageProps {
  source: RemoteSource
  fit: 'cover' | 'contain'
  style?: StyleProp<ImageStyle>
  /** For screen readers; without one the picture is decoration. */
  label?: string
  fadeMs?: number
  onError?(): void
}

/** Only what everybody may see goes to the disk. */
const isPublic = ({ uri, headers }: RemoteSource) => !headers && uri.startsWith('http')

export function RemoteImage({ source, fit, style, label, fadeMs, onError }: RemoteImageProps) {
  const steady = useSteadySource(source)
  return (
    <Image
      source={steady.source}
      cachePolicy={isPublic(steady.source) ? 'memory-disk' : 'memory'}
      recyclingKey={steady.source.uri} // or the last picture stays until the next one is there
      contentFit={fit}
      transition={fadeMs}
      style={style}
      accessible={label !== undefined}
      accessibilityRole="image"
      accessibilityLabel={label}
      onLoad={steady.loaded}
      onError={onError && (() => onError())}
    />
  )
}

/** At sign-out: the next user of this phone sees nothing of the last one's. Never rejects. */
export async function clearImages(): Promise<void> {
  await Promise.allSettled([Image.clearMemoryCache(), Image.clearDiskCache()])
}
