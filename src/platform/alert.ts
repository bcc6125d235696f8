import { Alert } from 'react-native'
import { appState, onAppState } from './appState'

export interface AlertButton<Id extends string> {
  id: Id
  text: string
  style?: 'default' | 'cancel' | 'destructive'
}

/** So long after it was opened, a dialog is sure to be there. */
const SHOWN_MS = 1000

/** The phone shows one question at a time: it closes an open one for the next, as if that had been tapped away. */
let last: Promise<unknown> = Promise.resolve()

/**
 * The id of the pressed button; null when tapped away, which only a dismissable alert allows. At most three buttons:
 * Android shows no more. `mayShow` is asked when it is this question's turn, which may be much later; false: the
 * answer is null.
 */
export function ask<Id extends string>(
  title: string,
  message: string,
  buttons: AlertButton<Id>[],
  dismissable: boolean,
  mayShow?: () => Promise<boolean>,
): Promise<Id | null> {
  const open = (answer: (id: Id | null) => void) =>
    Alert.alert(
      title,
      message,
      buttons.map(({ id, text, style }) => ({ text, style, onPress: () => answer(id) })),
      { cancelable: dismissable, onDismiss: () => answer(null) },
    )
  const answer = last.then(async () => {
    for (;;) {
      await whenInFront()
      if (mayShow && !(await mayShow())) return null
      if (appState() !== 'active') continue
      const given = await answerTo(open)
      if (given === 'lost') continue
      if (given.id || dismissable) return given.id
      // nobody has answered: the phone closes a question with its screen, which it builds anew for another text size
    }
  })
  last = answer.catch(() => undefined)
  return answer
}

/** Behind other apps a question is neither shown nor answered. */
function whenInFront(): Promise<void> {
  return new Promise(resolve => {
    if (appState() === 'active') return resolve()
    const stop = onAppState(state => {
      if (state !== 'active') return
      stop()
      resolve()
    })
  })
}

/** Lost: the app left the front in the same moment, of which it hears later than the phone's dialogs do. */
function answerTo<Id>(open: (answer: (id: Id) => void) => void): Promise<{ id: Id } | 'lost'> {
  return new Promise(resolve => {
    const openedAt = Date.now()
    const stop = onAppState(() => {
      if (Date.now() - openedAt < SHOWN_MS) resolve('lost')
      stop()
    })
    open(id => {
      stop()
      resolve({ id })
    })
  })
}
