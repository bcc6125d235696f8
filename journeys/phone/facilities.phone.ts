/**
 * The phone's facilities, each asked as the app asks it, while the native module answers as it does on Android.
 *
 * A new file in `platform/` gets its `facility(…)` here: what is special, the modules that answer otherwise than in
 * `system.ts` (null: missing), the call, what it gives. The answers stand in the package's Kotlin, not in its types.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { root } from '../../scripts/run.ts'
import type { Modules, Phone } from './phone.ts'
import { BLOCKED, GRANTED, REFUSED, tapOn, UNASKED } from './system.ts'
import { expect, test } from './test.ts'

type Case<File> = [
  name: string,
  modules: Modules,
  call: (file: File, phone: Phone) => unknown,
  gives: unknown,
]

const known = new Set<string>()

function facility<File>(file: string, ...cases: Case<File>[]): void {
  known.add(file)
  for (const [name, modules, call, gives] of cases) {
    test(`${file}: ${name}`, async ({ start }) => {
      const phone = start({ starts: false, modules })
      const result = await call(phone.platform(file), phone)
      expect(result === undefined ? result : JSON.parse(JSON.stringify(result))).toEqual(gives)
    })
  }
}

const answer = (value?: unknown) => async () => value
const fail =
  (message: string, code = 'ERR') =>
  async () => {
    throw Object.assign(new Error(message), { code })
  }
const never = () => new Promise(() => {})
const reason = (failing: Promise<unknown>) =>
  failing.then(
    () => 'no failure',
    (error: Error) => error.message,
  )
const soon = () => new Promise(done => setTimeout(done, 30))

facility<typeof import('../../src/platform/accessibility')>(
  'accessibility',
  [
    'a screen reader runs',
    { AccessibilityInfo: { isTouchExplorationEnabled: (tell: (on: boolean) => void) => tell(true) } },
    p => p.readSetting('screenReader'),
    true,
  ],
  [
    'a change is told until one stops listening',
    {},
    ({ onSetting }, phone) => {
      const heard: boolean[] = []
      const stop = onSetting('reduceMotion', on => heard.push(on))
      phone.emit('reduceMotionDidChange', true)
      stop()
      phone.emit('reduceMotionDidChange', false)
      return heard
    },
    [true],
  ],
  [
    'what is announced reaches the system',
    {},
    ({ announce }, phone) => {
      announce('Saved')
      return phone.asked('AccessibilityInfo')
    },
    [['announceForAccessibility', 'Saved']],
  ],
)

const QUESTION = [
  { id: 'no', text: 'No' },
  { id: 'yes', text: 'Yes' },
] as const

facility<typeof import('../../src/platform/alert')>(
  'alert',
  [
    'the second question waits for the answer to the first',
    {},
    async ({ ask }, { system }) => {
      const answers = [ask('First', '', [...QUESTION], true), ask('Second', '', [...QUESTION], true)]
      await soon()
      const first = system.dialog?.title
      system.dialog?.press('Yes')
      await soon()
      system.dialog?.press('No')
      return [first, ...(await Promise.all(answers))]
    },
    ['First', 'yes', 'no'],
  ],
  [
    'a question that comes while the app is behind is asked on return',
    {},
    async ({ ask }, phone) => {
      phone.goTo('background')
      const answer = ask('Later', '', [...QUESTION], true)
      await soon()
      const early = phone.system.dialog
      phone.goTo('active')
      await soon()
      phone.system.dialog?.press('Yes')
      return [early, await answer]
    },
    [null, 'yes'],
  ],
  [
    'one that the phone swallowed while the app left is asked again',
    {},
    async ({ ask }, phone) => {
      phone.system.inFront = false // the app hasn't heard of it yet
      const answer = ask('Lost', '', [...QUESTION], true)
      await soon()
      phone.goTo('background')
      phone.goTo('active')
      await soon()
      phone.system.dialog?.press('Yes')
      return answer
    },
    'yes',
  ],
  [
    'tapped away',
    {},
    async ({ ask }, { system }) => {
      const answer = ask('Title', 'Text', [...QUESTION], true)
      await soon()
      system.dialog?.press(null)
      return answer
    },
    null,
  ],
  [
    'one that can’t be tapped away comes again when the phone closes it',
    {},
    async ({ ask }, { system }) => {
      const answer = ask('Title', 'Text', [...QUESTION], false)
      await soon()
      system.dialog?.close()
      await soon()
      system.dialog?.press('Yes')
      return answer
    },
    'yes',
  ],
)

facility<typeof import('../../src/platform/appState')>('appState', [
  'Android knows two states',
  {},
  ({ appState, onAppState }, phone) => {
    const heard: string[] = [appState()]
    onAppState(state => heard.push(state))
    phone.goTo('background')
    phone.goTo('active')
    return heard
  },
  ['active', 'background', 'active'],
])

facility<typeof import('../../src/platform/appearance')>('appearance', [
  'a window that is not there is no error',
  {
    ExpoSplashScreen: { preventAutoHideAsync: fail('The current activity is no longer available') },
    ExpoSystemUI: { setBackgroundColorAsync: fail('The current activity is no longer available') },
  },
  async ({ keepSplash, setAppearance, hideSplash, wasSeen }) => {
    keepSplash()
    setAppearance('dark', '#000000')
    const before = wasSeen()
    hideSplash()
    await soon()
    return [before, wasSeen()]
  },
  [false, true],
])

const modes = (phone: Phone) =>
  phone
    .asked('ExpoAudio')
    .map(([call, mode]) =>
      call === 'setAudioModeAsync' ? (mode as { interruptionMode: string }).interruptionMode : call,
    )

facility<typeof import('../../src/platform/audio')>(
  'audio',
  [
    "a chime leaves the user's music alone, a voice makes it quieter, each before it plays",
    {},
    async ({ loadAudio }, phone) => {
      const chime = loadAudio()!.player(phone.chime)
      const voice = loadAudio()!.player({ uri: 'file:///voice.m4a' })
      for (const player of [chime, chime, voice, chime]) {
        player.play()
        await soon()
      }
      return modes(phone)
    },
    ['mixWithOthers', 'play', 'play', 'duckOthers', 'play', 'mixWithOthers', 'play'],
  ],
  [
    'what was stopped or freed before its turn stays silent',
    {},
    async ({ loadAudio }, phone) => {
      const [stopped, freed] = [loadAudio()!.player(phone.chime), loadAudio()!.player(phone.chime)]
      stopped.play()
      stopped.pause()
      freed.play()
      freed.release()
      await soon()
      return modes(phone)
    },
    ['mixWithOthers', 'pause', 'remove'],
  ],
  ['missing', { ExpoAudio: null }, p => p.loadAudio(), null],
)

const SCAN = 'android.permission.BLUETOOTH_SCAN'
const CONNECT = 'android.permission.BLUETOOTH_CONNECT'
/** As the package's Java writes a device; what Android doesn't know is null. */
const DEVICE = { id: '00:11:22:33:44:55', name: null, rssi: -60, mtu: 23, isConnectable: false }

