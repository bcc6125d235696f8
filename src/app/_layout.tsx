export { RootLayout as default } from '../shell/RootLayout'
export { screenSettings as unstable_settings } from '../shell/ScreenFailed'
