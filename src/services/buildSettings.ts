/**
 * What a build fixes. Each name is written out in full: the bundler fills in a setting only where it finds
 * exactly that text.
 */
export const buildSettings = {
  /** Empty in a browser build: the server that the page came from. */
  apiUrl: process.env.EXPO_PUBLIC_API_URL ?? '',
  logLevel: process.env.EXPO_PUBLIC_LOG_LEVEL ?? '',
  lab: process.env.EXPO_PUBLIC_LAB ?? '',
  googleWebClientId: process.env.EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID ?? '',
  supportChatUrl: process.env.EXPO_PUBLIC_SUPPORT_CHAT_URL || 'https://sahar.org.il',
  helplineDirectoryUrl: process.env.EXPO_PUBLIC_HELPLINE_DIRECTORY_URL || 'https://findahelpline.com',
  storeUrl: process.env.EXPO_PUBLIC_STORE_URL || 'https://play.google.com',
  googleIosClientId: process.env.EXPO_PUBLIC_GOOGLE_IOS_CLIENT_ID ?? '',
}