facility<typeof import('../../src/platform/bluetooth')>(
  'bluetooth',
  [
    'one permission refused for good',
    {
      PermissionsAndroid: {
        requestMultiplePermissions: answer({ [SCAN]: 'granted', [CONNECT]: 'never_ask_again' }),
      },
    },
    async ({ requestPermissions }) => [
      await requestPermissions([SCAN]),
      await requestPermissions([SCAN, CONNECT]),
    ],
    [true, false],
  ],
  [
    'the present state, then every change, and never the present one after a change',
    {},
    async ({ loadBleScanner }, phone) => {
      const heard: string[][] = [[], []]
      const stops = heard.map(states => loadBleScanner()!.onState(state => states.push(state)))
      await soon()
      stops[0]!()
      phone.emit('StateChangeEvent', 'PoweredOff')
      const late: string[] = []
      loadBleScanner()!.onState(state => late.push(state))
      phone.emit('StateChangeEvent', 'Resetting')
      await soon()
      return [...heard, late]
    },
    [['PoweredOn'], ['PoweredOn', 'PoweredOff', 'Resetting'], ['Resetting']],
  ],
  [
    'a phone whose Bluetooth says nothing',
    { BlePlx: { state: fail('{"errorCode":1}') } },
    async ({ loadBleScanner }) => {
      const heard: string[] = []
      loadBleScanner()!.onState(state => heard.push(state))
      await soon()
      return heard
    },
    [],
  ],
  [
    'one scan at a time: what it hears, and why it ended',
    {},
    async ({ loadBleScanner }, phone) => {
      const heard: unknown[] = []
      const scanner = loadBleScanner()!
      scanner.start(() => heard.push('the first scan'))
      scanner.start((error, advert) => heard.push(error?.message ?? advert))
      phone.emit('ScanEvent', [null, { ...DEVICE, serviceUUIDs: ['4d455652-0001-0203-0405-06070809f0ff'] }])
      phone.emit('ScanEvent', [null, { ...DEVICE, serviceUUIDs: null }])
      const reason = { errorCode: 601, attErrorCode: null, iosErrorCode: null, androidErrorCode: null }
      phone.emit('ScanEvent', [JSON.stringify({ ...reason, reason: null }), null])
      await scanner.stop()
      phone.emit('ScanEvent', [null, DEVICE])
      const [, , how] = phone.asked('BlePlx').find(([call]) => call === 'startDeviceScan')!
      return [how, ...heard]
    },
    [
      { allowDuplicates: true, scanMode: 2 },
      { serviceUuids: ['4d455652-0001-0203-0405-06070809f0ff'], rssi: -60 },
      { serviceUuids: [], rssi: -60 },
      'Location services are disabled',
    ],
  ],
  [
    'a scan that Android does not begin',
    { BlePlx: { startDeviceScan: fail('{"errorCode":600}') } },
    async ({ loadBleScanner }) => {
      const heard: unknown[] = []
      loadBleScanner()!.start((error, advert) => heard.push(error !== null, advert))
      await soon()
      return heard
    },
    [true, null],
  ],
  [
    'missing',
    { BlePlx: null, MevraBleAdvertiser: null },
    p => [p.loadBleScanner(), p.loadAdvertiser()],
    [null, null],
  ],
)

facility<typeof import('../../src/platform/camera')>(
  'camera',
  [
    'the microphone refused for good',
    { ExpoCamera: { requestMicrophonePermissionsAsync: answer(BLOCKED) } },
    p => p.loadCamera()!.requestPermission('microphone'),
    { granted: false, canAskAgain: false },
  ],
  ['missing', { ExpoCamera: null }, p => p.loadCamera(), null],
)

facility<typeof import('../../src/platform/clipboard')>(
  'clipboard',
  ['nothing copied', { ExpoClipboard: { getStringAsync: answer('') } }, p => p.loadClipboard()!.read(), ''],
  [
    'a secret stays out of the preview',
    {},
    async ({ loadClipboard }, phone) => {
      await loadClipboard()!.write('key', true)
      return phone.asked('ExpoClipboard')
    },
    [['setStringAsync', 'key', { isSensitive: true }]],
  ],
  ['missing', { ExpoClipboard: null }, p => p.loadClipboard(), null],
)

