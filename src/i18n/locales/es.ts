/**
 * Carries no text of its own; every section is undefined here.
 */
export const es = {}
