import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { keepBlob } from './blobs'
import { type HttpRequest, send } from './http'

let answer: (request: IncomingMessage, reply: ServerResponse) => void
const server = createServer((request, reply) => {
  reply.setHeader('Access-Control-Allow-Origin', '*')
  reply.setHeader('Access-Control-Allow-Headers', '*')
  if (request.method === 'OPTIONS') reply.end()
  else answer(request, reply)
})

let get: HttpRequest
beforeEach(async () => {
  await new Promise<void>(ready => server.listen(0, '127.0.0.1', ready))
  get = { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`, method: 'GET', headers: {} }
})
afterEach(() => {
  server.closeAllConnections()
  server.close()
})

test('a refusal is a reply like any other', async () => {
  answer = (_, reply) => reply.writeHead(422, { 'Content-Type': 'application/json' }).end('{"error":"שלום"}')
  const reply = await send(get)
  expect(reply).toMatchObject({ status: 422, text: '{"error":"שלום"}' })
  expect(reply.header('content-type')).toBe('application/json')
})

test('the time limit holds for a reply that stops half way', async () => {
  answer = (_, reply) => reply.writeHead(200, { 'Content-Length': 100 }).write('half')
  await expect(send({ ...get, timeoutMs: 200 })).rejects.toMatchObject({ reason: 'timeout' })
})

test('calling a request off tells it from a dead network', async () => {
  const controller = new AbortController()
  answer = () => controller.abort()
  await expect(send({ ...get, signal: controller.signal })).rejects.toMatchObject({ reason: 'aborted' })
  await expect(send({ ...get, signal: controller.signal })).rejects.toMatchObject({ reason: 'aborted' })
  answer = request => request.socket.destroy()
  await expect(send(get)).rejects.toMatchObject({ reason: 'network' })
})

test('an address that is none counts as a dead network', async () => {
  await expect(send({ ...get, url: 'http://:0:0/' })).rejects.toMatchObject({ reason: 'network' })
})

test('form parts arrive in their order, files with name and type', async () => {
  answer = (request, reply) => request.pipe(reply)
  const uri = keepBlob(new Blob(['picture'], { type: 'image/png' }))
  const { text } = await send({
    ...get,
    method: 'POST',
    body: [
      ['purpose', 'chat'],
      ['file', { uri, name: 'a.jpg', type: 'image/jpeg' }],
      ['last', 'yes'],
    ],
  })
  const order = [
    'name="purpose"',
    'chat',
    'name="file"; filename="a.jpg"',
    'image/jpeg',
    'picture',
    'name="last"',
  ]
  expect(order.map(part => text.indexOf(part))).toEqual(
    order.map(part => text.indexOf(part)).sort((a, b) => a - b),
  )
  expect(text).toContain(order[2])
})
