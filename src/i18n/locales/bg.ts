/**
 * Holds no keys, so looking up any text here yields undefined.
 */
export const bg = {}
