import { sessionGuard } from '../services/sessionGuard'
import { createStore } from '../services/store'

interface Calls<Prefs> {
  get(): Promise<Prefs>
  /** Takes only what changes, and answers the whole record. */
  update(changes: Partial<Prefs>): Promise<Prefs>
}

/** Changes that go to the server one after the other. */
interface Lane<Prefs> {
  waiting: Partial<Prefs> | null
  sending: Partial<Prefs> | null
  /** Runs while more may come. */
  timer?: ReturnType<typeof setTimeout>
  quiet?: true
}

/**
 * Settings that the server keeps. A change shows at once; what the server answers, or refuses, touches only the
 * fields that were sent, and only as long as they haven't been changed again.
 */
export function createServerPrefs<Prefs extends object>(
  calls: Calls<Prefs>,
  refused: (error: unknown) => void,
) {
  type Key = keyof Prefs
  const keysOf = (part: object) => Object.keys(part) as Key[]
  const shown = createStore<Prefs | null>(null)
  const isMine = sessionGuard()
  const lanes = new Map<string, Lane<Prefs>>()
  /** Counts the changes of each field. */
  const versions = new Map<Key, number>()
  /** What the server has said last. */
  const told = {} as Prefs

  /** Shows the server's word on `keys`, but for those that were changed after `asked`. */
  function showTold(keys: Key[], asked: ReadonlyMap<Key, number>): void {
    const unchanged = keys.filter(key => versions.get(key) === asked.get(key))
    const part = Object.fromEntries(unchanged.map(key => [key, told[key]]))
    shown.set({ ...(shown.get() ?? told), ...part })
  }

  async function send(lane: Lane<Prefs>): Promise<void> {
    clearTimeout(lane.timer)
    lane.timer = undefined
    while (lane.waiting && !lane.sending && !lane.timer && isMine()) {
      const body = lane.waiting
      const asked = new Map(versions)
      lane.waiting = null
      lane.sending = body
      try {
        const answer = await calls.update(body)
        for (const key of keysOf(body)) told[key] = answer[key]
      } catch (error) {
        if (isMine() && !lane.quiet) refused(error)
      }
      lane.sending = null
      if (isMine()) showTold(keysOf(body), asked)
    }
  }

  return {
    use: shown.use,
    get: shown.get,

    async load(): Promise<void> {
      const asked = new Map(versions)
      const answer = await calls.get()
      // the answer may know nothing of what is on its way to the server
      const onTheirWay = [...lanes.values()].flatMap(({ waiting, sending }) =>
        keysOf({ ...waiting, ...sending }),
      )
      const keys = keysOf(answer).filter(key => !onTheirWay.includes(key))
      for (const key of keys) told[key] = answer[key]
      showTold(keys, asked)
    },

    /** Changes of one lane that come within `delayMs` of each other go out together. */
    change(lane: string, part: Partial<Prefs>, delayMs = 0): void {
      const before = shown.get()
      if (!before) return
      for (const key of keysOf(part)) versions.set(key, (versions.get(key) ?? 0) + 1)
      shown.set({ ...before, ...part })

      const entry = lanes.get(lane) ?? { waiting: null, sending: null }
      lanes.set(lane, entry)
      entry.waiting = { ...entry.waiting, ...part }
      entry.quiet = undefined
      clearTimeout(entry.timer)
      entry.timer = delayMs > 0 ? setTimeout(send, delayMs, entry) : undefined
      if (delayMs === 0) void send(entry)
    },

    /** Sends what still waits for more, without a word if that fails: the user has gone on. */
    leave(): void {
      for (const lane of lanes.values()) {
        if (!lane.timer) continue
        lane.quiet = true
        void send(lane)
      }
    },
  }
}
