/**
 * Exports an empty locale object; its name is what importers rely on.
 */
export const lv = {}
