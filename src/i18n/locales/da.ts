/**
 * Provides an empty string table, so no text comes from it.
 */
export const da = {}
