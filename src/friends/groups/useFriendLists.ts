import { useCallback, useState } from 'react'
import { t } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import { showError } from '../../ui/popups'
import { useLoaded } from '../../ui/useLoaded'
import { createFriendLists } from './friendLists'

/** For one screen, read again each time that it is opened or returned to. */
export function useFriendLists() {
  const [lists] = useState(() => createFriendLists(error => showError(errorMessage(t, error))))
  const { error, load } = useLoaded(useCallback(() => lists.load(), [lists]))
  return { lists, loaded: lists.use(), error, load }
}
