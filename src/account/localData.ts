export async function purgeRetiredLocalData(): Promise<void> {}
