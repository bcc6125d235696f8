/**
 * Defines no translations; reading any section from it gives undefined.
 */
export const de = {}
