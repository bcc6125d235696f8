import { useSyncExternalStore } from 'react'

export interface Store<T> {
  get(): T
  set(value: T): void
  subscribe(changed: () => void): () => void
  reset(): void
  use(): T
}

/** A value that screens share. Setting the value that is already there tells nobody. */
export function createStore<T>(initial: T): Store<T> {
  let value = initial
  const subscribers = new Set<() => void>()

  const get = () => value
  const set = (next: T) => {
    if (Object.is(next, value)) return
    value = next
    for (const changed of [...subscribers]) changed()
  }
  const subscribe = (changed: () => void) => {
    // a fresh function for each subscription, so that subscribing one twice and leaving once keeps the other
    const entry = () => changed()
    subscribers.add(entry)
    return () => {
      subscribers.delete(entry)
    }
  }
  return {
    get,
    set,
    subscribe,
    reset: () => set(initial),
    use: () => useSyncExternalStore(subscribe, get, get),
  }
}
