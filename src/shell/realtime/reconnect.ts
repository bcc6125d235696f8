/** How the socket's client comes back by itself after a lost connection. */
export const RECONNECT = {
  reconnectionDelay: 1000,
  reconnectionDelayMax: 30_000,
  randomizationFactor: 0.5,
  timeout: 8000,
}

/** After the network is back it may change once more, as from mobile data to Wi-Fi. */
export const NETWORK_SETTLE_MS = 1000
/** The token was refused, and there was no getting another one. */
export const TOKEN_RETRY_MS = 20_000

const REFUSED_RETRY_MS = 30_000
const CATCH_UP_SPREAD_MS = 2000
/** After the app has come to the front the line is mostly there again by then: one comeback for both. */
export const LINE_WAIT_MS = 2000
/** A line that breaks every few seconds must not have everything read again each time. */
export const LINE_BACK_EVERY_MS = 10_000
/** Where every other call is lost, the screens must not be read again after each. */
export const SERVER_BACK_EVERY_MS = 30_000
/** The lists could not be read although the connection stands: no event may come to try it again. */
export const CATCH_UP_RETRY_MS = 10_000

/** The least and the most that the client waits before an attempt, counted from 0. */
export function reconnectDelayRange(attempt: number): [leastMs: number, mostMs: number] {
  const { reconnectionDelay, reconnectionDelayMax, randomizationFactor } = RECONNECT
  const base = Math.min(reconnectionDelayMax, reconnectionDelay * 2 ** attempt)
  return [
    Math.floor(base * (1 - randomizationFactor)),
    Math.min(reconnectionDelayMax, Math.ceil(base * (1 + randomizationFactor))),
  ]
}

/** Down, and the client still tries: a client that has stopped has been refused. */
export function shouldReconnectNow(socket: { connected: boolean; active: boolean }): boolean {
  return !socket.connected && socket.active
}

export const TRANSIENT_REFUSALS: ReadonlySet<string> = new Set(['too_many_connections', 'rate_limited'])

/** When to try again after a refusal; null: not at all. */
export function refusedRetryMs(message: string, random = Math.random): number | null {
  return TRANSIENT_REFUSALS.has(message) ? Math.round(REFUSED_RETRY_MS * (0.75 + random() * 0.5)) : null
}

/** All phones lose a server that restarts at the same moment; they must not all read their lists at once. */
export function reconnectCatchUpDelay(connectCount: number, random: number): number {
  if (connectCount <= 0) return 0
  return Math.round(Math.min(Math.max(random, 0), 1) * CATCH_UP_SPREAD_MS)
}
