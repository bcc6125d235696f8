/**
 * Exports an empty object, so this locale supplies no strings itself.
 */
export const ar = {}