facility<typeof import('../../src/platform/contacts')>(
  'contacts',
  [
    'refused for good',
    { ExpoContactsNext: { requestPermissionsAsync: answer(BLOCKED) } },
    p => p.loadContacts()!.requestPermission(),
    { granted: false, canAskAgain: false },
  ],
  [
    'somebody without a name, and somebody without anything else',
    {},
    ({ loadContacts }, phone) => {
      const details = [
        {
          id: '1',
          fullName: null,
          phones: [{ id: '1', label: 'mobile', number: '050-1234567' }],
          emails: [],
        },
        { id: '2', fullName: 'Noa', phones: [], emails: [{ id: '2', label: null, address: 'noa@dev.test' }] },
      ]
      const contacts = loadContacts()!
      phone.modules.ExpoContactsNext.Contact.getAllDetails = phone.into(answer(details))
      return contacts.readAll()
    },
    [
      { name: null, phones: [{ number: '050-1234567' }], emails: [] },
      { name: 'Noa', phones: [], emails: [{ email: 'noa@dev.test' }] },
    ],
  ],
  ['missing', { ExpoContactsNext: null }, p => p.loadContacts(), null],
)

facility<typeof import('../../src/platform/crypto')>(
  'crypto',
  ['random bytes', {}, ({ randomBytes }) => new Set(randomBytes(64)).size > 8, true],
  [
    'the digest of a text in UTF-8',
    {},
    p => p.loadDigest()!('שלום'),
    'b7ac0398ef74193ab738b21df0912329303df10d868c2bac37a84a59d12c0e2f',
  ],
  ['missing', { ExpoCrypto: null }, p => p.loadDigest(), null],
)

facility<typeof import('../../src/platform/device')>(
  'device',
  [
    'what the system says',
    {},
    ({ device, app }) => [device, app],
    [
      {
        os: 'android',
        apiLevel: 35,
        brand: 'google',
        manufacturer: 'Google',
        model: 'Pixel 9',
        isReal: true,
      },
      { version: '1.0.0', packageName: 'com.mevrando.app', buildDate: null },
    ],
  ],
  [
    'the store has no referrer, which the package writes as a word',
    { ExpoApplication: { getInstallReferrerAsync: answer('null') } },
    p => p.loadApplication()!.installReferrer(),
    null,
  ],
  [
    'a phone without the store',
    {
      ExpoApplication: {
        getInstallReferrerAsync: fail('The current Play Store app does not provide the referrer'),
      },
    },
    p => p.loadApplication()!.installReferrer(),
    null,
  ],
  ['missing', { ExpoApplication: null }, p => p.loadApplication(), null],
)

facility<typeof import('../../src/platform/direction')>('direction', [
  'the next start takes the other direction, and this run waits for it',
  {},
  async ({ isRightToLeft, setNextDirection, restart }, phone) => {
    setNextDirection(true)
    let isOver = false
    void restart('test').then(() => {
      isOver = true
    })
    await soon()
    return [isRightToLeft(), phone.state.rightToLeft, phone.asked('expo'), isOver]
  },
  [false, true, [['reloadAppAsync', 'test']], false],
])

facility<typeof import('../../src/platform/files')>(
  'files',
  [
    'moved, measured, listed and deleted',
    {},
    ({ loadFileSystem }, { system }) => {
      const files = loadFileSystem()!
      system.create('Camera', '.jpg')
      const uri = files.move(system.create('', '.tmp'), 'chat-1.jpg')
      const found = files.list().map(({ name }) => name)
      const size = files.size(uri)
      files.remove(uri)
      files.remove(uri)
      return [found, size! > 100, files.size(uri), uri === files.uriOf('chat-1.jpg')]
    },
    [['chat-1.jpg'], true, null, true],
  ],
  [
    'a download that the server refuses leaves nothing',
    {},
    async ({ loadFileSystem }, { system }) => {
      const loading = loadFileSystem()!.download('https://api.mevrando.test/api/v1/nothing', {}, 'a.jpg')
      return [await reason(loading), system.cached()]
    },
    ['Unable to download a file: response has status: 404', []],
  ],
  [
    'what the packages left goes by its age, and nothing else',
    {},
    ({ loadFileSystem }, { system }) => {
      for (const folder of ['ImagePicker', 'Camera', 'http-cache']) system.create(folder, '.jpg')
      const files = loadFileSystem()!
      files.move(system.create('', '.wav'), 'recording_1.wav')
      files.move(system.create('', '.jpg'), 'mevra-share-1-2.jpg')
      files.sweepMedia(60_000)
      const young = system.cached().length
      files.sweepMedia(0)
      return [young, system.cached().map(path => path.split('/')[0])]
    },
    [5, ['http-cache']],
  ],
  ['missing', { FileSystem: null }, p => p.loadFileSystem(), null],
)

const google = (signIn: () => Promise<unknown>): Modules => ({ RNGoogleSignin: { signIn } })
const signInWithGoogle = ({ loadGoogleSignIn }: typeof import('../../src/platform/googleSignIn')) =>
  loadGoogleSignIn('client')?.signIn(null)

facility<typeof import('../../src/platform/fonts')>('fonts', [
  'the system has them from the start',
  {},
  async ({ loadFonts }, phone) => {
    await loadFonts()
    return phone.asked('ExpoFontLoader')
  },
  [],
])

