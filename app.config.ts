import type { ConfigContext, ExpoConfig } from 'expo/config'
import { withAndroidManifest } from 'expo/config-plugins'
import { SHARE_PATH } from './src/services/records/activities.ts'

const PHOTOS = 'android.permission.READ_MEDIA_IMAGES'

/**
 * The package that blocks screenshots asks for the photos on Android 13 alone, and the build would take that limit
 * for everybody who asks: the gallery could not be opened on any later version.
 */
function withPhotosOnEveryVersion(config: ExpoConfig): ExpoConfig {
  return withAndroidManifest(config, project => {
    for (const { $: attributes } of project.modResults.manifest['uses-permission'] ?? []) {
      if (attributes['android:name'] !== PHOTOS) continue
      Object.assign(attributes, { 'tools:remove': 'android:minSdkVersion,android:maxSdkVersion' })
    }
    return project
  })
}

/** What belongs to a deployment comes from the build's settings; the rest stands in app.json. */
export default function appConfig({ config }: ConfigContext): ExpoConfig {
  const mapsKey = process.env.GOOGLE_MAPS_API_KEY
  const api = process.env.EXPO_PUBLIC_API_URL
  const shareLinks = api?.startsWith('https://')
    ? [
        {
          action: 'VIEW',
          autoVerify: true,
          data: [{ scheme: 'https', host: new URL(api).hostname, pathPrefix: SHARE_PATH }],
          category: ['BROWSABLE', 'DEFAULT'],
        },
      ]
    : []
  return withPhotosOnEveryVersion({
    ...config,
    name: config.name ?? '',
    slug: config.slug ?? '',
    android: { ...config.android, intentFilters: shareLinks },
    plugins: [
      ...(config.plugins ?? []),
      ['react-native-maps', mapsKey ? { androidGoogleMapsApiKey: mapsKey } : {}],
    ],
  })
}
