/** Runs in the phone's engine: starts the app, and prints how long its first screen takes. */
import { startPhone } from '../../journeys/phone/phone.ts'
import type { Given } from './engine.ts'

declare const given: Given
declare const print: (text: string) => void
declare const quit: () => void

const { until, ...kept } = given
const began = Date.now()
const phone = startPhone({ script: '', server: '', ...kept })

function look(): void {
  const [error] = phone.errors as Error[]
  if (!error && !phone.texts().includes(until)) return void setTimeout(look)
  print(error ? `${error.stack ?? error}` : `took ${Date.now() - began}`)
  quit()
}
look()
