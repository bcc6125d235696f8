export interface Film {
  type: 'video/mp4' | 'video/webm'
  width: number
  height: number
  durationMs: number
}

/** What an uploaded video is, by its content; null: no video that we know. */
export function inspectVideo(data: Buffer): Film | null {
  try {
    if (data.toString('latin1', 4, 8) === 'ftyp') return mp4(data)
    if (data.readUInt32BE(0) === 0x1a45dfa3) return webm(data)
  } catch {} // it ends too early
  return null
}

function mp4(data: Buffer): Film | null {
  const film: Film = { type: 'video/mp4', width: 0, height: 0, durationMs: 0 }
  for (let at = 0; at + 8 <= data.length; ) {
    const size = data.readUInt32BE(at)
    const name = data.toString('latin1', at + 4, at + 8)
    const inside = at + 8
    if (name === 'moov' || name === 'trak') {
      at = inside // its parts follow
      continue
    }
    const long = data[inside] === 1 // the second version of a part, with longer times
    if (name === 'mvhd') {
      const scale = data.readUInt32BE(inside + (long ? 20 : 12))
      const length = long ? Number(data.readBigUInt64BE(inside + 24)) : data.readUInt32BE(inside + 16)
      film.durationMs = Math.round((length / scale) * 1000)
    }
    if (name === 'tkhd') {
      const matrix = inside + (long ? 52 : 40)
      const [width, height] = [data.readUInt16BE(matrix + 36), data.readUInt16BE(matrix + 40)]
      const isTurned = data.readInt32BE(matrix) === 0
      if (width > 0) Object.assign(film, isTurned ? { width: height, height: width } : { width, height })
    }
    at += size === 1 ? Number(data.readBigUInt64BE(inside)) : size || data.length
  }
  return film.width > 0 ? film : null
}

const WEBM = {
  /** Segment, info, tracks, track, video, cluster, group of blocks: their parts follow. */
  parents: new Set([0x18538067, 0x1549a966, 0x1654ae6b, 0xae, 0xe0, 0x1f43b675, 0xa0]),
  scale: 0x2ad7b1,
  length: 0x4489,
  width: 0xb0,
  height: 0xba,
  clusterTime: 0xe7,
  blocks: new Set([0xa3, 0xa1]),
}

function webm(data: Buffer): Film | null {
  const film: Film = { type: 'video/webm', width: 0, height: 0, durationMs: 0 }
  let ticksPerMs = 1
  let cluster = 0
  let told = 0
  let last = 0
  for (let at = 0; at + 2 <= data.length; ) {
    const idBytes = Math.clz32(data[at]!) - 23
    const sizeBytes = Math.clz32(data[at + idBytes]!) - 23
    const inside = at + idBytes + sizeBytes
    if (idBytes > 4 || sizeBytes > 8 || inside > data.length) break
    const id = data.readUIntBE(at, idBytes)
    if (WEBM.parents.has(id)) {
      at = inside // a browser that records doesn't know their size yet
      continue
    }
    let size = data[at + idBytes]! & (0xff >> sizeBytes)
    for (let i = 1; i < sizeBytes; i++) size = size * 256 + data[at + idBytes + i]!
    const number = () => data.readUIntBE(inside, size)
    if (id === WEBM.scale) ticksPerMs = 1e6 / number()
    if (id === WEBM.length) told = size === 4 ? data.readFloatBE(inside) : data.readDoubleBE(inside)
    if (id === WEBM.width) film.width = number()
    if (id === WEBM.height) film.height = number()
    if (id === WEBM.clusterTime) cluster = number()
    if (WEBM.blocks.has(id)) last = Math.max(last, cluster + data.readInt16BE(inside + 1)) // after the track's number
    at = inside + size
  }
  film.durationMs = Math.round((told || last) / ticksPerMs)
  return film.width > 0 ? film : null
}

/** A video without pictures, where only its length and size matter. */
export function emptyMp4(width: number, height: number, durationMs: number): Buffer {
  const box = (name: string, content: Buffer) => {
    const size = Buffer.alloc(4)
    size.writeUInt32BE(content.length + 8)
    return Buffer.concat([size, Buffer.from(name), content])
  }
  const movie = Buffer.alloc(100)
  movie.writeUInt32BE(1000, 12)
  movie.writeUInt32BE(durationMs, 16)
  const track = Buffer.alloc(84)
  track.writeUInt32BE(0x10000, 40) // not turned
  track.writeUInt16BE(width, 76)
  track.writeUInt16BE(height, 80)
  const moov = Buffer.concat([box('mvhd', movie), box('trak', box('tkhd', track))])
  return Buffer.concat([box('ftyp', Buffer.from('isom\0\0\0\0')), box('moov', moov)])
}
