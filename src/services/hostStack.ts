export interface Host {
  id: number
  unregister(): void
}

/**
 * A window that covers the others has a host of its own for what may be asked or told meanwhile: only the newest
 * one does it. `changed` hears of each that comes or goes.
 */
export function createHostStack(changed: () => void = () => undefined) {
  const hosts: number[] = []
  let last = 0
  return {
    /** `id`: what the host had before; it gets its old place among the others. */
    register(id = last + 1): Host {
      last = Math.max(last, id)
      hosts.push(id)
      hosts.sort((a, b) => a - b)
      changed()
      return {
        id,
        unregister() {
          const place = hosts.indexOf(id)
          if (place < 0) return
          hosts.splice(place, 1)
          changed()
        },
      }
    },
    isTop: (id: number) => hosts.at(-1) === id,
    isEmpty: () => hosts.length === 0,
  }
}
