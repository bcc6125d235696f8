import { hasNative } from './native'
import { once } from './once'

/** Not at the top: a build without the native part must still start. */
const load = () => require('expo-crypto') as typeof import('expo-crypto')

export function randomBytes(count: number): Uint8Array {
  // the package's own `getRandomBytes` takes Math.random in development builds
  return load().getRandomValues(new Uint8Array(count))
}

export function randomUuid(): string {
  return load().randomUUID()
}

/** SHA-256 of the text in UTF-8, as 64 hex digits. */
export const loadDigest = once<(text: string) => Promise<string>>(() => {
  if (!hasNative('ExpoCrypto')) return null
  const { CryptoDigestAlgorithm, digestStringAsync } = load()
  return text => digestStringAsync(CryptoDigestAlgorithm.SHA256, text)
})
