import { randomBytes } from '../platform/crypto'
import { device } from '../platform/device'
import { storage } from '../platform/storage'

export const INSTALL_ID_KEY = 'mevra.installId'
export const DEVICE_NAME_MAX = 60

let installId: string | null = null

export function isInstallId(text: string | null): text is string {
  return text !== null && /^[A-Za-z0-9-]{16,64}$/.test(text)
}

function sixteenBytes(): Uint8Array {
  try {
    return randomBytes(16)
  } catch {
    return Uint8Array.from({ length: 16 }, () => Math.floor(Math.random() * 256))
  }
}

export function newInstallId(): string {
  return Array.from(sixteenBytes(), byte => byte.toString(16).padStart(2, '0')).join('')
}

/** Never fails: with a broken storage the id lasts until the app ends. */
export async function loadInstallId(): Promise<void> {
  try {
    const stored = await storage.get(INSTALL_ID_KEY)
    if (isInstallId(stored)) {
      installId = stored
      return
    }
    installId = newInstallId()
    await storage.set(INSTALL_ID_KEY, installId)
  } catch {
    installId ??= newInstallId()
  }
}

/** Empty until the id is loaded. */
export function installIdHeader(): Record<string, string> {
  return installId ? { 'X-Install-Id': installId } : {}
}

/** What the socket adds to its address; empty until the id is loaded. */
export function installIdQuery(): Record<string, string> {
  return installId ? { iid: installId } : {}
}

export function devicePlatform(os: string): 'ios' | 'android' | 'web' | null {
  return os === 'ios' || os === 'android' || os === 'web' ? os : null
}

/** A header can't carry other letters: accents are dropped, other scripts vanish. */
export function asciiHeaderValue(text: unknown, limit = DEVICE_NAME_MAX): string {
  if (typeof text !== 'string') return ''
  return text
    .normalize('NFKD')
    .replace(/\s+/g, ' ')
    .replace(/[^ -~]/g, '')
    .replace(/ +/g, ' ')
    .trim()
    .slice(0, limit)
    .trim()
}

/** "samsung SM-S911B", but "Pixel 8" and "OnePlus 11", which tell their maker themselves. */
export function deviceHeaderName(of: { model: string | null; manufacturer: string | null }): string {
  const model = asciiHeaderValue(of.model)
  const maker = asciiHeaderValue(of.manufacturer)
  if (!model || !maker) return model
  const tellsMaker = model.toLowerCase().includes(maker.toLowerCase()) || /^pixel\b/i.test(model)
  return tellsMaker ? model : asciiHeaderValue(`${maker} ${model}`)
}

let headers: Record<string, string> | undefined

export function deviceHeaders(): Record<string, string> {
  if (headers) return headers
  headers = {}
  const platform = devicePlatform(device.os)
  if (platform) headers['X-Device-Platform'] = platform
  const name = deviceHeaderName(device)
  if (name) headers['X-Device-Name'] = name
  return headers
}