facility<typeof import('../../src/platform/googleMap')>(
  'googleMap',
  ['there', {}, p => Object.keys(p.loadGoogleMap()!), ['MapView', 'Marker', 'Polyline', 'PROVIDER_GOOGLE']],
  ['missing', { RNMapsAirModule: null }, p => p.loadGoogleMap(), null],
)

facility<typeof import('../../src/platform/googleSignIn')>(
  'googleSignIn',
  [
    'signed in',
    google(answer({ idToken: 'token', user: { id: '1' }, scopes: [], serverAuthCode: null })),
    signInWithGoogle,
    { type: 'success', idToken: 'token' },
  ],
  ['cancelled', google(fail('Sign in action cancelled', '12501')), signInWithGoogle, { type: 'cancelled' }],
  [
    'a second press while the window is open',
    google(fail('previous promise did not settle', 'ASYNC_OP_IN_PROGRESS')),
    signInWithGoogle,
    { type: 'cancelled' },
  ],
  [
    'an app that Google does not know',
    google(fail('DEVELOPER_ERROR', '10')),
    signInWithGoogle,
    { type: 'failed', code: '10', message: 'DEVELOPER_ERROR' },
  ],
  ['missing', { RNGoogleSignin: null }, p => p.loadGoogleSignIn('client'), null],
)

facility<typeof import('../../src/platform/haptics')>(
  'haptics',
  [
    'a phone without a vibrator',
    { ExpoHaptics: { selectionAsync: fail('no vibrator'), impactAsync: fail('no vibrator') } },
    async ({ loadHaptics, vibrate }, phone) => {
      loadHaptics()!.selection()
      loadHaptics()!.impact('heavy')
      vibrate([0, 80, 60, 80])
      await soon()
      return [phone.asked('ExpoHaptics'), phone.asked('Vibration')]
    },
    [[['selectionAsync'], ['impactAsync', 'heavy']], [['vibrateByPattern', [0, 80, 60, 80], -1]]],
  ],
  ['missing', { ExpoHaptics: null }, p => p.loadHaptics(), null],
)

facility<typeof import('../../src/platform/httpFile')>('httpFile', [
  'a file goes out by its address, without being read first',
  {},
  ({ appendFile }, { inside }) => {
    const form = inside('new FormData()')
    appendFile(form, 'photo', { uri: 'file:///a.jpg', name: 'a.jpg', type: 'image/jpeg' })
    return form.getParts()
  },
  [
    {
      uri: 'file:///a.jpg',
      name: 'a.jpg',
      type: 'image/jpeg',
      fieldName: 'photo',
      headers: {
        'content-disposition': 'form-data; name="photo"; filename="a.jpg"',
        'content-type': 'image/jpeg',
      },
    },
  ],
])

facility<typeof import('../../src/platform/images')>('images', [
  'cropped before it is made smaller, into a new file',
  {},
  async ({ toJpeg }, { system }) => {
    const crop = { originX: 500, originY: 0, width: 3000, height: 3000 }
    const { width, height } = await toJpeg(
      'file:///a.jpg',
      { crop, resize: { width: 512, height: 512 } },
      0.8,
    )
    return [width, height, system.cached().length]
  },
  [512, 512, 1],
])

facility<typeof import('../../src/platform/keyboard')>('keyboard', [
  'Back goes to the newest listener first, and to the system when none wants it',
  {},
  ({ onBack }, phone) => {
    const heard: string[] = []
    const stops = ['first', 'second'].map(name => onBack(() => Boolean(heard.push(name))))
    phone.back()
    for (const stop of stops) stop()
    phone.back()
    return [heard, phone.asked('DeviceEventManager')]
  },
  [['second'], [['invokeDefaultBackPressHandler']]],
])

facility<typeof import('../../src/platform/links')>(
  'links',
  [
    'an address that no app opens',
    { IntentAndroid: { openURL: fail("Could not open URL 'waze://'") } },
    p => reason(p.openUrl('waze://')),
    "Could not open URL 'waze://'",
  ],
  [
    "the app's settings",
    {},
    async ({ openAppSettings }, phone) => {
      await openAppSettings()
      return phone.asked('IntentAndroid')
    },
    [['openSettings']],
  ],
)

facility<typeof import('../../src/platform/loadedFrom')>('loadedFrom', [
  'a release build came from nowhere',
  {},
  p => p.loadedFrom,
  { page: null, devHostUri: null },
])

const TEXTS = { prompt: 'Unlock', cancel: 'Cancel' }
const closed = { success: false, error: 'user_cancel', warning: 'Authentication canceled' }
const authenticate = ({ loadLocalAuth }: typeof import('../../src/platform/localAuth')) =>
  loadLocalAuth()!.authenticate(TEXTS)

facility<typeof import('../../src/platform/localAuth')>(
  'localAuth',
  ['the owner', {}, authenticate, { success: true }],
  [
    'the user closes the prompt',
    { ExpoLocalAuthentication: { authenticateAsync: answer(closed) } },
    authenticate,
    { success: false, error: 'user_cancel' },
  ],
  [
    'a call or a dark screen closes it, which the phone calls by the same name',
    { ExpoLocalAuthentication: { authenticateAsync: answer(closed) } },
    async (file, phone) => {
      const result = authenticate(file)
      await soon()
      phone.goTo('background')
      return result
    },
    { success: false, error: 'system_cancel' },
  ],
  [
    "before Android 11 the phone's code screen takes the front by itself",
    { ExpoLocalAuthentication: { authenticateAsync: answer(closed) }, ExpoDevice: { platformApiLevel: 29 } },
    async (file, phone) => {
      phone.goTo('background')
      return authenticate(file)
    },
    { success: false, error: 'user_cancel' },
  ],
  [
    'no lock on the phone',
    {
      ExpoLocalAuthentication: {
        authenticateAsync: answer({
          success: false,
          error: 'not_enrolled',
          warning: 'KeyguardManager#isDeviceSecure() returned false',
        }),
      },
    },
    authenticate,
    { success: false, error: 'not_enrolled' },
  ],
  ['missing', { ExpoLocalAuthentication: null }, p => p.loadLocalAuth(), null],
)

