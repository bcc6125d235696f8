/**
 * The fonts are part of the app: the plugin of expo-font in `app.json` puts them where the system finds each by the
 * name of its file. Each weight is a face of its own, since Android doesn't choose one.
 */
export async function loadFonts(): Promise<void> {}
