/** What the phone of the journeys takes from Node and from the server, for an engine that has the language alone. */
type Any = unknown

const nothing = () => undefined
const same = (value: Any) => value
const everything = globalThis as Record<string, Any>

/** The engine's own mark can't be replaced, and needn't be. */
const world: object = new Proxy(
  {},
  {
    get: (_, name: string) => everything[name],
    set(_, name: string, value) {
      if (name !== 'HermesInternal') everything[name] = value === world ? globalThis : value
      return true
    },
  },
)

// biome-ignore lint/security/noGlobalEval: code of the phone's own, and there is but one world to run it in
const run = eval

export default {
  createContext: nothing,
  runInContext: (code: string) => (code === 'globalThis' ? world : run(code)),
  Script: class {
    runInContext = () => (everything.runApp as () => void)()
  },
}

export const join = (...parts: string[]) => parts.join('/')
export const tmpdir = () => ''
export const [dirname, mkdtempSync, pathToFileURL] = [same, same, same]
export const [mkdirSync, plainPng, readFileSync] = [nothing, nothing, nothing]
export const randomUUID = () => '00000000-0000-4000-8000-000000000000'
export const webcrypto = { getRandomValues: same }
export const createRequire = () => () => ({
  WebSocket: class {
    on = nothing
  },
})
