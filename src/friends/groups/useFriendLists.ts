import { useCallback, useEffect, useState } from 'react'
import { t } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import { useRealtime } from '../../shell/realtime/realtime'
import { showError } from '../../ui/popups'
import { useLoaded } from '../../ui/useLoaded'
import { createFriendLists } from './friendLists'

/** For one screen, read again each time that it is opened or returned to, and when friends or groups have changed. */
export function useFriendLists() {
  const [lists] = useState(() => createFriendLists(error => showError(errorMessage(t, error))))
  const { error, load } = useLoaded(useCallback(() => lists.load(), [lists]))
  const { friendsVersion } = useRealtime()
  useEffect(() => {
    if (friendsVersion > 0) void load(lists.get() !== null) // a change that failed has been told already
  }, [friendsVersion, lists, load])
  return { lists, loaded: lists.use(), error, load }
}
