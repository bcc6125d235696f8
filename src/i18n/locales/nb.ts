export const nb = {}
