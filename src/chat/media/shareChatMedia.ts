import { loadFileSystem } from '../../platform/files'
import { toJpeg } from '../../platform/images'
import { loadMediaLibrary } from '../../platform/mediaLibrary'
import { loadSharing } from '../../platform/share'
import { chatMediaSource } from '../../services/media'
import type { MessageMedia } from '../../services/records/chat'
import type { Id } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'

/** The app that was chosen may still be reading the file. */
export const COPY_LIFETIME_MS = 10 * 60_000
const PREFIX = 'mevra-share-'
const JPEG_QUALITY = 0.92

/** `shared`: the system's window was opened, and shows by itself what became of it. */
export type ShareResult = 'saved' | 'shared' | 'failed'

const copyName = (messageId: Id, ending: string) => `${PREFIX}${Date.now()}-${messageId}.${ending}`

/** Whether a file is a copy that nobody needs any more: their names tell when they were made. */
export function isOldCopy(name: string, now: number): boolean {
  if (!name.startsWith(PREFIX)) return false
  const [madeAt] = name.slice(PREFIX.length).split('-')
  return !(madeAt && now - Number(madeAt) <= COPY_LIFETIME_MS)
}

/** A photo or video of the chat, saved to the phone or handed to another app. Never rejects. */
export async function shareChatMedia(
  roomId: Id,
  messageId: Id,
  kind: MessageMedia['kind'],
  mode: 'save' | 'share',
): Promise<ShareResult> {
  const isMine = sessionGuard()
  const isVideo = kind === 'video'
  try {
    const uri = await localCopy(roomId, messageId, isVideo)
    if (!isMine()) return 'failed' // the phone is somebody else's now
    const library = mode === 'save' ? loadMediaLibrary() : null
    if (
      library &&
      (await library.save(uri).then(
        () => true,
        () => false,
      ))
    )
      return 'saved'
    const sharing = loadSharing()
    if (!(await sharing?.isAvailable())) return 'failed'
    await sharing?.share(uri, isVideo ? 'video/mp4' : 'image/jpeg')
    return 'shared'
  } catch {
    return 'failed'
  }
}

async function localCopy(roomId: Id, messageId: Id, isVideo: boolean): Promise<string> {
  const files = loadFileSystem()
  if (!files) throw new Error('no files on this phone')
  try {
    for (const { name, uri } of files.list()) if (isOldCopy(name, Date.now())) files.remove(uri)
  } catch {} // the next one takes them
  const { uri, headers } = await chatMediaSource(roomId, messageId)
  const loaded = await files.download(uri, headers, copyName(messageId, isVideo ? 'mp4' : 'webp'))
  if (isVideo) return loaded
  try {
    const jpeg = await toJpeg(loaded, {}, JPEG_QUALITY) // not every app takes what the server keeps
    return files.move(jpeg.uri, copyName(messageId, 'jpg'))
  } finally {
    files.remove(loaded)
  }
}
