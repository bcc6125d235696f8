export const sl = {}
