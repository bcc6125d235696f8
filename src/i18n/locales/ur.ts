export const ur = {}
