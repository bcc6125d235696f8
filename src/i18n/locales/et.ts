/**
 * Supplies an empty locale object that can still be imported by name.
 */
export const et = {}
