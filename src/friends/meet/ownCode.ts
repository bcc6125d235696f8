import { useCallback } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { FriendQr } from '../../services/records/friends'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'
import { showError } from '../../ui/popups'
import { useFresh } from '../../ui/useFresh'

const AGAIN_MS = 30_000
/** How long before its end a code is replaced. */
const AHEAD_MS = 60_000

const own = createStore<FriendQr | null>(null)
onSignOut(own.reset)

function keep(qr: FriendQr): void {
  if (qr.code === own.get()?.code) return // asked for again at once, it is the same one, and ends when it did
  own.set(qr)
  setTimeout(() => {
    if (own.get() === qr) own.reset()
  }, qr.expires_in * 1000)
}

/** What friends scan, new ones in time for as long as it is shown. Null: none that works. */
export function useOwnCode(): FriendQr | null {
  const { t } = useTranslation()
  useFresh(
    useCallback(
      quietly => {
        let isHere = true
        let timer: ReturnType<typeof setTimeout>
        const renew = async (isUnasked = false) => {
          let againMs = AGAIN_MS
          try {
            const qr = await friendsApi.qr()
            if (!isHere) return
            keep(qr)
            againMs = Math.max(AGAIN_MS, qr.expires_in * 1000 - AHEAD_MS)
          } catch (error) {
            if (!isHere) return
            if (!isUnasked) showError(errorMessage(t, error))
          }
          timer = setTimeout(renew, againMs)
        }
        void renew(quietly)
        return () => {
          isHere = false
          clearTimeout(timer)
        }
      },
      [t],
    ),
  )
  return own.use()
}
