const RADIUS = 84
const SPREAD_DEG = 84

/** Where an action stands, from the middle of the photo: towards the end side and down. */
export function orbitPlace(index: number, count: number): { x: number; y: number } {
  const degrees = (index * SPREAD_DEG) / (count - 1) - SPREAD_DEG / 2
  const angle = (degrees * Math.PI) / 180
  return { x: Math.round(RADIUS * Math.cos(angle)), y: Math.round(RADIUS * Math.sin(angle)) }
}
