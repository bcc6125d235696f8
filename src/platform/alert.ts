import { Alert } from 'react-native'

export interface AlertButton<Id extends string> {
  id: Id
  text: string
  style?: 'default' | 'cancel' | 'destructive'
}

/**
 * The id of the pressed button; null when tapped away, which only a dismissable alert allows. At most three
 * buttons: Android shows no more.
 */
export function ask<Id extends string>(
  title: string,
  message: string,
  buttons: AlertButton<Id>[],
  dismissable: boolean,
): Promise<Id | null> {
  return new Promise(answer => {
    Alert.alert(
      title,
      message,
      buttons.map(({ id, text, style }) => ({ text, style, onPress: () => answer(id) })),
      { cancelable: dismissable, onDismiss: () => answer(null) },
    )
  })
}
