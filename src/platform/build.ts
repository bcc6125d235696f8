/** Whatever only development builds show asks this. A build with the hook counts, so that journeys see it too. */
export const isDevelopment = __DEV__ || process.env.EXPO_PUBLIC_PLATFORM_HOOK === '1'
