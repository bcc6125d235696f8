export async function loadAppFonts(): Promise<void> {}
