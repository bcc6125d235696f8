/** What the phone's native modules answer: as their Kotlin does on Android 15, to a user who allows everything. */
import { randomUUID, webcrypto } from 'node:crypto'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { PHONE_API } from '../../scripts/phoneBundle.ts'
import type { NativeCrash } from '../../src/platform/ownModules.ts'
import type { createClock } from './clock.ts'
import { fileSystem } from './files.ts'
import { networking, webSockets } from './network.ts'
import { ownModules } from './ownModules.ts'
import type { Foreign } from './views.ts'
import type { World } from './world.ts'

export interface PhoneState {
  locale: string
  timeZone: string
  /** The direction of the layout, from the next start on. */
  rightToLeft: boolean
  /** What the app has stored, in the clear and encrypted. */
  store: Record<string, string>
  secure: Record<string, string>
  /** Where its files lie, on this machine. */
  folder: string
  /** The link that opened the window: it stays there when only the script starts anew. */
  openedBy: string | null
  /** What has ended the app below its script, and is still to be reported. */
  crashes: NativeCrash[]
}

/** Sends an event of React Native's to the app. */
export type Emit = (event: string, payload?: unknown) => void

interface Size {
  width: number
  height: number
}
interface Host {
  size: Size
  server: string
  emit: Emit
  /** For what is asked of an object; calls of a module's own functions are noted already. */
  note(module: string, call: string, ...values: unknown[]): void
  world: World
  clock: ReturnType<typeof createClock>
}
interface Dialog {
  title: string
  message: string
  /** From the last to the first, as they stand in the window. */
  buttons: string[]
  /** Null: beside the dialog. */
  press(button: string | null): void
  /** By the phone itself: for the next one, or with the app's window. */
  close(): void
}

/** Then Android silences a scan that has no filter, and tells nobody. */
const SCAN_MS = 5 * 60_000

const nothing = () => undefined
const answer = (value?: unknown) => async () => value

export const GRANTED = { granted: true, status: 'granted', canAskAgain: true, expires: 'never' }
/** Not asked yet; refused once; refused for good. */
export const UNASKED = { granted: false, status: 'undetermined', canAskAgain: true, expires: 'never' }
export const REFUSED = { granted: false, status: 'denied', canAskAgain: true, expires: 'never' }
export const BLOCKED = { granted: false, status: 'denied', canAskAgain: false, expires: 'never' }

/** What the system hands over when a notification is pressed. */
export const tapOn = (data: object, actionIdentifier = 'expo.modules.notifications.actions.DEFAULT') => ({
  actionIdentifier,
  notification: {
    date: 1_700_000_000_000,
    request: {
      identifier: '0:1700000000000000%1',
      trigger: { type: 'push', channelId: 'default' },
      content: {
        title: 'Mevrando',
        body: 'Hello',
        image: null,
        threadIdentifier: null,
        dataString: JSON.stringify(data),
      },
    },
  },
})

