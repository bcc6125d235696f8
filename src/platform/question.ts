let last: Promise<unknown> = Promise.resolve()

/**
 * Asks for a permission once the question before it is answered. Android refuses a second one meanwhile, and the answer
 * to the first is lost. Expo's packages wait for each other, but not for React Native, which asks for Bluetooth.
 */
export function askInTurn<T>(ask: () => Promise<T>): Promise<T> {
  const answer = last.then(() => ask())
  last = answer.catch(() => undefined)
  return answer
}
