function load(name: string, address: string): Promise<FontFace> {
  const face = new FontFace(name, `url(${address})`)
  document.fonts.add(face)
  return face.load()
}

/** Rejects: keep the system font. */
export async function loadFonts(): Promise<void> {
  const icons: Record<string, string> = {
    Ionicons: require('@expo/vector-icons/build/vendor/react-native-vector-icons/Fonts/Ionicons.ttf'),
    MaterialCommunityIcons: require('@expo/vector-icons/build/vendor/react-native-vector-icons/Fonts/MaterialCommunityIcons.ttf'),
  }
  // not waited for: until its font is there, the browser leaves the place of an icon empty
  for (const [name, address] of Object.entries(icons)) {
    load(name, address).catch(error => console.warn(`[fonts] ${name} failed to load`, error))
  }
  const faces: Record<string, string> = {
    Rubik_400Regular: require('@expo-google-fonts/rubik/400Regular/Rubik_400Regular.ttf'),
    Rubik_500Medium: require('@expo-google-fonts/rubik/500Medium/Rubik_500Medium.ttf'),
    Rubik_600SemiBold: require('@expo-google-fonts/rubik/600SemiBold/Rubik_600SemiBold.ttf'),
    Rubik_700Bold: require('@expo-google-fonts/rubik/700Bold/Rubik_700Bold.ttf'),
  }
  await Promise.all(Object.entries(faces).map(([name, address]) => load(name, address)))
}
