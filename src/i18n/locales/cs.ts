/**
 * Exports a locale table with no entries, leaving every key undefined.
 */
export const cs = {}
