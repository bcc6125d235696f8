import { requireOptionalNativeModule } from 'expo'
import { TurboModuleRegistry } from 'react-native'

/** A native module by name; null when this build has none. */
export function loadNative<T>(name: string): T | null {
  try {
    return requireOptionalNativeModule<T>(name) ?? (TurboModuleRegistry.get(name) as T | null) ?? null
  } catch {
    return null // one that fails while it starts is as good as missing
  }
}

export function hasNative(name: string): boolean {
  return loadNative(name) !== null
}
