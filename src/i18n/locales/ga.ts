/**
 * Keeps the named export available while supplying no strings at all.
 */
export const ga = {}
