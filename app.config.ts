import type { ConfigContext, ExpoConfig } from 'expo/config'

/** What belongs to a deployment comes from the build's settings; the rest stands in app.json. */
export default function appConfig({ config }: ConfigContext): ExpoConfig {
  const mapsKey = process.env.GOOGLE_MAPS_API_KEY
  const api = process.env.EXPO_PUBLIC_API_URL
  const shareLinks = api?.startsWith('https://')
    ? [
        {
          action: 'VIEW',
          autoVerify: true,
          data: [{ scheme: 'https', host: new URL(api).host, pathPrefix: '/a/' }],
          category: ['BROWSABLE', 'DEFAULT'],
        },
      ]
    : []
  return {
    ...config,
    name: config.name ?? '',
    slug: config.slug ?? '',
    android: { ...config.android, intentFilters: shareLinks },
    plugins: [
      ...(config.plugins ?? []),
      ['react-native-maps', mapsKey ? { androidGoogleMapsApiKey: mapsKey } : {}],
    ],
  }
}
