/**
 * Exports a table without sections, so it overrides no text itself.
 */
export const fi = {}