facility<typeof import('../../src/platform/locale')>(
  'locale',
  [
    'Hebrew under its old name',
    {
      ExpoLocalization: {
        getLocales: () => [{ languageTag: 'iw-IL', languageCode: 'iw', regionCode: 'IL' }],
      },
    },
    p => p.preferredLocales(),
    [{ language: 'iw', region: 'IL' }],
  ],
  [
    'the names of countries and the plural forms that the engine lacks',
    {},
    ({ regionName, timeZone }, { inside }) => [
      regionName('IL', 'he'),
      regionName('ZZ', 'he'),
      timeZone(),
      inside("new Intl.PluralRules('he').select(2)"),
    ],
    ['ישראל', null, new Intl.DateTimeFormat().resolvedOptions().timeZone, 'two'],
  ],
)

const FIX = {
  coords: {
    latitude: 32.08,
    longitude: 34.78,
    accuracy: 12,
    altitude: 0,
    altitudeAccuracy: null,
    heading: 0,
    speed: 0,
  },
  timestamp: 1_700_000_000_000,
  mocked: false,
}
const PLACE = { lat: 32.08, lng: 34.78 }

facility<typeof import('../../src/platform/location')>(
  'location',
  [
    'not asked yet',
    {
      ExpoLocation: { getForegroundPermissionsAsync: answer({ ...UNASKED, android: { accuracy: 'none' } }) },
    },
    p => p.locationPermission(),
    { granted: false, canAskAgain: true },
  ],
  [
    'a rough position alone is a yes',
    {
      ExpoLocation: {
        requestForegroundPermissionsAsync: answer({ ...GRANTED, android: { accuracy: 'coarse' } }),
      },
    },
    p => p.requestLocationPermission(),
    { granted: true, canAskAgain: true },
  ],
  [
    'a position',
    { ExpoLocation: { getCurrentPositionAsync: answer(FIX) } },
    p => p.currentFix('balanced'),
    { ...PLACE, accuracy: 12, timestamp: FIX.timestamp, mocked: false },
  ],
  [
    'location switched off',
    {
      ExpoLocation: {
        getCurrentPositionAsync: fail(
          'Current location is unavailable. Make sure that location services are enabled',
        ),
      },
    },
    p => reason(p.currentFix('high')),
    'Current location is unavailable. Make sure that location services are enabled',
  ],
  [
    'a watch hears of its own movements until it ends',
    {},
    async ({ watchFix }, phone) => {
      const heard: number[] = []
      const stop = await watchFix({ accuracy: 'high', intervalMs: 1000, distanceM: 5 }, ({ lat }) =>
        heard.push(lat),
      )
      phone.tell('ExpoLocation', 'Expo.locationChanged', { watchId: 1, location: FIX })
      stop()
      phone.tell('ExpoLocation', 'Expo.locationChanged', { watchId: 1, location: FIX })
      return [heard, phone.asked('ExpoLocation').at(-1)]
    },
    [[PLACE.lat], ['removeWatchAsync', 1]],
  ],
  [
    'an address',
    {
      ExpoLocation: {
        reverseGeocodeAsync: answer([
          {
            city: 'Tel Aviv-Yafo',
            district: null,
            streetNumber: '50',
            street: 'Dizengoff Street',
            region: 'Tel Aviv District',
            subregion: null,
            country: 'Israel',
            postalCode: null,
            name: '50',
            isoCountryCode: 'IL',
            timezone: null,
            formattedAddress: 'Dizengoff St 50',
          },
        ]),
      },
    },
    p => p.addressesAt(PLACE),
    [
      {
        street: 'Dizengoff Street',
        district: null,
        name: '50',
        streetNumber: '50',
        city: 'Tel Aviv-Yafo',
        subregion: null,
        isoCountryCode: 'IL',
      },
    ],
  ],
  [
    'offline the geocoder never answers',
    { ExpoLocation: { reverseGeocodeAsync: never } },
    async ({ addressesAt }, phone) => {
      const failed = reason(addressesAt(PLACE))
      await phone.pass(10_000)
      return failed
    },
    'the geocoder does not answer',
  ],
)

facility<typeof import('../../src/platform/log')>('log', [
  'the present handler is called last',
  {},
  ({ wrapErrorHandler, writeLog }, phone) => {
    const heard: unknown[] = []
    phone
      .inside('ErrorUtils')
      .setGlobalHandler((error: string, fatal: boolean) => heard.push('old', error, fatal))
    wrapErrorHandler(previous => (error, fatal) => {
      heard.push('new')
      previous(error, fatal)
    })
    phone.inside('ErrorUtils').reportFatalError('broken')
    writeLog('warn', 'a line', { id: 1 })
    return [heard, phone.log]
  },
  [['new', 'old', 'broken', true], ["warn 'a line', { id: 1 }"]],
])

