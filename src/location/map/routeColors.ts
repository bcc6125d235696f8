export const ROUTE_PALETTE = [
  '#3B82F6',
  '#F97316',
  '#10B981',
  '#EC4899',
  '#8B5CF6',
  '#06B6D4',
  '#EAB308',
  '#EF4444',
  '#047857',
  '#4F46E5',
  '#84CC16',
  '#A16207',
] as const

export function routeColor(index: number): string {
  return ROUTE_PALETTE.at(index % ROUTE_PALETTE.length)!
}

/** Each person's colour, by their place in the list. */
export function routeColors(userIds: string[]): Record<string, string> {
  return Object.fromEntries(userIds.map((id, index) => [id, routeColor(index)]))
}
