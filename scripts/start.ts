import { spawn } from 'node:child_process'
import { startServer } from '../devserver/server.ts'
import { expoEnv, root, tool } from './run.ts'

const PORT = 3000

const server = await startServer({ port: PORT, talk: true })
const expo = spawn(tool('expo'), ['start', '--web', ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
  env: {
    ...process.env,
    EXPO_NO_TELEMETRY: expoEnv.EXPO_NO_TELEMETRY,
    EXPO_PUBLIC_API_URL: process.env.EXPO_PUBLIC_API_URL ?? `http://localhost:${PORT}`,
    EXPO_PUBLIC_LOG_LEVEL: process.env.EXPO_PUBLIC_LOG_LEVEL ?? 'info',
  },
})
expo.on('exit', code => void server.close().then(() => process.exit(code ?? 0)))
// it ends by itself, and this with it
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => expo.kill(signal))
