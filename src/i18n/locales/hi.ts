/**
 * Exports an empty table; spreading it into another adds no keys.
 */
export const hi = {}
