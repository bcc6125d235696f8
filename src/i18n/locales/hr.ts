/**
 * Offers no strings, so any key looked up here is undefined.
 */
export const hr = {}
