import { parseArgs } from 'node:util'
import { startServer } from './server.ts'

const { values } = parseArgs({
  options: { port: { type: 'string', default: '3000' }, host: { type: 'string' } },
})
const server = await startServer({ port: Number(values.port), host: values.host, talk: true })

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void server.close().then(() => process.exit(0)))
}
