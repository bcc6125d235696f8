const MOST = 300

/** Places are asked about for as long as the app runs, so the first ones make room for new ones. */
export function keepPlace<T>(cache: Map<string, T>, key: string, value: T): void {
  if (cache.size >= MOST && !cache.has(key)) cache.delete(cache.keys().next().value!)
  cache.set(key, value)
}
