export const sk = {}
