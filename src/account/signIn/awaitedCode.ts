import { isWithin } from '../../services/isWithin'
import { keepText, keptText } from '../../services/keptTexts'
import { parseJson } from '../../services/parseJson'

const STORAGE_KEY = 'mevra.awaitedCode'
/** For so long the server takes a code. */
const GOOD_MS = 10 * 60_000

/**
 * Whose code is being waited for, while its screen is open: the system may end the app as the user reads the e-mail in
 * another one. Null: nobody's any more.
 */
export function awaitCode(email: string | null): void {
  keepText(STORAGE_KEY, email && JSON.stringify({ email, at: Date.now() }))
}

/** The address of an earlier run of the app; null: it waited for none, or too long ago. */
export async function awaitedCode(): Promise<string | null> {
  const { email, at } = Object(parseJson((await keptText(STORAGE_KEY)) ?? ''))
  return typeof email === 'string' && isWithin(GOOD_MS, at, Date.now()) ? email : null
}
