/** Ends what a call began: a listener, a watch. */
export type Stop = () => void

export interface Permission {
  granted: boolean
  /** False: only the system's settings can change it. */
  canAskAgain: boolean
}

/** Runs `load` on the first call and keeps its answer; a throw counts as null. */
export function once<T>(load: () => T | null): () => T | null {
  let answer: T | null | undefined
  return () => {
    if (answer !== undefined) return answer
    try {
      answer = load()
    } catch {
      answer = null
    }
    return answer
  }
}
