import { onAppState } from '../platform/appState'
import { openAppSettings } from '../platform/links'
import { locationPermission, requestLocationPermission } from '../platform/location'
import type { Stop } from '../platform/once'
import { trackPermission } from '../services/api'
import { createBus } from '../services/bus'
import { shouldRequestAfterPrimer } from './primerQueue'

/** `once`: explained first, and a single time until the app starts anew. `always`: the user has just asked for it. */
export type PromptMode = 'never' | 'once' | 'always'

let question: Promise<boolean> | null = null
let systemQuestion: Promise<boolean> | null = null

const allowed = createBus<[]>()

/** Tells when the user may have allowed it: here, or in the system's settings, from which they come back. */
export function onLocationAllowed(look: () => void): Stop {
  const stops = [
    allowed.on(look),
    onAppState(state => {
      if (state === 'active') look()
    }),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}

async function ask(mode: 'once' | 'always'): Promise<boolean> {
  const explained =
    mode === 'always' || (await shouldRequestAfterPrimer('location', { granted: false, canAskAgain: true }))
  return explained && askSystem()
}

/** Once for all who ask meanwhile: it would ask again after a no, and take the second one for good. */
function askSystem(): Promise<boolean> {
  const asking = async () => {
    const { granted } = await requestLocationPermission()
    trackPermission('location', granted)
    if (granted) allowed.emit()
    return granted
  }
  systemQuestion ??= asking().finally(() => {
    systemQuestion = null
  })
  return systemQuestion
}

export async function locationGranted(mode: PromptMode): Promise<boolean> {
  const { granted, canAskAgain } = await locationPermission()
  if (granted || mode === 'never' || !canAskAgain) return granted
  if (mode === 'always' || !question) {
    question = ask(mode)
    return question
  }
  await question.catch(() => undefined) // it may still be on the screen
  return (await locationPermission()).granted
}

/** The user wants it now: the system asks or, where it no longer does, its settings open. Never fails. */
export async function turnOnLocation(): Promise<void> {
  try {
    const { granted, canAskAgain } = await locationPermission()
    if (granted || canAskAgain) await locationGranted('always')
    else await openAppSettings()
  } catch {
    // the button is still there
  }
}
