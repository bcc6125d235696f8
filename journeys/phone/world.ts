/** The app's own world: a JavaScript of its own, without anything that the phone's engine lacks. */
import vm from 'node:vm'
import type { Foreign } from './views.ts'

/** What the engine of React Native 0.88 lacks though Node has it. */
const WITHOUT = `{
  const kept = ['getCanonicalLocales', 'Collator', 'DateTimeFormat', 'NumberFormat']
  for (const name of Object.getOwnPropertyNames(Intl)) if (!kept.includes(name)) delete Intl[name]
  for (const name of ['Atomics', 'SharedArrayBuffer', 'Temporal', 'WebAssembly']) delete globalThis[name]
  for (const name of ['toSorted', 'toReversed', 'with']) delete Object.getPrototypeOf(Uint8Array.prototype)[name]
  for (const name of ['toHex', 'toBase64']) delete Uint8Array.prototype[name]
  for (const name of ['resize', 'transfer']) delete ArrayBuffer.prototype[name]
  delete Array.prototype.toSorted
  delete Array.fromAsync
  delete RegExp.escape
}`

/** What Expo's native core puts there, before the app's first line. */
const EXPO = `{
  class EventEmitter {
    #listeners = new Map()
    addListener(event, listener) {
      if (!this.#listeners.has(event)) this.#listeners.set(event, new Set())
      this.#listeners.get(event).add(listener)
      return { remove: () => this.removeListener(event, listener) }
    }
    removeListener(event, listener) { this.#listeners.get(event)?.delete(listener) }
    removeAllListeners(event) { this.#listeners.delete(event) }
    listenerCount(event) { return this.#listeners.get(event)?.size ?? 0 }
    emit(event, ...values) { for (const listener of [...(this.#listeners.get(event) ?? [])]) listener(...values) }
  }
  class NativeModule extends EventEmitter {}
  class SharedObject extends EventEmitter { release() {} }
  class SharedRef extends SharedObject {}
  const viewEvents = { ExpoCamera: ['CameraReady'] }
  const getViewConfig = module => ({
    validAttributes: {},
    directEventTypes: Object.fromEntries(
      (viewEvents[module] ?? []).map(name => ['top' + name, { registrationName: 'on' + name }])
    ),
  })
  globalThis.expo = { EventEmitter, NativeModule, SharedObject, SharedRef, getViewConfig, modules: {} }
}`

export type World = ReturnType<typeof createWorld>

export function createWorld() {
  const context = vm.createContext({})
  const inside = (code: string): Foreign => vm.runInContext(code, context)
  inside(WITHOUT)
  inside(EXPO)
  const app = inside('globalThis')
  const make = inside(`({
    error: text => new Error(text),
    promise: begin => new Promise(begin),
    shared: methods => {
      class Shared extends expo.SharedObject {}
      Object.assign(Shared.prototype, methods)
      return Shared
    },
  })`)

  /** The same value made inside the app's world, where `instanceof` and the checks for plain objects hold. */
  function into(value: Foreign): Foreign {
    if (Object(value) !== value || value instanceof app.Object) return value
    if (typeof value === 'function') return bridged(value)
    if (value instanceof Promise) {
      return make.promise((resolve: (value: unknown) => void, reject: (error: unknown) => void) => {
        value.then(
          result => resolve(into(result)),
          error => reject(into(error)),
        )
      })
    }
    if (value instanceof Error) return Object.assign(make.error(value.message), value)
    if (ArrayBuffer.isView(value)) return app.Uint8Array.from(value)
    const copy = inside(Array.isArray(value) ? '[]' : '({})')
    for (const [key, part] of Object.entries(value)) copy[key] = into(part)
    return copy
  }

  /** A function that the app may call; what it hands to the app's own functions is made inside too. */
  function bridged(work: (...values: Foreign[]) => unknown) {
    return (...values: Foreign[]) => {
      const known = values.map(value =>
        typeof value === 'function' ? (...told: unknown[]) => value(...told.map(into)) : value,
      )
      try {
        return into(work(...known))
      } catch (error) {
        throw into(error)
      }
    }
  }

  return {
    app,
    inside,
    into,
    /** A class of native objects. */
    shared: (methods: Record<string, (...values: Foreign[]) => unknown> = {}) => make.shared(into(methods)),
    run: (script: vm.Script) => void script.runInContext(context),
  }
}
