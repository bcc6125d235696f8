/**
 * Exports an object with no sections and therefore no translated text.
 */
export const hu = {}
