import { device } from './device'
import { hasNative } from './native'
import { once, type Permission } from './once'
import { askInTurn } from './question'

export type Kind = 'photo' | 'video'
export interface LibraryAsset {
  id: string
  kind: Kind
  /** An address that image views show. */
  thumbnail: string
  /** 0: the library doesn't know. */
  width: number
  height: number
  durationMs: number | null
  fileName: string | null
}
export interface Page {
  assets: LibraryAsset[]
  cursor: string | null
  more: boolean
}
export interface LibraryPermission extends Permission {
  /** The user has allowed only some of them. */
  limited: boolean
}
export interface MediaLibrary {
  permission(kinds: Kind[]): Promise<LibraryPermission>
  requestPermission(kinds: Kind[]): Promise<LibraryPermission>
  /** Newest first. What comes into the library meanwhile moves the rest: a page may repeat the end of the last one. */
  list(options: { first: number; after: string | null; kinds: Kind[] }): Promise<Page>
  localFile(id: string): Promise<string>
  /** Lets the user allow more of them. */
  chooseMore(kinds: Kind[]): Promise<void>
  save(uri: string): Promise<void>
}

/** Up to Android 10 the library is a folder, and writing there needs a permission. */
const WRITES_FREELY = 30

export const loadMediaLibrary = once<MediaLibrary>(() => {
  if (!hasNative('ExpoMediaLibraryNext')) return null
  const M = require('expo-media-library') as typeof import('expo-media-library')

  const permissionOf = (reply: Awaited<ReturnType<typeof M.getPermissionsAsync>>): LibraryPermission => ({
    granted: reply.granted,
    canAskAgain: reply.canAskAgain,
    limited: reply.accessPrivileges === 'limited',
  })

  return {
    permission: async kinds => permissionOf(await M.getPermissionsAsync(false, kinds)),
    requestPermission: async kinds =>
      permissionOf(await askInTurn(() => M.requestPermissionsAsync(false, kinds))),
    async list({ first, after, kinds }) {
      const start = Number(after ?? 0)
      const types = kinds.map(kind => (kind === 'video' ? M.MediaType.VIDEO : M.MediaType.IMAGE))
      const found = await new M.Query()
        .within(M.AssetField.MEDIA_TYPE, types)
        .orderBy({ key: M.AssetField.CREATION_TIME, ascending: false })
        .orderBy({ key: M.AssetField.MODIFICATION_TIME, ascending: false }) // many pictures don't say when they were taken
        .limit(first)
        .offset(start)
        .exeForMetadata()
      const assets = found.map(
        ({ id, mediaType, width, height, duration, filename }): LibraryAsset => ({
          id,
          kind: mediaType === M.MediaType.VIDEO ? 'video' : 'photo',
          thumbnail: id,
          width: width ?? 0,
          height: height ?? 0,
          durationMs: duration,
          fileName: filename,
        }),
      )
      return { assets, cursor: String(start + found.length), more: found.length === first }
    },
    localFile: id => new M.Asset(id).getUri(),
    chooseMore: kinds => askInTurn(() => M.presentPermissionsPicker(kinds)),
    async save(uri) {
      if ((device.apiLevel ?? WRITES_FREELY) < WRITES_FREELY) {
        await askInTurn(() => M.requestPermissionsAsync(true))
      }
      await M.Asset.create(uri)
    },
  }
})
