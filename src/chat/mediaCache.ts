export function sweepMediaCache(_maxAgeMs: number): void {}
