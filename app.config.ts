import type { ConfigContext, ExpoConfig } from 'expo/config'
import { AndroidConfig, CodeGenerator, withAndroidManifest, withMainActivity } from 'expo/config-plugins'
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

/**
 * Keyboards have arrows, which Android takes for another way to get about: whenever one comes or goes it would build the
 * window anew, and the user would be back at the first screen.
 */
function withKeyboardsThatCome(config: ExpoConfig): ExpoConfig {
  return withAndroidManifest(config, project => {
    const { $: window } = AndroidConfig.Manifest.getMainActivityOrThrow(project.modResults)
    const handled = window['android:configChanges']?.split('|') ?? []
    window['android:configChanges'] = [...new Set([...handled, 'navigation'])].join('|')
    return project
  })
}

/**
 * Once Android has ended the app in the background, it builds the window anew with the intent that first opened it, and
 * hands over a new one before any script runs. React Native reads the window's own: what the user follows now has to be
 * that one, and what was followed long ago must not come again. The list of recent apps does the same with a window
 * that was closed, of which nothing is saved.
 */
const INTENTS = {
  'the latest intent': {
    offset: 0,
    newSrc: `  override fun onNewIntent(intent: android.content.Intent) {
    setIntent(intent)
    super.onNewIntent(intent)
  }
`,
  },
  'no old intent': {
    offset: 1,
    newSrc: `    val isRecent = intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0
    if (savedInstanceState != null || isRecent) setIntent(android.content.Intent(android.content.Intent.ACTION_MAIN))`,
  },
}

function withPresentIntent(config: ExpoConfig): ExpoConfig {
  return withMainActivity(config, project => {
    for (const [tag, { offset, newSrc }] of Object.entries(INTENTS)) {
      const { contents: src } = project.modResults
      const anchor = /override fun onCreate\(savedInstanceState/ // where it is missing, this throws
      const { contents } = CodeGenerator.mergeContents({ src, newSrc, tag, anchor, offset, comment: '//' })
      project.modResults.contents = contents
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
  const withOurs = (ours: ExpoConfig) =>
    withPresentIntent(withPhotosOnEveryVersion(withKeyboardsThatCome(ours)))
  return withOurs({
    ...config,
    name: config.name ?? '',
    slug: config.slug ?? '',
    android: { ...config.android, intentFilters: shareLinks },
    plugins: [
      ...(config.plugins ?? []),
      ['react-native-maps', mapsKey ? { androidGoogleMapsApiKey: mapsKey } : {}],
      [
        'expo-build-properties',
        {
          android: {
            // libraries make classes by name (WorkManager, Glide), and the shrinker takes their constructors away
            enableMinifyInReleaseBuilds: false,
            // a test server may speak plain http
            usesCleartextTraffic: !api?.startsWith('https://'),
          },
        },
      ],
    ],
  })
}
