import { io, type Socket } from 'socket.io-client'
import { onAppState } from '../../platform/appState'
import type { Stop } from '../../platform/once'
import { classifyNetworkFailure, socketBaseUrl } from '../../services/baseUrl'
import { reportNoConnection } from '../../services/client'
import { installIdQuery } from '../../services/installId'
import { log } from '../../services/log'
import { withoutNulls } from '../../services/parseJson'
import { noteServerReached, onServerBack, probeNow } from '../../services/reachability'
import { invalidateRecentGets } from '../../services/recentGets'
import type { Id } from '../../services/records/common'
import type { Answer, ClientEvents, Payload, Question, ServerEvents } from '../../services/records/socket'
import { redactBody } from '../../services/redact'
import { TOS_UPDATE_REQUIRED } from '../../services/signals'
import {
  accessToken,
  accessTokenDue,
  ensureFreshToken,
  handleSessionRevoked,
  handleTosUpdateRequired,
  hasRefreshToken,
  recoverSession,
} from '../../services/tokens'
import { watchNetworkRegained } from './networkWatch'
import {
  LINE_BACK_EVERY_MS,
  NETWORK_SETTLE_MS,
  RECONNECT,
  reconnectCatchUpDelay,
  refusedRetryMs,
  shouldReconnectNow,
  TOKEN_RETRY_MS,
} from './reconnect'

const ACK_TIMEOUT_MS = 8000
const logger = log('ws')

export type AppSocket = Socket<ServerEvents, ClientEvents>

interface Connection {
  socket: AppSocket
  close(): void
}

let current: (Connection & { key: string }) | null = null

/** The connection of that user, open or on its way. There is one at a time. */
export function connectRealtime(key: string): AppSocket {
  if (current?.key === key) return current.socket
  disconnectRealtime()
  current = { key, ...open() }
  return current.socket
}

export function disconnectRealtime(): void {
  current?.close()
  current = null
}

