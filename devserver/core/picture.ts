import { crc32, deflateSync } from 'node:zlib'
import type { Call } from './http'
import { refuse } from './refusal.ts'

const MAX_PX = 10_000
const MAX_BYTES = 10_000_000

export interface Picture {
  type: 'image/jpeg' | 'image/png' | 'image/webp' | 'image/gif'
  width: number
  height: number
  animated: boolean
}

function png(data: Buffer): Picture | null {
  if (data.length < 33 || !data.includes('IEND')) return null
  const animated = data.includes('acTL')
  return { type: 'image/png', width: data.readUInt32BE(16), height: data.readUInt32BE(20), animated }
}

function jpeg(data: Buffer): Picture | null {
  if (data.lastIndexOf(Buffer.of(0xff, 0xd9)) < 0) return null
  for (let at = 2; at + 9 < data.length && data[at] === 0xff; at += 2 + data.readUInt16BE(at + 2)) {
    const marker = data[at + 1]!
    // the frame's header; three markers of that range mean something else
    if (marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)) {
      const [height, width] = [data.readUInt16BE(at + 5), data.readUInt16BE(at + 7)]
      return { type: 'image/jpeg', width, height, animated: false }
    }
  }
  return null
}

function webp(data: Buffer): Picture | null {
  if (data.length < 30 || data.readUInt32LE(4) + 8 > data.length) return null
  const kind = data.toString('latin1', 12, 16)
  if (kind === 'VP8X') {
    const [width, height] = [data.readUIntLE(24, 3) + 1, data.readUIntLE(27, 3) + 1]
    return { type: 'image/webp', width, height, animated: (data[20]! & 2) !== 0 }
  }
  if (kind === 'VP8L') {
    const bits = data.readUInt32LE(21)
    const [width, height] = [(bits & 0x3fff) + 1, ((bits >> 14) & 0x3fff) + 1]
    return { type: 'image/webp', width, height, animated: false }
  }
  const [width, height] = [data.readUInt16LE(26) & 0x3fff, data.readUInt16LE(28) & 0x3fff]
  return { type: 'image/webp', width, height, animated: false }
}

/** What an uploaded picture is, by its content. Null: broken; undefined: no picture that we know. */
export function inspectPicture(data: Buffer): Picture | null | undefined {
  const start = data.toString('latin1', 0, 12)
  if (start.startsWith('\x89PNG')) return png(data)
  if (start.startsWith('\xff\xd8')) return jpeg(data)
  if (start.startsWith('RIFF') && start.endsWith('WEBP')) return webp(data)
  if (!start.startsWith('GIF8') || data.length < 13) return undefined
  const [width, height] = [data.readUInt16LE(6), data.readUInt16LE(8)]
  return { type: 'image/gif', width, height, animated: data.includes('NETSCAPE2.0') }
}

/** The photo that was sent, or the reason against it. */
export function readPhoto(parts: Call['parts'], name: string): Picture & { data: Buffer } {
  const sent = parts[name]
  if (!sent || typeof sent === 'string') refuse('validation_error', { details: { [name]: 'missing' } })
  if (sent.data.length > MAX_BYTES) refuse('file_too_large')
  const picture = inspectPicture(sent.data)
  const reason =
    picture === undefined
      ? 'unsupported_type'
      : picture === null
        ? 'corrupt'
        : picture.animated
          ? 'animated'
          : picture.type === 'image/gif'
            ? 'unsupported_type'
            : Math.max(picture.width, picture.height) > MAX_PX
              ? 'too_large_dimensions'
              : null
  if (reason) refuse('media_rejected', { reason })
  return { ...picture!, data: sent.data }
}

/** A picture of one colour, where only its being there matters. */
export function plainPng(width: number, height: number, color: [number, number, number]): Buffer {
  const chunk = (name: string, content: Buffer) => {
    const body = Buffer.concat([Buffer.from(name), content])
    const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(content.length)
    sum.writeUInt32BE(crc32(body))
    return Buffer.concat([length, body, sum])
  }
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(height, 4)
  head.set([8, 2], 8) // 8 bits of red, green and blue
  const row = Buffer.concat([Buffer.alloc(1), Buffer.alloc(width * 3, Buffer.from(color))])
  const rows = Buffer.concat(Array.from({ length: height }, () => row))
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}
