import { useState } from 'react'
import type { RemoteSource } from './remote'

const token = (source: RemoteSource) => JSON.stringify(source.headers)

/**
 * The source a picture is to be loaded from. Parents hand over a new object with every redraw, and a new
 * token every few minutes: neither is a reason to load again what is on the screen. A picture that is not
 * there yet gets the new token, since the old one may be why it failed.
 */
export function useSteadySource(source: RemoteSource): { source: RemoteSource; loaded(): void } {
  const [used, setUsed] = useState(source)
  const [loaded, setLoaded] = useState(false)
  const other = used.uri !== source.uri
  if (other || (!loaded && token(used) !== token(source))) {
    setUsed(source)
    setLoaded(false)
  }
  return { source: used, loaded: () => setLoaded(true) }
}