/** As the query writes a picture that came without its size, and a video. */
const FOUND = [
  {
    id: 'content://media/external/images/media/7',
    mediaType: 'image',
    width: null,
    height: null,
    duration: null,
  },
  {
    id: 'content://media/external/video/media/5',
    mediaType: 'video',
    width: 720,
    height: 1280,
    duration: 12_346,
  },
].map(found => ({ ...found, filename: null, creationTime: null, modificationTime: 1, isFavorite: false }))

facility<typeof import('../../src/platform/mediaLibrary')>(
  'mediaLibrary',
  [
    'the user allows some photos, which Android calls a yes',
    {
      ExpoMediaLibraryNext: {
        requestPermissionsAsync: answer({ ...GRANTED, accessPrivileges: 'limited' }),
      },
    },
    async ({ loadMediaLibrary }, phone) => [
      await loadMediaLibrary()!.requestPermission(['photo']),
      phone.asked('ExpoMediaLibraryNext'),
    ],
    [{ granted: true, canAskAgain: true, limited: true }, [['requestPermissionsAsync', false, ['photo']]]],
  ],
  [
    'a page after the first',
    {},
    async ({ loadMediaLibrary }, phone) => {
      phone.modules.ExpoMediaLibraryNext.Query.prototype.exeForMetadata = phone.into(answer(FOUND))
      const page = await loadMediaLibrary()!.list({ first: 2, after: '60', kinds: ['photo', 'video'] })
      return [page, phone.asked('ExpoMediaLibraryNext')]
    },
    [
      {
        assets: [
          {
            id: FOUND[0]!.id,
            kind: 'photo',
            thumbnail: FOUND[0]!.id,
            width: 0,
            height: 0,
            durationMs: null,
            fileName: null,
          },
          {
            id: FOUND[1]!.id,
            kind: 'video',
            thumbnail: FOUND[1]!.id,
            width: 720,
            height: 1280,
            durationMs: 12_346,
            fileName: null,
          },
        ],
        cursor: '62',
        more: true,
      },
      [
        ['within', 'mediaType', ['image', 'video']],
        ['orderBy', { key: 'creationTime', ascending: false }],
        ['orderBy', { key: 'modificationTime', ascending: false }],
        ['limit', 2],
        ['offset', 60],
      ],
    ],
  ],
  [
    'up to Android 10 saving needs a permission',
    { ExpoDevice: { platformApiLevel: 29 } },
    async ({ loadMediaLibrary }, phone) => {
      phone.modules.ExpoMediaLibraryNext.Asset.create = phone.into(answer({ id: 'content://media/1' }))
      await loadMediaLibrary()!.save('file:///a.jpg')
      return phone.asked('ExpoMediaLibraryNext')
    },
    [['requestPermissionsAsync', true, null]],
  ],
  ['missing', { ExpoMediaLibraryNext: null }, p => p.loadMediaLibrary(), null],
)

facility<typeof import('../../src/platform/mediaPicker')>(
  'mediaPicker',
  [
    'the camera refused',
    { ExponentImagePicker: { requestCameraPermissionsAsync: answer(REFUSED) } },
    p => p.requestPickPermission('camera'),
    { granted: false, canAskAgain: true },
  ],
  [
    'whoever lets the app see none of their photos can still choose one',
    { ExponentImagePicker: { requestMediaLibraryPermissionsAsync: answer(REFUSED) } },
    async p => (await p.requestPickPermission('library')).granted,
    true,
  ],
  ['cancelled', {}, p => p.pick({ source: 'library' }), null],
  [
    'a picture',
    {},
    async ({ pick }, { system }) => {
      system.picture = { width: 3000, height: 3000 }
      const picked = await pick({ source: 'library', crop: [1, 1] })
      return { ...picked, uri: typeof picked?.uri }
    },
    {
      kind: 'image',
      uri: 'string',
      width: 3000,
      height: 3000,
      durationMs: null,
      fileSize: 9,
      mimeType: 'image/jpeg',
      fileName: 'IMG_1.jpg',
    },
  ],
  [
    'a video',
    {
      ExponentImagePicker: {
        launchImageLibraryAsync: answer({
          canceled: false,
          assets: [
            {
              type: 'video',
              uri: 'file:///v.mp4',
              width: 720,
              height: 1280,
              fileName: null,
              fileSize: null,
              mimeType: 'video/mp4',
              duration: 4200,
              rotation: 90,
              assetId: null,
              base64: null,
              exif: null,
            },
          ],
        }),
      },
    },
    p => p.pick({ source: 'library', videos: true }),
    {
      kind: 'video',
      uri: 'file:///v.mp4',
      width: 720,
      height: 1280,
      durationMs: 4200,
      fileSize: null,
      mimeType: 'video/mp4',
      fileName: null,
    },
  ],
)

facility<typeof import('../../src/platform/network')>(
  'network',
  [
    'the network goes',
    {},
    async ({ loadNetwork }, phone) => {
      const network = loadNetwork()!
      const heard = [await network.current()]
      const stop = network.onChange(state => heard.push(state))
      phone.tell('ExpoNetwork', 'onNetworkStateChanged', {
        type: 'NONE',
        isInternetReachable: false,
        isConnected: false,
      })
      stop()
      return heard
    },
    [
      { connected: true, internetReachable: true, type: 'WIFI' },
      { connected: false, internetReachable: false, type: 'NONE' },
    ],
  ],
  ['missing', { ExpoNetwork: null }, p => p.loadNetwork(), null],
)

const shownNotice = (identifier: string, data: object) => {
  const { request, date } = tapOn(data).notification
  return { date, request: { ...request, identifier } }
}

