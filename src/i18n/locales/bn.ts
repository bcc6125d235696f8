/**
 * Contributes no strings; a key added here must be nested by section.
 */
export const bn = {}
