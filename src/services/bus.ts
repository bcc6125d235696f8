/** Listeners in the order in which they came; what is said while nobody listens is lost. */
export function createBus<Args extends unknown[]>() {
  const listeners = new Set<(...args: Args) => void>()
  return {
    on(listener: (...args: Args) => void): () => void {
      // a fresh function for each, so that one that listens twice and leaves once still listens
      const entry = (...args: Args) => listener(...args)
      listeners.add(entry)
      return () => {
        listeners.delete(entry)
      }
    },
    emit(...args: Args): void {
      for (const listener of [...listeners]) listener(...args)
    },
    hasListeners: () => listeners.size > 0,
  }
}
