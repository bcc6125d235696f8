/** React Native's two modules for the network, as real calls and sockets. */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { fileURLToPath } from 'node:url'
import type { Emit } from './system.ts'
import type { Foreign } from './views.ts'

const nothing = () => undefined

export function networking(emit: Emit, reachable: (url: string) => string) {
  /** Those that the app still waits for. Node would keep the connection of an aborted one, and the server with it. */
  const open = new Set<number>()
  let isOver = false
  const formOf = (parts: Foreign[]) => {
    const form = new FormData()
    for (const { fieldName, string, uri, name, type } of parts) {
      if (uri) form.append(fieldName, new Blob([readFileSync(fileURLToPath(uri))], { type }), name)
      else form.append(fieldName, string)
    }
    return form
  }
  return {
    addListener: nothing,
    removeListeners: nothing,
    abortRequest: (id: number) => open.delete(id),
    async sendRequest(method: string, url: string, id: number, headers: [string, string][], data: Foreign) {
      if (isOver) return
      open.add(id)
      const tell = (event: string, ...about: unknown[]) => open.has(id) && emit(event, [id, ...about])
      const sent = [...headers]
        .map(([name, value]) => [name, value] as [string, string])
        .filter(([name]) => !data.formData || name.toLowerCase() !== 'content-type')
      try {
        const body = data.formData ? formOf(data.formData) : data.string
        const reply = await fetch(reachable(url), { method, headers: sent, body })
        const text = await reply.text()
        tell('didReceiveNetworkResponse', reply.status, Object.fromEntries(reply.headers), reply.url)
        tell('didReceiveNetworkData', text)
        tell('didCompleteNetworkResponse', null, false)
      } catch (error) {
        tell('didCompleteNetworkResponse', String(error), false)
      }
      open.delete(id)
    },
    isLoading: () => open.size > 0,
    end() {
      isOver = true
      open.clear()
    },
  }
}

export function webSockets(emit: Emit, reachable: (url: string) => string) {
  const { WebSocket } = createRequire(import.meta.url)('ws') // socket.io brings it along
  const open = new Map<number, Foreign>()
  let isOver = false
  return {
    addListener: nothing,
    removeListeners: nothing,
    connect(url: string, protocols: string[] | null, options: { headers?: object } | null, id: number) {
      if (isOver) return
      const socket = new WebSocket(reachable(url), protocols ?? [], { headers: { ...options?.headers } })
      open.set(id, socket)
      socket.on('open', () => emit('websocketOpen', { id, protocol: socket.protocol }))
      socket.on('message', (data: Buffer, binary: boolean) =>
        emit('websocketMessage', {
          id,
          type: binary ? 'binary' : 'text',
          data: data.toString(binary ? 'base64' : 'utf8'),
        }),
      )
      socket.on('close', (code: number, reason: Buffer) =>
        emit('websocketClosed', { id, code, reason: String(reason) }),
      )
      socket.on('error', (error: Error) => emit('websocketFailed', { id, message: error.message }))
    },
    send: (text: string, id: number) => open.get(id)?.send(text),
    sendBinary: (base64: string, id: number) => open.get(id)?.send(Buffer.from(base64, 'base64')),
    close: (code: number, reason: string, id: number) => open.get(id)?.close(code, reason),
    ping: nothing,
    end() {
      isOver = true
      for (const socket of open.values()) socket.terminate()
    },
  }
}
