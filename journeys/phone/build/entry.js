// The app as it ships, with its door to the device open for tests.
const files = require.context('../../../src/platform', false, /^\.\/\w+\.tsx?$/)

const app = {
  start: () => require('expo-router/entry'),
  /** `alert`: what the phone's half of that file exports. */
  platform: name => files(files.keys().find(key => key.replace(/\.tsx?$/, '') === `./${name}`)),
  chime: require('../../../assets/a11y-chime.wav'),
  native: () => [require('react-native-reanimated'), require('react-native-worklets')],
}
globalThis.mevrando = app
