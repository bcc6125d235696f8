/**
 * Supplies no entries, so text for this locale cannot come from here.
 */
export const lt = {}
