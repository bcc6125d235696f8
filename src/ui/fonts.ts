import { loadFonts } from '../platform/fonts'

let ready = false

export function fontsReady(): boolean {
  return ready
}

export async function loadAppFonts(): Promise<void> {
  try {
    await loadFonts()
    ready = true
  } catch (error) {
    console.warn('[fonts] Rubik failed to load; using the system font', error)
  }
}
