import { keepBlob } from './blobs'
import { askGrant, grantOf, lacks, record, settingsOf } from './hook'
import type { LibraryPermission, MediaLibrary } from './mediaLibrary'
import { once, type Permission } from './once'

const withLimit = (permission: Permission): LibraryPermission => ({
  ...permission,
  limited: permission.granted && settingsOf('mediaLibrary').limited,
})

/** A browser has none: a test fills it. */
export const loadMediaLibrary = once<MediaLibrary>(() => {
  if (lacks('mediaLibrary')) return null
  return {
    permission: async () => withLimit(grantOf('mediaLibrary', 'permission')),
    requestPermission: async () => withLimit(askGrant('mediaLibrary', 'permission')),
    async list({ first, after, kinds }) {
      const start = Number(after ?? 0)
      const all = settingsOf('mediaLibrary').assets.filter(({ kind }) => kinds.includes(kind))
      const assets = all.slice(start, start + first)
      return { assets, cursor: String(start + assets.length), more: start + first < all.length }
    },
    async localFile(id) {
      const asset = settingsOf('mediaLibrary').assets.find(one => one.id === id)
      if (!asset) throw new Error('there is no such file')
      return keepBlob(await (await fetch(asset.file ?? asset.thumbnail)).blob())
    },
    chooseMore: async kinds => record('mediaLibrary', 'chooseMore', kinds),
    save: async uri => record('mediaLibrary', 'save', uri),
  }
})