facility<typeof import('../../src/platform/notifications')>(
  'notifications',
  [
    'not asked yet',
    {
      ExpoNotificationPermissionsModule: {
        getPermissionsAsync: answer({ ...UNASKED, android: { importance: 0, interruptionFilter: 1 } }),
      },
    },
    p => p.loadNotifications()!.permission(),
    { granted: false, canAskAgain: true },
  ],
  [
    'a build without Firebase',
    {
      ExpoPushTokenManager: {
        getDevicePushTokenAsync: fail('Unable to get Firebase Messaging instance.', 'E_REGISTRATION_FAILED'),
      },
    },
    p => reason(p.loadNotifications()!.pushToken('project')),
    'Unable to get Firebase Messaging instance.',
  ],
  [
    'the tap that started the app; the button of a notification is none',
    { ExpoNotificationsEmitter: { getLastNotificationResponse: () => tapOn({ type: 'chat:message' }) } },
    async ({ loadNotifications }, phone) => {
      const heard: unknown[] = [await loadNotifications()!.launchTap()]
      loadNotifications()!.onTap(tap => heard.push(tap.data))
      phone.tell('ExpoNotificationsEmitter', 'onDidReceiveNotificationResponse', tapOn({ type: 'second' }))
      phone.tell('ExpoNotificationsEmitter', 'onDidReceiveNotificationResponse', tapOn({}, 'reply'))
      return heard
    },
    [{ id: '0:1700000000000000%1', data: { type: 'chat:message' } }, { type: 'second' }],
  ],
  [
    'what arrives in front is decided at once',
    {},
    async ({ loadNotifications }, phone) => {
      loadNotifications()!.decideForeground(data => data?.type === 'loud')
      for (const type of ['loud', 'quiet']) {
        phone.tell('ExpoNotificationsHandlerModule', 'onHandleNotification', {
          id: type,
          notification: tapOn({ type }).notification,
        })
      }
      await soon()
      return phone
        .asked('ExpoNotificationsHandlerModule')
        .map(([, id, { shouldShowBanner, shouldSetBadge }]) => [id, shouldShowBanner, shouldSetBadge])
    },
    [
      ['loud', true, false],
      ['quiet', false, false],
    ],
  ],
  [
    'of what is shown, only that of the chat goes',
    {
      ExpoNotificationPresenter: {
        getPresentedNotificationsAsync: answer([
          shownNotice('read', { room_id: 'a' }),
          shownNotice('unread', { room_id: 'b' }),
          shownNotice('other', {}),
        ]),
        dismissNotificationAsync: fail('Notification could not be dismissed.'),
      },
    },
    async ({ loadNotifications }, phone) => {
      await loadNotifications()!.clearChat('a')
      return phone.asked('ExpoNotificationPresenter')
    },
    [['getPresentedNotificationsAsync'], ['dismissNotificationAsync', 'read']],
  ],
  ['missing', { ExpoNotificationsEmitter: null }, p => p.loadNotifications(), null],
)

facility<typeof import('../../src/platform/ownModules')>('ownModules', [
  'a build without them',
  { MevraCrashReporter: null, MevraVideoTrim: null, MevraAudioCompress: null, MevraRecentApps: null },
  ({ loadCrashReporter, loadVideoTrim, loadAudioCompress, loadRecentApps }) => [
    loadCrashReporter(),
    loadVideoTrim(),
    loadAudioCompress(),
    loadRecentApps(),
  ],
  [null, null, null, null],
])

facility<typeof import('../../src/platform/page')>('page', [
  'a phone has none',
  {},
  ({ setPageLanguage, setFocusColor }) => [setPageLanguage('he'), setFocusColor('red')].length,
  2,
])

const HEADER = 44
const SECOND = 32_000

facility<typeof import('../../src/platform/recordings')>('recordings', [
  'what was recorded after its time is cut off, and the file says so',
  {},
  async ({ cutRecording }, phone) => {
    const uri = phone.system.create('.', '.wav')
    const file = fileURLToPath(uri)
    writeFileSync(file, Buffer.alloc(HEADER + 3 * SECOND, 1))
    const sizes: number[] = []
    for (const ms of [2000, 5000]) {
      await cutRecording(uri, ms)
      const wav = readFileSync(file)
      sizes.push(wav.length - HEADER, wav.readUInt32LE(4) - 36, wav.readUInt32LE(40))
    }
    return sizes
  },
  Array(6).fill(2 * SECOND),
])

facility<typeof import('../../src/platform/remote')>('remote', [
  'pictures that can not be cleared stop nothing',
  { ExpoImage: { clearDiskCache: fail('no activity'), clearMemoryCache: answer(false) } },
  async ({ clearImages }, phone) => {
    await clearImages()
    return phone.asked('ExpoImage').flat()
  },
  ['clearMemoryCache', 'clearDiskCache'],
])

facility<typeof import('../../src/platform/screenCapture')>(
  'screenCapture',
  [
    'in force until every key is released',
    {},
    async ({ loadScreenCapture }, phone) => {
      const capture = loadScreenCapture()!
      for (const key of ['a', 'b']) await capture.block(key)
      for (const key of ['a', 'b']) await capture.release(key)
      return phone.asked('ExpoScreenCapture').flat()
    },
    ['preventScreenCapture', 'preventScreenCapture', 'allowScreenCapture'],
  ],
  [
    'below Android 14 nobody listens for screenshots, which would need the right to read photos',
    { ExpoDevice: { platformApiLevel: 33 } },
    ({ loadScreenCapture }, phone) => {
      loadScreenCapture()!.onScreenshot(() => {})
      return phone.modules.ExpoScreenCapture.listenerCount('onScreenshot')
    },
    0,
  ],
  ['missing', { ExpoScreenCapture: null }, p => p.loadScreenCapture(), null],
)

