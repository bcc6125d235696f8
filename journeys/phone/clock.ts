/** The phone's clock: it runs like any other until a test lets time pass. */
export function createClock(run: (work: () => void) => void) {
  interface Timer {
    at: number
    every: number | null
    work(): void
    wake?: ReturnType<typeof setTimeout>
  }
  const timers = new Map<number, Timer>()
  let ahead = 0
  let lastId = 0
  let isOver = false
  const now = () => Date.now() + ahead
  const uptime = () => performance.now() + ahead

  function ring(id: number): void {
    const timer = timers.get(id)
    if (!timer) return
    clearTimeout(timer.wake)
    if (timer.every === null) timers.delete(id)
    else wait(id, timer, timer.every)
    run(timer.work)
  }
  function wait(id: number, timer: Timer, ms: number): void {
    if (isOver) return
    timer.at = now() + ms
    timer.wake = setTimeout(ring, ms, id)
  }
  const start =
    (repeats: boolean) =>
    (work: (...values: unknown[]) => void, ms?: number, ...values: unknown[]) => {
      const delay = Math.max(0, Number(ms) || 0)
      const timer: Timer = { at: 0, every: repeats ? delay : null, work: () => work(...values) }
      timers.set(++lastId, timer)
      wait(lastId, timer, delay)
      return lastId
    }
  const stop = (id: number) => {
    clearTimeout(timers.get(id)?.wake)
    timers.delete(id)
  }

  return {
    now,
    uptime,
    setTimeout: start(false),
    setInterval: start(true),
    clear: stop,
    /** What was due meanwhile happens now, once, as on a phone that wakes up. */
    pass(ms: number) {
      ahead += ms
      const due = [...timers].filter(([, timer]) => timer.at <= now()).sort(([, a], [, b]) => a.at - b.at)
      for (const [id] of due) ring(id)
    },
    end() {
      isOver = true
      for (const id of timers.keys()) stop(id)
    },
  }
}
