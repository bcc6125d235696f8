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
  /** For pushes; without it there are none. */
  pushProjectId: process.env.EXPO_PUBLIC_PUSH_PROJECT_ID ?? '',
  whatsappUrl: process.env.EXPO_PUBLIC_WHATSAPP_URL || 'https://wa.me',
  facebookUrl: process.env.EXPO_PUBLIC_FACEBOOK_URL || 'https://www.facebook.com',
  supportChatUrl: process.env.EXPO_PUBLIC_SUPPORT_CHAT_URL || 'https://sahar.org.il',
  helplineDirectoryUrl: process.env.EXPO_PUBLIC_HELPLINE_DIRECTORY_URL || 'https://findahelpline.com',
  storeUrl: process.env.EXPO_PUBLIC_STORE_URL || 'https://play.google.com',
  wazeUrl: process.env.EXPO_PUBLIC_WAZE_URL || 'https://waze.com',
  googleMapsUrl: process.env.EXPO_PUBLIC_GOOGLE_MAPS_URL || 'https://www.google.com',
  /** Undefined: the server's own. */
  mapStyleUrl: process.env.EXPO_PUBLIC_MAP_STYLE_URL,
  mapStyleDarkUrl: process.env.EXPO_PUBLIC_MAP_STYLE_DARK_URL,
  /** Draws the map where those have no https. */
  freeMapStyleUrl:
    process.env.EXPO_PUBLIC_FREE_MAP_STYLE_URL || 'https://tiles.openfreemap.org/styles/liberty',
  freeMapStyleDarkUrl:
    process.env.EXPO_PUBLIC_FREE_MAP_STYLE_DARK_URL || 'https://tiles.openfreemap.org/styles/dark',
  /** Named beside what they give. */
  mapDataUrl: process.env.EXPO_PUBLIC_MAP_DATA_URL || 'https://www.openstreetmap.org/copyright',
  mapTilesUrl: process.env.EXPO_PUBLIC_MAP_TILES_URL || 'https://openfreemap.org',
  weatherUrl: process.env.EXPO_PUBLIC_WEATHER_URL || 'https://open-meteo.com',
  /** Of those who say where a network is. */
  ipGeolocationUrl: process.env.EXPO_PUBLIC_IP_GEOLOCATION_URL || 'https://db-ip.com',
}
