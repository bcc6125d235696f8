import { router, useNavigation } from 'expo-router'
import { HOME } from './openRoute'

/** The way back from a screen whose work is done, for as long as the user still has it before them. */
export function useGoBack(): () => void {
  const navigation = useNavigation()
  return () => {
    if (!navigation.isFocused()) return // left already, or another screen has opened above it
    if (router.canGoBack()) router.back()
    else router.replace(HOME)
  }
}
