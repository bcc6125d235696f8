import Ionicons from '@expo/vector-icons/Ionicons'
import MaterialCommunityIcons from '@expo/vector-icons/MaterialCommunityIcons'
import { Rubik_400Regular } from '@expo-google-fonts/rubik/400Regular'
import { Rubik_500Medium } from '@expo-google-fonts/rubik/500Medium'
import { Rubik_600SemiBold } from '@expo-google-fonts/rubik/600SemiBold'
import { Rubik_700Bold } from '@expo-google-fonts/rubik/700Bold'
import { loadAsync } from 'expo-font'

export { Ionicons, MaterialCommunityIcons }

/**
 * Each face registers under its own name, since Android doesn't choose one by weight. The icon fonts come
 * along: an icon drawn before its font has arrived is an empty box. Rejects: keep the system font.
 */
export function loadFonts(): Promise<void> {
  return loadAsync({
    Rubik_400Regular,
    Rubik_500Medium,
    Rubik_600SemiBold,
    Rubik_700Bold,
    ...Ionicons.font,
    ...MaterialCommunityIcons.font,
  })
}
