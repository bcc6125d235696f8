export async function loadStoredAppLock(): Promise<void> {}
