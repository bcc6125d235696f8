import { loadFileSystem } from '../platform/files'
import { toJpeg } from '../platform/images'
import { pick, requestPickPermission } from '../platform/mediaPicker'
import { planAvatar } from './avatarPlan'

const JPEG_QUALITY = 0.85

/** A photo ready for upload, in a file that whoever holds it deletes. */
export interface PreparedAvatar {
  uri: string
  mimeType: 'image/jpeg'
  fileName: 'avatar.jpg'
}

export type AvatarSource = 'library' | 'camera'
export type AvatarPick = { status: 'picked'; image: PreparedAvatar } | { status: 'cancelled' | 'denied' }

export async function pickAvatarImage(source: AvatarSource = 'library'): Promise<AvatarPick> {
  const { granted } = await requestPickPermission(source)
  if (!granted) return { status: 'denied' }
  const asset = await pick({ source, crop: [1, 1], facing: 'front' })
  if (!asset) return { status: 'cancelled' }
  try {
    const { uri } = await toJpeg(asset.uri, planAvatar(asset.width, asset.height), JPEG_QUALITY)
    return { status: 'picked', image: { uri, mimeType: 'image/jpeg', fileName: 'avatar.jpg' } }
  } finally {
    remove(asset.uri) // the picker's copy, in full size
  }
}

export function deletePreparedAvatar({ uri }: PreparedAvatar): void {
  remove(uri)
}

function remove(uri: string): void {
  try {
    loadFileSystem()?.remove(uri)
  } catch {} // the system empties the cache when it needs the room
}
