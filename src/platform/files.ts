import { checkedName } from './fileName'
import { hasNative } from './native'
import { once } from './once'

/** Files in the cache directory, which the system may empty at any time. */
export interface CacheFiles {
  uriOf(name: string): string
  /** What lies directly in it; no directories. */
  list(): { name: string; uri: string }[]
  /** In bytes; null: not there. */
  size(uri: string): number | null
  /** A missing file is no error. */
  remove(uri: string): void
  /** Replaces a file of that name and gives the new address. */
  move(uri: string, name: string): string
  /** Replaces a file of that name. Rejects on a status that is no success, and then leaves nothing behind. */
  download(url: string, headers: Record<string, string>, name: string): Promise<string>
  /** Deletes what camera, pickers, converter, recorder and sharing left, when it is older than that; 0: all of it. */
  sweepMedia(olderThanMs: number): void
}

/** Of the packages, by the names that they give their folders in the cache. */
const MEDIA_FOLDERS = ['Audio', 'Camera', 'ImageManipulator', 'ImagePicker']
/** In the cache itself lie the recordings of speech recognition, and what the app has shared. */
const LOOSE = /^(recording_\d+\.wav|temp_[\w-]+\.pcm|mevra-.+)$/

export const loadFileSystem = once<CacheFiles>(() => {
  if (!hasNative('FileSystem')) return null
  const { Directory, File, Paths } = require('expo-file-system') as typeof import('expo-file-system')
  const inCache = (name: string) => new File(Paths.cache, checkedName(name))

  function remove(uri: string): void {
    const file = new File(uri)
    if (file.exists) file.delete()
  }

  return {
    uriOf: name => inCache(name).uri,
    list: () =>
      Paths.cache
        .list()
        .filter(entry => entry instanceof File)
        .map(({ name, uri }) => ({ name, uri })),
    size(uri) {
      const file = new File(uri)
      return file.exists ? file.size : null
    },
    remove,
    move(uri, name) {
      const target = inCache(name)
      new File(uri).moveSync(target, { overwrite: true })
      return target.uri
    },
    async download(url, headers, name) {
      const target = inCache(name)
      try {
        await File.downloadFileAsync(url, target, { headers, idempotent: true })
        return target.uri
      } catch (error) {
        remove(target.uri) // half a file, when the connection broke
        throw error
      }
    },
    sweepMedia(olderThanMs) {
      const folders = MEDIA_FOLDERS.map(name => new Directory(Paths.cache, name)).filter(
        ({ exists }) => exists,
      )
      const loose = Paths.cache.list().filter(({ name }) => LOOSE.test(name))
      for (const entry of [...folders.flatMap(folder => folder.list()), ...loose]) {
        const isOld = !(entry instanceof File) || Date.now() - (entry.modificationTime ?? 0) >= olderThanMs
        try {
          if (isOld) entry.delete()
        } catch {} // one that is in use keeps none of the others
      }
    },
  }
})
