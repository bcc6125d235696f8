/**
 * Defines an empty string table, which leaves other tables unchanged when merged.
 */
export const it = {}