function open(): Connection {
  const url = socketBaseUrl()
  const socket: AppSocket = io(url, {
    path: '/socket.io',
    transports: ['websocket'],
    query: installIdQuery(),
    forceNew: true, // a kept manager would go on with the address of the last connection
    ...RECONNECT,
    auth: async give => {
      const { engine } = socket.io
      await ensureFreshToken()
      // The line may have been replaced meanwhile. The new one asks for itself, and the server hangs up on whoever
      // greets it twice.
      if (engine === socket.io.engine) give({ token: accessToken() ?? '' })
    },
  })

  let closed = false
  let renewed = false // the token, since the last time it was good enough
  let retry: ReturnType<typeof setTimeout> | undefined
  let settling: ReturnType<typeof setTimeout> | undefined
  let returning: ReturnType<typeof setTimeout> | undefined
  let nextReturn = 0

  /** The library closes an attempt that hangs only once it is open, and a browser begins no other one before that. */
  const hangUp = () => Reflect.get(socket.io.engine.transport, 'ws')?.close()
  const replace = () => {
    socket.disconnect() // also forgets how long the next wait would be
    hangUp()
    socket.connect()
  }
  const resume = () => {
    if (!closed && !socket.active && accessToken()) socket.connect()
  }
  const retryIn = (ms: number) => {
    clearTimeout(retry)
    retry = setTimeout(resume, ms)
  }

  const reconnectNow = () => {
    clearTimeout(returning)
    if (!shouldReconnectNow(socket)) return
    logger.info('back online / foreground: reconnecting now')
    if (socket.io._readyState === 'closed') replace()
    else reconnectIn(RECONNECT.timeout) // an attempt is under way, and may come to nothing
  }
  const reconnectIn = (ms: number) => {
    clearTimeout(returning)
    returning = setTimeout(reconnectNow, ms)
  }
  const stopForeground = onAppState(state => {
    if (state !== 'active') return
    // while a phone sleeps the server gives the line up, and the timer that would tell sleeps as well
    if (socket.connected && socket.io.engine._hasPingExpired()) replace()
    else reconnectNow()
  })
  const stopServer = onServerBack(() => {
    if (performance.now() < nextReturn) return // since the last time the client waits a few seconds only
    nextReturn = performance.now() + LINE_BACK_EVERY_MS
    reconnectIn(reconnectCatchUpDelay(1, Math.random()))
  })
  const stopNetwork = watchNetworkRegained(() => {
    clearTimeout(settling)
    settling = setTimeout(() => {
      logger.info('network back or changed: replacing the connection now')
      replace()
    }, NETWORK_SETTLE_MS)
  })

  socket.on('connect', () => {
    renewed = false
    invalidateRecentGets()
    logger.info(`connected to ${url}`, { id: socket.id, transport: socket.io.engine.transport.name })
    noteServerReached()
  })
  socket.on('disconnect', reason => {
    logger.warn(`disconnected: ${reason}`)
    if (reason !== 'io server disconnect') return // the client comes back by itself
    if (closed || !accessTokenDue()) {
      logger.warn('server closed the connection')
      return
    }
    logger.info('server closed the connection: access token expired, reconnecting with a new one')
    socket.connect()
  })
  socket.on('session:revoked', () => {
    logger.warn('server ended this session, signing out')
    socket.disconnect()
    handleSessionRevoked()
  })
  socket.on('connect_error', error => {
    const { message } = error
    const retrying = socket.active
    if (message === 'timeout') hangUp()
    if (message === TOS_UPDATE_REQUIRED) {
      logger.warn('connect_error: terms update required, signing out')
      socket.disconnect()
      handleTosUpdateRequired()
    } else if (message === 'unauthorized' && !retrying) {
      socket.disconnect()
      void renewToken()
    } else if (classifyNetworkFailure(error) === 'tls') {
      logger.error(`connect_error: TLS handshake / certificate failure: ${message}`, { url, retrying })
    } else if (retrying) {
      logger.warn(`connect_error (retrying): ${message}`, { url })
      // some networks let calls through and no lasting connection: then the server is there
      void probeNow().then(answers => {
        if (!answers && !closed) reportNoConnection()
      })
    } else {
      const delayMs = refusedRetryMs(message)
      if (delayMs === null) {
        logger.error(`connect_error (refused, not retrying): ${message}`, { url })
        return
      }
      const seconds = Math.round(delayMs / 1000)
      logger.warn(`connect_error (refused for now, retrying in ${seconds} s): ${message}`, { url })
      retryIn(delayMs)
    }
  })

  async function renewToken(): Promise<void> {
    if (renewed || !hasRefreshToken()) {
      logger.warn('connect_error: session no longer valid, signing out')
      handleSessionRevoked()
      return
    }
    logger.warn('connect_error: access token refused, refreshing')
    const result = await recoverSession(accessToken() ?? '')
    if (closed || result === 'signed_out') return
    if (result === 'retry') {
      renewed = true
      resume()
    } else {
      retryIn(TOKEN_RETRY_MS)
    }
  }

  // before anybody who hears of the news can read it or ask for more
  socket.onAny((_, ...news) => {
    withoutNulls(news)
    invalidateRecentGets()
  })
  if (logger.enabled('trace')) {
    const trace =
      (direction: string) =>
      (event: string, ...args: unknown[]) => {
        const payload = redactBody(args.filter(arg => typeof arg !== 'function'))
        logger.trace(`${direction} ${event}`, { payload })
      }
    socket.onAny(trace('<='))
    socket.onAnyOutgoing(trace('=>'))
  }

  return {
    socket,
    close() {
      closed = true
      clearTimeout(retry)
      clearTimeout(settling)
      clearTimeout(returning)
      stopForeground()
      stopServer()
      stopNetwork()
      socket.disconnect()
      hangUp()
    },
  }
}

/** Hears these events until what it gives is called; with a `roomId` only those of this room. */
export function listen(socket: AppSocket, handlers: Partial<ServerEvents>, roomId?: Id): Stop {
  const listeners = Object.entries(handlers).map(([event, handle]) => {
    const listener = (news: unknown) => {
      const { room_id, intent_id } = Object(news) // an activity and its room have the same
      if (!roomId || (room_id ?? intent_id) === roomId) (handle as (news: unknown) => void)(news)
    }
    return [event as keyof ServerEvents, listener] as const
  })
  for (const [event, listener] of listeners) socket.on(event, listener)
  return () => {
    for (const [event, listener] of listeners) socket.off(event, listener)
  }
}

/** Never fails: no answer in time is one, `network_error`. */
export async function emitWithAck<Event extends Question>(
  socket: AppSocket,
  event: Event,
  payload: Payload<Event>,
  timeoutMs = ACK_TIMEOUT_MS,
): Promise<Answer<Event>> {
  try {
    const line: Socket = socket.timeout(timeoutMs)
    return withoutNulls(await line.emitWithAck<string>(event, payload))
  } catch {
    return { ok: false, error: 'network_error' }
  }
}

export function reactWithAck(
  socket: AppSocket,
  payload: Payload<'chat:react'>,
  timeoutMs = ACK_TIMEOUT_MS,
): Promise<Answer<'chat:react'>> {
  return emitWithAck(socket, 'chat:react', payload, timeoutMs)
}
