const HEADER_BYTES = 44
/** One channel of 16,000 Hz and 16 bit, as the recognition of speech records. */
const BYTES_PER_MS = 32

/** The first part of a recording; the whole one when it isn't any longer. */
export function firstPart(wav: Uint8Array, ms: number): Uint8Array {
  const size = HEADER_BYTES + 2 * Math.floor((ms * BYTES_PER_MS) / 2)
  if (wav.length <= size) return wav
  const part = wav.slice(0, size)
  const header = new DataView(part.buffer)
  header.setUint32(4, size - 8, true)
  header.setUint32(40, size - HEADER_BYTES, true)
  return part
}
