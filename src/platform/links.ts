import { Linking } from 'react-native'

/**
 * Rejects when no app opens it: try the next address. Asking first would be no use, since Android denies apps that
 * the manifest doesn't list.
 */
export async function openUrl(url: string): Promise<void> {
  await Linking.openURL(url)
}

export function openAppSettings(): Promise<void> {
  return Linking.openSettings()
}