facility<typeof import('../../src/platform/secureStorage')>(
  'secureStorage',
  [
    'written, read and deleted',
    {},
    async ({ setSecureItem, getSecureItem, deleteSecureItem }) => {
      await setSecureItem('mevra.key', 'value')
      const read = await getSecureItem('mevra.key')
      await deleteSecureItem('mevra.key')
      return [read, await getSecureItem('mevra.key')]
    },
    ['value', null],
  ],
  [
    'what can not be decrypted is an error',
    { ExpoSecureStore: { getValueWithKeyAsync: fail('Could not decrypt the value for key') } },
    p => reason(p.getSecureItem('mevra.key')),
    'Could not decrypt the value for key',
  ],
)

/** As the package's Kotlin gives it, already divided by the earth's pull. */
const AT_REST = { x: 0, y: 0.5, z: 1, timestamp: 12.5 }

facility<typeof import('../../src/platform/sensors')>(
  'sensors',
  [
    'the force on the phone, until one stops listening',
    {},
    async ({ loadSensors }, phone) => {
      const sensors = loadSensors()!
      const felt: unknown[] = [await sensors.isAvailable(), await sensors.requestPermission()]
      const stop = sensors.listen(20, g => felt.push(g))
      phone.tell('ExponentAccelerometer', 'accelerometerDidUpdate', AT_REST)
      stop()
      phone.tell('ExponentAccelerometer', 'accelerometerDidUpdate', AT_REST)
      return [...felt, phone.asked('ExponentAccelerometer').at(-1)]
    },
    [true, true, { x: 0, y: 0.5, z: 1 }, ['setUpdateInterval', 20]],
  ],
  ['missing', { ExponentAccelerometer: null }, p => p.loadSensors(), null],
)

facility<typeof import('../../src/platform/share')>(
  'share',
  ['Android says "shared" also when it was dismissed', {}, p => p.shareText('text', 'title'), undefined],
  [
    'another window is still open',
    { ExpoSharing: { shareAsync: fail('Another share request is being processed now.') } },
    p => reason(p.loadSharing()!.share('file:///a.jpg', 'image/jpeg')),
    'Another share request is being processed now.',
  ],
  ['missing', { ExpoSharing: null }, p => p.loadSharing(), null],
)

facility<typeof import('../../src/platform/speech')>(
  'speech',
  [
    'the microphone refused',
    { ExpoSpeechRecognition: { requestPermissionsAsync: answer(REFUSED) } },
    p => p.loadSpeech()!.requestPermission(),
    false,
  ],
  [
    'a recording with what was said',
    {},
    ({ loadSpeech }, phone) => {
      const heard: unknown[] = []
      const stop = loadSpeech()!.listen({
        result: (text, final) => heard.push(text, final),
        audioEnd: uri => heard.push(uri),
        error: code => heard.push(code),
        end: () => heard.push('end'),
      })
      const tell = (event: string, payload?: object) => phone.tell('ExpoSpeechRecognition', event, payload)
      tell('result', { results: [{ transcript: 'coffee', confidence: 0, segments: [] }], isFinal: false })
      tell('result', { results: [{ transcript: '', confidence: 0, segments: [] }], isFinal: true })
      tell('error', { error: 'no-speech', message: 'No speech was detected.', code: 7 })
      tell('audioend', { uri: 'file:///cache/recording_1.wav', timestamp: 1 })
      tell('end')
      stop()
      tell('end')
      return heard
    },
    ['coffee', false, '', true, 'no-speech', 'file:///cache/recording_1.wav', 'end'],
  ],
  ['missing', { ExpoSpeechRecognition: null }, p => p.loadSpeech(), null],
)

facility<typeof import('../../src/platform/storage')>(
  'storage',
  [
    'written, read, listed and removed',
    {},
    async ({ storage }) => {
      await storage.setMany([
        ['a', '1'],
        ['b', '2'],
      ])
      await storage.removeMany(['a'])
      return [await storage.get('a'), await storage.get('b'), await storage.keys()]
    },
    [null, '2', ['b']],
  ],
  [
    'no room left',
    {
      RNCAsyncStorage: {
        multiSet: (_: unknown, done: (error: object) => void) =>
          done({ message: 'database or disk is full' }),
      },
    },
    p => reason(p.storage.set('a', '1')),
    'database or disk is full',
  ],
)

facility<typeof import('../../src/platform/vectorMap')>(
  'vectorMap',
  ['there', {}, p => Object.keys(p.loadMapLibre()!), ['Map', 'Camera', 'GeoJSONSource', 'Layer', 'Marker']],
  ['missing', { MLRNMapViewModule: null }, p => p.loadMapLibre(), null],
)

facility<typeof import('../../src/platform/video')>(
  'video',
  ['there', {}, p => Object.keys(p.loadVideo()!), ['usePlayer', 'View']],
  ['missing', { ExpoVideo: null }, p => p.loadVideo(), null],
)

test('every file with a half for the phone is asked here', () => {
  const twins = readdirSync(join(root, 'src/platform')).flatMap(
    file => /^(\w+)\.web\.tsx?$/.exec(file)?.[1] ?? [],
  )
  expect([...known].sort()).toEqual(twins.sort())
})
