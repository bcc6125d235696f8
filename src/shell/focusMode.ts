import { onSignOut } from '../services/resets'
import { createStore } from '../services/store'

/** Null until the server has told. */
const focusMode = createStore<boolean | null>(null)
onSignOut(focusMode.reset, 'focusMode')

export const useFocusMode = focusMode.use
