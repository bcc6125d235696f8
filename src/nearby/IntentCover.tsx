import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { RemoteImage } from '../platform/remote'
import { intentCoverSource, type MediaSource } from '../services/media'
import type { Id } from '../services/records/common'

export interface IntentCoverProps {
  intentId: Id
  /** Read aloud. */
  label: string
}

/** The photo that the host has chosen; nothing until it is there, nor when it can't be loaded. */
export function IntentCover(props: IntentCoverProps) {
  return <Cover key={props.intentId} {...props} />
}

function Cover({ intentId, label }: IntentCoverProps) {
  const [source, setSource] = useState<MediaSource | null>(null)
  useEffect(() => {
    let here = true
    intentCoverSource(intentId).then(
      found => {
        if (here) setSource(found)
      },
      () => undefined,
    )
    return () => {
      here = false
    }
  }, [intentId])
  if (!source) return null
  return (
    <RemoteImage
      source={source}
      fit="cover"
      label={label}
      fadeMs={150}
      style={styles.cover}
      onError={() => setSource(null)}
    />
  )
}

const styles = StyleSheet.create({
  cover: { aspectRatio: 16 / 9, borderRadius: 12, width: '100%' },
})
