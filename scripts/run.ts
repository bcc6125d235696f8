import { spawn } from 'node:child_process'
import { dirname, join } from 'node:path'

export const root = dirname(import.meta.dirname)

/** Quiet and offline: no build of ours depends on anything but its sources. */
export const expoEnv = { EXPO_NO_TELEMETRY: '1', EXPO_OFFLINE: '1', CI: '1' }

const TOOLS = {
  expo: 'expo/bin/cli',
  'expo-modules-autolinking': 'expo/bin/autolinking',
  playwright: '@playwright/test/cli.js',
}

/** A package's command and what it is told. Node runs it, since Windows can't start what lies in `.bin`. */
export function tool(name: keyof typeof TOOLS, ...args: string[]): [string, string[]] {
  return [process.execPath, [join(root, 'node_modules', TOOLS[name]), ...args]]
}

/** The same for npm, which has begun this. */
export function npm(...args: string[]): [string, string[]] {
  const script = process.env.npm_execpath
  return script?.endsWith('js') ? [process.execPath, [script, ...args]] : ['npm', args]
}

/** Runs a command to its end and gives what it printed; rejects, with that text, when it failed. */
export function run(command: string, args: string[], env: Record<string, string> = {}): Promise<string> {
  return new Promise((resolve, reject) => {
    const child = spawn(command, args, {
      cwd: root,
      stdio: ['ignore', 'pipe', 'pipe'],
      env: { ...process.env, ...env },
    })
    let output = ''
    child.stdout.on('data', data => {
      output += data
    })
    child.stderr.on('data', data => {
      output += data
    })
    child.on('error', reject)
    child.on('close', code => {
      if (code === 0) resolve(output)
      else reject(new Error(`${command} ${args.join(' ')} ended with ${code}\n${output}`))
    })
  })
}
