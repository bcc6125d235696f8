/**
 * Exports a bare object, so a nested read needs a guard.
 */
export const el = {}
