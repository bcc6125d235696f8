export const ro = {}
