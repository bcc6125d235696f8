export interface Loader {
  /** Asks, or joins those who wait. What was already on its way is asked for again, since it may lack the latest. */
  load(): Promise<void>
  /** Something was learnt otherwise: the answer that is on its way is out of date. */
  outdate(): void
  /** Nobody wants the answer any more, as after a sign-out. */
  drop(): void
}

/**
 * One question at a time for all who ask, and one more if anything has changed meanwhile. `ask` writes what it was
 * answered only while `isCurrent()`.
 */
export function createLoader(ask: (isCurrent: () => boolean) => Promise<void>): Loader {
  let version = 0
  let running: { done: Promise<void> } | null = null

  function begin(): { done: Promise<void> } {
    const run = { done: Promise.resolve() }
    const isMine = () => run === running
    const loop = async () => {
      for (let asked = -1; isMine() && asked !== version; ) {
        await null // those who ask at the same moment share one answer
        asked = version
        const isCurrent = () => isMine() && asked === version
        try {
          await ask(isCurrent)
        } catch (error) {
          if (isCurrent()) throw error
        }
      }
    }
    running = run
    run.done = loop().finally(() => {
      if (isMine()) running = null
    })
    return run
  }

  return {
    load() {
      version += 1
      return (running ?? begin()).done
    },
    outdate() {
      version += 1
    },
    drop() {
      running = null
    },
  }
}
