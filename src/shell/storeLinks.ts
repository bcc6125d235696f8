import { buildSettings } from '../services/buildSettings'

export interface StoreLinks {
  /** Opens the store's own app. */
  primary: string
  fallback: string
}

export function storeLinks(
  platform: string,
  { androidPackage }: { androidPackage: string | null; iosAppStoreId?: string | null },
): StoreLinks | null {
  if (platform !== 'android' || !androidPackage || !/^[a-z][\w.]+$/i.test(androidPackage)) return null
  return {
    primary: `market://details?id=${androidPackage}`,
    fallback: `${buildSettings.storeUrl}/store/apps/details?id=${androidPackage}`,
  }
}
