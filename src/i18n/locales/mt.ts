export const mt = {}
