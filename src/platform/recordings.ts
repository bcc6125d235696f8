import { firstPart } from './wav'

/**
 * Cuts what was recorded after its time: when speech recognition is told to stop, it leaves the microphone open until
 * it has understood the last words. Gives the address of what is left.
 */
export async function cutRecording(uri: string, ms: number): Promise<string> {
  const { File } = require('expo-file-system') as typeof import('expo-file-system')
  const file = new File(uri)
  const whole = await file.bytes()
  const part = firstPart(whole, ms)
  if (part !== whole) await file.write(part)
  return uri
}
