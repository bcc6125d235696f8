import { useState } from 'react'

interface Row {
  id: string
}

/**
 * For rows that go with a call: each is gone at once, also from lists that were asked for meanwhile, and is back when
 * its call fails. `drop` takes it out of the list for good, `load` asks for the list anew.
 */
export function useTakeOut<Item extends Row>(
  list: readonly Item[],
  drop: (id: string) => void,
  load: () => unknown,
): { shown: Item[]; takeOut(id: string, call: () => Promise<unknown>): Promise<void> } {
  const [leaving, setLeaving] = useState<ReadonlySet<string>>(new Set())
  return {
    shown: list.filter(({ id }) => !leaving.has(id)),
    async takeOut(id, call) {
      setLeaving(now => new Set([...now, id]))
      try {
        await call()
        drop(id)
      } finally {
        setLeaving(now => new Set([...now].filter(one => one !== id)))
        load() // what is on its way was asked for before
      }
    },
  }
}
