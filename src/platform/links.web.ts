import { record, settingsOf } from './hook'

export async function openUrl(url: string): Promise<void> {
  record('links', 'open', url)
  const { protocol } = new URL(url)
  if (!settingsOf('links').opens.includes(protocol.slice(0, -1))) throw new Error(`no app opens ${protocol}`)
  // calls, messages and other apps are the phone's
  if (protocol === 'https:' || protocol === 'http:') window.open(url, '_blank', 'noopener')
  else alert(decodeURIComponent(url))
}

export async function openAppSettings(): Promise<void> {
  record('links', 'settings')
}