export function systemOf({ size, server, emit, note, world, clock }: Host, given: Partial<PhoneState>) {
  const state: PhoneState = {
    locale: 'en-US',
    timeZone: new Intl.DateTimeFormat().resolvedOptions().timeZone, // in which the app's days count, too
    rightToLeft: false,
    store: {},
    secure: {},
    folder: given.folder ?? mkdtempSync(join(tmpdir(), 'phone-')),
    openedBy: null,
    crashes: [],
    ...given,
  }
  const { store, secure, locale } = state
  const isRTL = state.rightToLeft
  const reachable = (url: string) =>
    url.replace(PHONE_API, server).replace(PHONE_API.replace('http', 'ws'), server.replace('http', 'ws'))
  const sockets = webSockets(emit, reachable)
  const requests = networking(emit, reachable)
  const files = fileSystem(state.folder, world, reachable)
  let scanBegan = Number.NEGATIVE_INFINITY
  const controls = {
    /** The app is what the user sees. */
    inFront: true,
    /** The system's dialog that is open. */
    dialog: null as Dialog | null,
    /** What the user takes or picks; null: cancelled. */
    picture: null as Size | null,
    /** The videos in the gallery are all like that; null: nobody can read them. */
    film: { width: 1080, height: 1920, durationMs: 45_000 } as (Size & { durationMs: number }) | null,
    /** What other phones hear of this one over Bluetooth. */
    advertised: null as string | null,
    /** Another phone, close by, advertises that. */
    hear(serviceUuid: string | null) {
      if (!serviceUuid || clock.now() - scanBegan >= SCAN_MS) return
      emit('ScanEvent', [null, { id: '00:11:22:33:44:55', rssi: -60, serviceUUIDs: [serviceUuid] }])
    },
    cached: files.list,
    create: files.create,
    end() {
      requests.end()
      sockets.end()
    },
  }

  const screen = { width: size.width * 3, height: size.height * 3, scale: 3, fontScale: 1, densityDpi: 480 }
  const later = (done: (...values: unknown[]) => void, ...values: unknown[]) =>
    clock.setTimeout(() => done(...values))
  const says = (value: boolean) => (tell: (value: boolean) => void) => tell(value)
  /** The cropper's copy comes first, then one of the result: only the second is named. */
  async function pick(options: { allowsEditing?: boolean }) {
    if (!controls.picture) return { canceled: true, assets: null }
    if (options.allowsEditing) files.create('ImagePicker', '.jpeg')
    const uri = files.create('ImagePicker', '.jpeg')
    const about = { type: 'image', mimeType: 'image/jpeg', fileName: 'IMG_1.jpg', fileSize: 9 }
    return { canceled: false, assets: [{ uri, ...controls.picture, ...about, base64: null, exif: null }] }
  }
  function manipulate() {
    let size = controls.picture ?? { width: 4000, height: 3000 }
    const takeSize = ({ width, height }: Size) => {
      size = { width, height }
    }
    const saveAsync = async () => ({ uri: files.create('ImageManipulator', '.jpg'), ...size, base64: null })
    return {
      crop: takeSize,
      resize: takeSize,
      renderAsync: async () => ({ saveAsync, release: nothing }),
      release: nothing,
    }
  }
  let endFilm: () => void = nothing
  const presence = () => ({ app_state: controls.inFront ? 'active' : 'background' })
  const [languageCode, regionCode] = locale.split('-')

  const reactNative: Record<string, Record<string, Foreign> | null> = {
    PlatformConstants: {
      getConstants: () => ({
        isTesting: false,
        reactNativeVersion: { major: 0, minor: 88, patch: 2, prerelease: null },
        Version: 35,
        Release: '15',
        Model: 'Pixel 9',
        Brand: 'google',
        Manufacturer: 'Google',
        uiMode: 'normal',
      }),
    },
    DeviceInfo: {
      getConstants: () => ({
        Dimensions: { windowPhysicalPixels: screen, screenPhysicalPixels: screen },
        isEdgeToEdge: true,
      }),
    },
    SourceCode: { getConstants: () => ({ scriptURL: 'file:///app.bundle' }) },
    I18nManager: {
      getConstants: () => ({ isRTL, doLeftAndRightSwapInRTL: true, localeIdentifier: locale }),
      allowRTL: nothing,
      forceRTL(on: boolean) {
        state.rightToLeft = on
      },
    },
    AppState: {
      getConstants: () => ({ initialAppState: presence().app_state }),
      getCurrentAppState: (tell: (state: object) => void) => tell(presence()),
      addListener: nothing,
      removeListeners: nothing,
    },
    Appearance: {
      getColorScheme: () => 'light',
      setColorScheme: nothing,
      addListener: nothing,
      removeListeners: nothing,
    },
    NativeDOMCxx: {
      linkRootNode: nothing,
      getParentNode: nothing,
      setNativeProps: nothing,
      measure: (_view: unknown, tell: (...box: number[]) => void) => tell(0, 0, 44, 44, 300, 100),
      measureInWindow: (_view: unknown, tell: (...box: number[]) => void) => tell(300, 100, 44, 44),
      measureLayout: (_view: unknown, _of: unknown, _failed: unknown, tell: (...box: number[]) => void) =>
        tell(0, 100, 44, 44),
    },
    AccessibilityInfo: {
      isReduceMotionEnabled: says(false),
      isTouchExplorationEnabled: says(false),
      isAccessibilityServiceEnabled: says(false),
      announceForAccessibility: nothing,
      setAccessibilityFocus: nothing,
    },
    DialogManagerAndroid: {
      getConstants: () => ({
        buttonClicked: 'buttonClicked',
        dismissed: 'dismissed',
        buttonPositive: -1,
        buttonNegative: -2,
        buttonNeutral: -3,
      }),
      // one at a time: the next closes it, and what comes while the app is behind is never shown
      showAlert(options: Foreign, _failed: unknown, tell: (action: string, button?: number) => void) {
        if (!controls.inFront) return
        controls.dialog?.close()
        const keys = {
          [-1]: options.buttonPositive,
          [-2]: options.buttonNegative,
          [-3]: options.buttonNeutral,
        }
        const buttons = Object.entries(keys).filter(([, text]) => text !== undefined)
        controls.dialog = {
          title: options.title,
          message: options.message,
          buttons: buttons.map(([, text]) => text),
          press(button) {
            const key = buttons.find(([, text]) => text === button)?.[0]
            if (!key) {
              if (options.cancelable) this.close()
              return
            }
            controls.dialog = null
            tell('buttonClicked', Number(key))
          },
          close() {
            controls.dialog = null
            tell('dismissed')
          },
        }
      },
    },
    NativePerformanceCxx: {
      now: clock.uptime,
      timeOrigin: () => performance.timeOrigin,
      getReactNativeStartupTiming: () => ({}),
      getSupportedPerformanceEntryTypes: () => [],
      getEventCounts: () => [],
    },
    NativeMicrotasksCxx: { queueMicrotask: (work: () => void) => queueMicrotask(work) },
    NativeIdleCallbacksCxx: {
      requestIdleCallback: (work: (left: object) => void) =>
        clock.setTimeout(() => work({ didTimeout: false, timeRemaining: () => 10 }), 5),
      cancelIdleCallback: clock.clear,
    },
    // the storage package takes the first of these three that is there
    PlatformLocalStorage: null,
    RNC_AsyncSQLiteDBStorage: null,
    RNCAsyncStorage: {
      multiGet: (keys: string[], done: (...values: unknown[]) => void) =>
        later(
          done,
          null,
          keys.map(key => [key, store[key] ?? null]),
        ),
      multiSet(pairs: [string, string][], done: (...values: unknown[]) => void) {
        for (const [key, value] of pairs) store[key] = value
        later(done, null)
      },
      multiRemove(keys: string[], done: (...values: unknown[]) => void) {
        for (const key of keys) delete store[key]
        later(done, null)
      },
      getAllKeys: (done: (...values: unknown[]) => void) => later(done, null, Object.keys(store)),
    },
    IntentAndroid: {
      getInitialURL: async () => state.openedBy,
      canOpenURL: answer(true),
      openURL: answer(true),
      openSettings: answer(true),
    },
    Vibration: { vibrate: nothing, vibrateByPattern: nothing, cancel: nothing },
    RNGoogleSignin: {
      getConstants: () => ({
        SIGN_IN_CANCELLED: '12501',
        SIGN_IN_REQUIRED: '4',
        IN_PROGRESS: 'ASYNC_OP_IN_PROGRESS',
        PLAY_SERVICES_NOT_AVAILABLE: 'PLAY_SERVICES_NOT_AVAILABLE',
      }),
      configure: answer(null),
      playServicesAvailable: answer(true),
      signOut: answer(null),
      signIn: answer({ idToken: 'google-token', scopes: [], serverAuthCode: null, user: { id: '1' } }),
    },
    ShareModule: { share: answer({ action: 'sharedAction' }) },
    PermissionsAndroid: {
      requestMultiplePermissions: async (names: string[]) =>
        Object.fromEntries(names.map(name => [name, 'granted'])),
    },
    BlePlx: {
      ScanEvent: 'ScanEvent',
      StateChangeEvent: 'StateChangeEvent',
      createClient: nothing,
      state: answer('PoweredOn'),
      async startDeviceScan() {
        scanBegan = clock.now()
        return null
      },
      async stopDeviceScan() {
        scanBegan = Number.NEGATIVE_INFINITY
        return null
      },
      addListener: nothing,
      removeListeners: nothing,
    },
    Networking: requests,
    WebSocketModule: sockets,
  }

  const expo: Record<string, Record<string, Foreign> | null> = {
    ExponentConstants: {
      manifest: {
        name: 'Mevrando',
        slug: 'mevrando',
        version: '1.0.0',
        scheme: 'mevra',
        android: { package: 'com.mevrando.app' },
        extra: { router: {} },
      },
      executionEnvironment: 'bare',
      statusBarHeight: 24,
      platform: { android: {} },
    },
    ExpoApplication: {
      applicationId: 'com.mevrando.app',
      nativeBuildVersion: '1',
      nativeApplicationVersion: '1.0.0',
      getInstallReferrerAsync: answer('null'),
    },
    ExpoDevice: {
      isDevice: true,
      brand: 'google',
      manufacturer: 'Google',
      modelName: 'Pixel 9',
      platformApiLevel: 35,
    },
    ExpoLocalization: {
      getLocales: () => [{ languageTag: locale, languageCode, regionCode, textDirection: 'ltr' }],
      getCalendars: () => [
        { calendar: 'gregory', timeZone: state.timeZone, uses24hourClock: true, firstWeekday: 1 },
      ],
    },
    ExpoSecureStore: {
      getValueWithKeyAsync: async (key: string) => secure[key] ?? null,
      async setValueWithKeyAsync(value: string, key: string) {
        secure[key] = value
      },
      async deleteValueWithKeyAsync(key: string) {
        delete secure[key]
      },
    },
    ExpoCrypto: {
      getRandomValues: (target: Uint8Array) =>
        target.set(webcrypto.getRandomValues(new Uint8Array(target.length))),
      randomUUID,
      digestStringAsync: async (algorithm: string, text: string) =>
        Buffer.from(await webcrypto.subtle.digest(algorithm, new TextEncoder().encode(text))).toString('hex'),
    },
    ExpoCryptoAES: { EncryptionKey: world.shared(), SealedData: world.shared() },
    ExpoFontLoader: { getLoadedFonts: () => [], loadAsync: answer() },
    ExpoFontUtils: {},
    ExpoAsset: { downloadAsync: async (uri: string) => uri },
    ExpoFetchModule: { NativeRequest: world.shared(), NativeResponse: world.shared() },
    ExpoSplashScreen: { preventAutoHideAsync: answer(true), hide: nothing, setOptions: nothing },
    ExpoSystemUI: { setBackgroundColorAsync: answer(null) },
    ExpoLinking: { getLinkingURL: () => state.openedBy, clearInitialURL: nothing },
    ExpoHaptics: {
      selectionAsync: answer(),
      notificationAsync: answer(),
      impactAsync: answer(),
      performHapticsAsync: answer(),
    },
    ExpoClipboard: { setStringAsync: answer(true), getStringAsync: answer('') },
    ExpoSharing: { shareAsync: answer(null) },
    ExpoNetwork: {
      getNetworkStateAsync: answer({ type: 'WIFI', isConnected: true, isInternetReachable: true }),
    },
    ExpoScreenCapture: { preventScreenCapture: answer(), allowScreenCapture: answer() },
    ExpoLocalAuthentication: {
      hasHardwareAsync: answer(true),
      isEnrolledAsync: answer(true),
      getEnrolledLevelAsync: answer(3),
      authenticateAsync: answer({ success: true }),
      cancelAuthenticate: answer(),
    },
    ExpoLocation: {
      getForegroundPermissionsAsync: answer(GRANTED),
      requestForegroundPermissionsAsync: answer(GRANTED),
      getLastKnownPositionAsync: answer(null),
      getCurrentPositionAsync: async () => ({
        coords: { latitude: 32.08, longitude: 34.78, accuracy: 10, altitude: 0, heading: 0, speed: 0 },
        timestamp: clock.now(),
        mocked: false,
      }),
      watchPositionImplAsync: answer(),
      removeWatchAsync: answer(),
    },
    ExpoContactsNext: {
      requestPermissionsAsync: answer(GRANTED),
      Contact: world.shared(),
      Group: world.shared(),
      Container: world.shared(),
    },
    ExpoNotificationsEmitter: {
      getLastNotificationResponse: () => null,
      clearLastNotificationResponse: () => null,
    },
    ExpoNotificationsHandlerModule: { handleNotificationAsync: answer() },
    ExpoNotificationPermissionsModule: {
      getPermissionsAsync: answer(GRANTED),
      requestPermissionsAsync: answer(GRANTED),
    },
    ExpoNotificationChannelManager: {
      setNotificationChannelAsync: answer({}),
      getNotificationChannelsAsync: answer([]),
    },
    ExpoNotificationChannelGroupManager: {},
    ExpoNotificationCategoriesModule: {},
    ExpoNotificationPresenter: {
      getPresentedNotificationsAsync: answer([]),
      dismissNotificationAsync: answer(),
      dismissAllNotificationsAsync: answer(),
    },
    ExpoNotificationScheduler: {
      scheduleNotificationAsync: answer('1'),
      cancelAllScheduledNotificationsAsync: answer(),
    },
    ExpoBadgeModule: { setBadgeCountAsync: answer(true) },
    ExpoPushTokenManager: { getDevicePushTokenAsync: answer('device-token') },
    ExpoTopicSubscriptionModule: {},
    ExpoBackgroundNotificationTasksModule: {},
    NotificationsServerRegistrationModule: {
      getInstallationIdAsync: answer('installation'),
      getRegistrationInfoAsync: answer(null),
      setRegistrationInfoAsync: answer(),
    },
    ExponentAccelerometer: { isAvailableAsync: answer(true), setUpdateInterval: answer() },
    ExpoBarometer: {}, // this and those below come in the accelerometer's package, which loads them all
    ExpoLightSensor: {},
    ExponentDeviceMotion: {},
    ExponentGyroscope: {},
    ExponentMagnetometer: {},
    ExponentMagnetometerUncalibrated: {},
    ExponentPedometer: {},
    ExponentImagePicker: {
      requestCameraPermissionsAsync: answer(GRANTED),
      requestMediaLibraryPermissionsAsync: answer({ ...GRANTED, accessPrivileges: 'all' }),
      launchCameraAsync: pick,
      launchImageLibraryAsync: pick,
    },
    ExpoCamera: {
      getCameraPermissionsAsync: answer(GRANTED),
      requestCameraPermissionsAsync: answer(GRANTED),
      getMicrophonePermissionsAsync: answer(GRANTED),
      requestMicrophonePermissionsAsync: answer(GRANTED),
      ViewPrototypes: {
        ExpoCamera: {
          takePicture: async () => ({
            uri: files.create('Camera', '.jpg'),
            ...(controls.picture ?? { width: 3000, height: 4000 }),
          }),
          record: () => {
            note('ExpoCamera', 'record')
            return new Promise(done => {
              endFilm = () => done({ uri: files.create('Camera', '.mp4') })
            })
          },
          stopRecording: async () => endFilm(),
        },
      },
    },
    ExpoMediaLibraryNext: {
      getPermissionsAsync: answer({ ...GRANTED, accessPrivileges: 'all' }),
      requestPermissionsAsync: answer({ ...GRANTED, accessPrivileges: 'all' }),
      Asset: world.shared({ getUri: answer('file:///storage/emulated/0/DCIM/IMG_1.jpg') }),
      Album: world.shared(),
      Query: world.shared({
        ...Object.fromEntries(
          ['within', 'orderBy', 'limit', 'offset'].map(call => [
            call,
            (...values: unknown[]) => note('ExpoMediaLibraryNext', call, ...values),
          ]),
        ),
        exeForMetadata: answer([]),
      }),
    },
    ExpoVideo: {
      VideoPlayer: world.shared({
        play: () => note('ExpoVideo', 'play'),
        pause: () => note('ExpoVideo', 'pause'),
        replace: nothing,
        replaceAsync: answer(),
      }),
      VideoThumbnail: world.shared(),
    },
    ExpoImage: { prefetch: answer(true), clearDiskCache: answer(true), clearMemoryCache: answer(true) },
    ExpoImageManipulator: { Context: world.shared(), Image: world.shared(), manipulate },
    ExpoAudio: {
      AudioPlayer: world.shared({
        play: () => note('ExpoAudio', 'play'),
        pause: () => note('ExpoAudio', 'pause'),
        seekTo: answer(),
        remove: () => note('ExpoAudio', 'remove'),
      }),
      AudioRecorder: world.shared(),
      AudioPlaylist: world.shared(),
      setAudioModeAsync: answer(),
    },
    ExpoSpeechRecognition: {
      isRecognitionAvailable: () => true,
      supportsRecording: () => true,
      requestPermissionsAsync: answer(GRANTED),
      start: nothing,
      stop: nothing,
      abort: nothing,
    },
    FileSystem: files.module,
    ...ownModules({ state, controls, files, clock }),
  }

  return {
    state,
    controls,
    reactNative,
    expo,
    isLoading: requests.isLoading,
    /** A build may lack them, and a phone without them says so. */
    isOptional: (name: string) => /^(Expo|Mevra)/.test(name),
  }
}
