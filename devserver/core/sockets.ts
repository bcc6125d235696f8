import { setTimeout as pause } from 'node:timers/promises'
import type { FastifyInstance } from 'fastify'
import { Server, type Socket } from 'socket.io'
import type { Id } from '../../src/services/records/common'
import type { ClientEvents, ServerEvents, ServerNews } from '../../src/services/records/socket'
import type { World } from '../world'
import type { Session, User } from './people'
import { Refusal, refuse } from './refusal.ts'

export interface SocketCall {
  user: User
  session: Session
  socket: Socket<ClientEvents, ServerEvents>
  payload: unknown
}
type News = keyof ServerNews

/** The library's own types don't follow an event that may be several. */
function tell<Event extends News>(whom: { emit: unknown }, event: Event, payload: ServerNews[Event]): void {
  ;(whom as { emit(event: string, payload: unknown): void }).emit(event, payload)
}

interface Refused {
  message: string
  user?: Id
  left: number
}

export function createSockets(world: World, app: FastifyInstance) {
  const io = new Server<ClientEvents, ServerEvents>(app.server, {
    cors: { origin: '*' },
    allowRequest: (request, allow) => {
      if (world.settings.down) request.socket.destroy()
      allow(null, !world.settings.down)
    },
  })
  const handlers = new Map<string, (call: SocketCall) => unknown>()
  const refused = world.keep([] as Refused[])
  const onPresence: ((user: User, online: boolean) => void)[] = []

  const ofUser = (id: Id) => io.sockets.adapter.rooms.get(`user:${id}`)?.size ?? 0

  io.use((socket, next) => {
    const signedIn = world.people.authenticate(socket.handshake.auth.token)
    const wanted = refused.find(refusal => !refusal.user || refusal.user === signedIn?.user.id)
    if (wanted) {
      wanted.left--
      if (wanted.left === 0) refused.splice(refused.indexOf(wanted), 1)
      return next(new Error(wanted.message))
    }
    if (!signedIn) return next(new Error('unauthorized'))
    Object.assign(socket.data, signedIn)
    next()
  })

  io.on('connection', socket => {
    const { user, session } = socket.data as { user: User; session: Session }
    socket.join([`user:${user.id}`, `session:${session.id}`])
    if (ofUser(user.id) === 1) for (const tell of onPresence) tell(user, true)
    socket.on('disconnect', () => {
      if (ofUser(user.id) === 0) for (const tell of onPresence) tell(user, false)
    })
    socket.onAny(async (event: string, ...args: unknown[]) => {
      const last = args.at(-1)
      const acknowledge = typeof last === 'function' ? (last as (reply: unknown) => void) : () => {}
      world.clock.settle()
      const on = `socket ${event}`
      const payload = typeof args[0] === 'function' ? undefined : args[0]
      world.http.record({ user: user.id, on, path: event, query: {}, headers: {}, body: payload })
      const fault = world.faults.take(on, on, user.id)
      if (fault?.delay_ms) await pause(fault.delay_ms)
      if (fault?.cut === 'before' || !socket.connected) return
      if (fault?.reply) return acknowledge(fault.reply.body)
      const reply = await replyTo(event, { user, session, socket, payload })
      if (!fault?.cut) acknowledge({ ...reply, ...fault?.add?.body })
    })
  })

  async function replyTo(event: string, call: SocketCall): Promise<object> {
    try {
      const run = handlers.get(event) ?? refuse('not_found')
      return { ok: true, ...((await run(call)) as object | undefined) }
    } catch (error) {
      if (error instanceof Refusal) return { ok: false, ...error.body }
      console.error(error)
      return { ok: false, error: 'unknown_error' }
    }
  }

  const sockets = {
    /** What is given back is the acknowledgement's content. */
    on: (event: keyof ClientEvents, run: (call: SocketCall) => unknown) => void handlers.set(event, run),
    onPresence: (tell: (user: User, online: boolean) => void) => void onPresence.push(tell),
    isOnline: (id: Id) => ofUser(id) > 0,

    toUser<Event extends News>(id: Id, event: Event, payload: ServerNews[Event]): void {
      tell(io.to(`user:${id}`), event, payload)
    },
    toUsers<Event extends News>(ids: Iterable<Id>, event: Event, payload: ServerNews[Event]): void {
      for (const id of new Set(ids)) sockets.toUser(id, event, payload)
    },
    /** Every connection that has this chat open. */
    toRoom<Event extends News>(id: Id, event: Event, payload: ServerNews[Event]): void {
      tell(io.to(`room:${id}`), event, payload)
    },
    toAll<Event extends News>(event: Event, payload: ServerNews[Event]): void {
      tell(io, event, payload)
    },
    inRoom: (id: Id) => sockets.all().filter(socket => socket.rooms.has(`room:${id}`)),
    leave: (user: Id, room: Id) => void io.in(`user:${user}`).socketsLeave(`room:${room}`),
    all: () => [...io.sockets.sockets.values()],

    endSession(id: string): void {
      io.to(`session:${id}`).emit('session:revoked', {})
      io.in(`session:${id}`).disconnectSockets(true)
    },
    close: (user?: Id) => void (user ? io.in(`user:${user}`) : io).disconnectSockets(true),
    /** As a lost network does it: the other side hears nothing. */
    breakOff(user?: Id): void {
      for (const socket of sockets.all()) {
        if (!user || socket.data.user.id === user) socket.request.socket.destroy()
      }
    },
    refuse(message: string, user: Id | undefined, times = 1): void {
      refused.push({ message, user, left: times || Infinity })
    },
    end: () => io.close(),
  }
  world.onReset(() => sockets.close())
  return sockets
}

export type Sockets = ReturnType<typeof createSockets>
