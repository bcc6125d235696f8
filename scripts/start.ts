import { spawn } from 'node:child_process'
import { connect } from 'node:net'
import { startServer } from '../devserver/server.ts'
import { expoEnv, root, tool } from './run.ts'

function answers(host: string, port: number): Promise<boolean> {
  return new Promise(resolve => {
    const caller = connect(port, host)
    caller.on('error', () => resolve(false))
    caller.on('connect', () => {
      caller.destroy()
      resolve(true)
    })
  })
}

// a browser takes whoever answers at either of these for the server
let port = 3000
while ((await answers('127.0.0.1', port)) || (await answers('::1', port))) port++

const server = await startServer({ port, talk: true })
const expo = spawn(...tool('expo', 'start', '--web', ...process.argv.slice(2)), {
  cwd: root,
  stdio: 'inherit',
  env: {
    ...process.env,
    EXPO_NO_TELEMETRY: expoEnv.EXPO_NO_TELEMETRY,
    EXPO_PUBLIC_API_URL: process.env.EXPO_PUBLIC_API_URL ?? `http://localhost:${port}`,
    EXPO_PUBLIC_LOG_LEVEL: process.env.EXPO_PUBLIC_LOG_LEVEL ?? 'info',
  },
})
expo.on('exit', code => void server.close().then(() => process.exit(code ?? 0)))
// it ends by itself, and this with it
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => expo.kill(signal))
