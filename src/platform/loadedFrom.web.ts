import type { LoadedFrom } from './loadedFrom'

export const loadedFrom: LoadedFrom = {
  page: { origin: location.origin, hostname: location.hostname },
  devHostUri: null,
}
