import { locationPermission, requestLocationPermission } from '../platform/location'
import { trackPermission } from '../services/api'
import { shouldRequestAfterPrimer } from './primerQueue'

/** `once`: explained first, and a single time until the app starts anew. `always`: the user has just asked for it. */
export type PromptMode = 'never' | 'once' | 'always'

let question: Promise<boolean> | null = null

async function ask(mode: 'once' | 'always'): Promise<boolean> {
  const explained =
    mode === 'always' || (await shouldRequestAfterPrimer('location', { granted: false, canAskAgain: true }))
  if (!explained) return false
  const { granted } = await requestLocationPermission()
  trackPermission('location', granted)
  return granted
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
