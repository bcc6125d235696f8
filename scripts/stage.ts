import { parseArgs } from 'node:util'
import { startServer } from '../devserver/server.ts'
import { webBuild } from './webBuild.ts'

const { values } = parseArgs({ options: { port: { type: 'string', default: '4100' } } })

console.log('Building the browser app…')
const server = await startServer({ port: Number(values.port), webRoot: await webBuild() })
console.log(`The app and its server: ${server.url}`)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void server.close().then(() => process.exit(0)))
}
