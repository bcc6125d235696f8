/** What a server or a storage gave; null when it is nothing, or not JSON. */
export function parseJson(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

/** The one record in which null says more than nothing: a proposed change that takes the destination away. */
const MEANS_NULL = 'proposal'

/**
 * The server leaves out what it doesn't know or says null, as it likes. For the app it is left out either way, so that
 * defaults hold for both. Places in a list count, and stay. Changes `value` itself.
 */
export function withoutNulls<Value>(value: Value): Value {
  if (typeof value !== 'object' || value === null) return value
  const fields = value as Record<string, unknown>
  for (const name of Object.keys(fields)) {
    if (fields[name] !== null) {
      if (name !== MEANS_NULL) withoutNulls(fields[name])
    } else if (!Array.isArray(value)) {
      fields[name] = undefined // deleting it would make every later look at the record slower
    }
  }
  return value
}
