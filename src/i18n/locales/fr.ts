/**
 * Has no entries, so merging it over other strings changes nothing.
 */
export const fr = {}
