import { useSyncExternalStore } from 'react'
import { createBus } from './bus'

export interface Store<T> {
  get(): T
  set(value: T): void
  subscribe(changed: () => void): () => void
  reset(): void
  use(): T
  /** Draws anew only when what is picked is another value. */
  usePart<Part>(pick: (value: T) => Part): Part
}

/** A value that screens share. Setting the value that is already there tells nobody. */
export function createStore<T>(initial: T): Store<T> {
  let value = initial
  const changes = createBus<[]>()

  const get = () => value
  const set = (next: T) => {
    if (Object.is(next, value)) return
    value = next
    changes.emit()
  }
  return {
    get,
    set,
    subscribe: changes.on,
    reset: () => set(initial),
    use: () => useSyncExternalStore(changes.on, get, get),
    usePart: pick => {
      const part = () => pick(value)
      return useSyncExternalStore(changes.on, part, part)
    },
  }
}
