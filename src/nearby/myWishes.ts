export function stopWish(_activityType: string): void {}
