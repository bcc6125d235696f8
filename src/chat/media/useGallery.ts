import { useCallback, useEffect, useRef, useState } from 'react'
import { onAppState } from '../../platform/appState'
import {
  type Kind,
  type LibraryAsset,
  type LibraryPermission,
  loadMediaLibrary,
} from '../../platform/mediaLibrary'
import { numberedRuns } from '../../services/numberedRuns'
import { mimeOf } from './mediaRules'
import { localFileSize, type PickedAsset } from './pickedMedia'

const PAGE = 60
const REFUSED: LibraryPermission = { granted: false, canAskAgain: false, limited: false }

/** `blocked`: only the system's settings can change it. */
export type GalleryAccess = 'loading' | 'all' | 'some' | 'denied' | 'blocked' | 'unavailable'

function accessOf({ granted, canAskAgain, limited }: LibraryPermission): GalleryAccess {
  if (granted) return limited ? 'some' : 'all'
  return canAskAgain ? 'denied' : 'blocked'
}

export const isOpen = (access: GalleryAccess) => access === 'all' || access === 'some'

/** The photos and videos on this phone, newest first. `kinds` must stay the same list. */
export function useGallery(kinds: Kind[]) {
  const library = loadMediaLibrary()
  const [access, setAccess] = useState<GalleryAccess>(library ? 'loading' : 'unavailable')
  const [assets, setAssets] = useState<LibraryAsset[] | null>(null)
  const [begin] = useState(numberedRuns)
  const next = useRef({ cursor: null as string | null, isLoading: false, more: true })
  const shown = useRef(access)
  const show = useCallback((found: GalleryAccess) => {
    shown.current = found
    setAccess(found)
  }, [])

  const load = useCallback(
    async (isFirst: boolean) => {
      if (!library || (!isFirst && (next.current.isLoading || !next.current.more))) return
      const isNewest = begin()
      next.current.isLoading = true
      const { cursor } = next.current
      const page = await library
        .list({ first: PAGE, after: isFirst ? null : cursor, kinds })
        .catch(() => null)
      if (!isNewest()) return
      next.current = { cursor: page?.cursor ?? cursor, isLoading: false, more: page?.more ?? false }
      if (!page) {
        if (!cursor) show('unavailable') // "No photos yet" would be wrong
        return
      }
      setAssets(before => {
        const kept = (!isFirst && before) || []
        const known = new Set(kept.map(({ id }) => id)) // a new photo moves the others on to the next page
        return [...kept, ...page.assets.filter(({ id }) => !known.has(id))]
      })
    },
    [library, kinds, begin, show],
  )

  const enter = useCallback(
    async (ask: () => Promise<LibraryPermission> | undefined) => {
      const permission = await ask()?.catch(() => null)
      const found = permission ? accessOf(permission) : 'unavailable'
      if (found === shown.current) return
      show(found)
      if (isOpen(found)) void load(true)
    },
    [load, show],
  )

  useEffect(() => {
    if (!library) return
    void enter(async () => {
      const known = await library.permission(kinds)
      return known.granted || !known.canAskAgain ? known : library.requestPermission(kinds)
    })
    // the user may have been in the settings
    const stop = onAppState(state => {
      if (state === 'active' && shown.current !== 'loading') void enter(() => library.permission(kinds))
    })
    return () => {
      stop()
      begin()
    }
  }, [library, kinds, enter, begin])

  return {
    access,
    /** Null until the first page is there. */
    assets,
    loadMore: () => void load(false),
    allow: () => void enter(() => library?.requestPermission(kinds).catch(() => REFUSED)),
    async chooseMore() {
      await library?.chooseMore(kinds).catch(() => undefined)
      await load(true)
    },
  }
}

/** Fetches the file first where the library keeps it somewhere else. */
export async function assetFrom(asset: LibraryAsset): Promise<PickedAsset> {
  const uri =
    (await loadMediaLibrary()
      ?.localFile(asset.id)
      .catch(() => null)) ?? asset.id
  const isVideo = asset.kind === 'video'
  const { width, height, fileName } = asset
  return {
    kind: isVideo ? 'video' : 'image',
    uri,
    width,
    height,
    durationMs: isVideo ? asset.durationMs : null,
    fileSize: isVideo ? localFileSize(uri) : null,
    mimeType: mimeOf(fileName ?? uri, isVideo),
    fileName,
  }
}
