import { useEffect, useRef, useState } from 'react'
import { View, type ViewStyle } from 'react-native'
import { openSource } from './openSource'
import type { RemoteImageProps } from './remote'
import { useSteadySource } from './steadySource'

export function RemoteImage({ source, fit, style, label, fadeMs = 0, onError }: RemoteImageProps) {
  const steady = useSteadySource(source)
  const [address, setAddress] = useState<string>()
  const [shown, setShown] = useState(false)
  const failed = useRef(onError)
  useEffect(() => {
    failed.current = onError
  })
  useEffect(() => {
    const close = openSource(steady.source, setAddress, () => failed.current?.())
    return () => {
      close()
      setAddress(undefined)
      setShown(false)
    }
  }, [steady.source])

  return (
    <View style={[style as ViewStyle, { overflow: 'hidden' }]}>
      {address && (
        <img
          src={address}
          alt={label ?? ''}
          draggable={false}
          onLoad={() => {
            setShown(true)
            steady.loaded()
          }}
          onError={onError}
          style={{
            position: 'absolute',
            inset: 0,
            width: '100%',
            height: '100%',
            objectFit: fit,
            opacity: shown ? 1 : 0,
            transition: `opacity ${fadeMs}ms`,
          }}
        />
      )}
    </View>
  )
}

/** Nothing to forget: a picture is freed with its view. */
export async function clearImages(): Promise<void> {}
