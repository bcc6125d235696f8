/**
 * Numbers the runs of a load: each call begins a run and gives the question whether it is still the newest.
 * A change or a sign-out begins a run too, without asking, and so voids every reply that is on its way.
 */
export function numberedRuns(): () => () => boolean {
  let newest = 0
  return () => {
    newest += 1
    const mine = newest
    return () => mine === newest
  }
}
