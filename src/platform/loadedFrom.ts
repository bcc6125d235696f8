import Constants from 'expo-constants'

/** Where this app came from, as far as that tells where a server may be found during development. */
export interface LoadedFrom {
  /** The page's address, in a browser. */
  page: { origin: string; hostname: string } | null
  /** Host and port of the machine that a development build gets its code from. */
  devHostUri: string | null
}

export const loadedFrom: LoadedFrom = { page: null, devHostUri: Constants.expoConfig?.hostUri ?? null }
