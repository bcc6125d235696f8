/**
 * A phone without a screen. It runs the app's Android script from its first line, answers for the system, and lets a
 * test use the app. It shows nothing of layout, gestures and animations, and not whether native code keeps its word.
 */
import { readFileSync } from 'node:fs'
import vm from 'node:vm'
import { createClock } from './clock.ts'
import { type PhoneState, systemOf } from './system.ts'
import { createViews, type Foreign, type Found, type Node } from './views.ts'
import { createWorld } from './world.ts'

/** By their names; null is a module that this phone lacks. What isn't given here answers as in `system.ts`. */
export type Modules = Record<string, Record<string, Foreign> | null>

export interface PhoneOptions extends Partial<PhoneState> {
  script: string
  /** The server, wherever the app believes it to be. */
  server: string
  modules?: Modules
  /** False: only what a test asks of `platform` runs. */
  starts?: boolean
}
export type Phone = ReturnType<typeof startPhone>

const scripts = new Map<string, vm.Script>()
function scriptOf(file: string): vm.Script {
  const script = scripts.get(file) ?? new vm.Script(readFileSync(file, 'utf8'), { filename: file })
  scripts.set(file, script)
  return script
}

const wait = (ms: number) => new Promise(done => setTimeout(done, ms))
const plain = (value: unknown) =>
  value === undefined ? undefined : JSON.parse(JSON.stringify(value) ?? 'null')

export function startPhone({ script, server, modules: given = {}, starts = true, ...state }: PhoneOptions) {
  const calls: [module: string, call: string, ...values: unknown[]][] = []
  const log: string[] = []
  const errors: unknown[] = []
  const callable: Record<string, () => Foreign> = {}

  const world = createWorld()
  const { app, into } = world
  const guarded = (work: () => void) => {
    try {
      work()
    } catch (error) {
      errors.push(error)
    }
  }
  const clock = createClock(guarded)
  const emit = (event: string, payload?: unknown) =>
    callable.RCTDeviceEventEmitter?.().emit(event, into(payload))
  const size = { width: 390, height: 844 }
  const note = (module: string, call: string, ...values: unknown[]) =>
    void calls.push([module, call, ...values])
  const views = createViews(size)

  // The engine

  function schedule(_priority: number, work: (late: boolean) => unknown) {
    const task = { cancelled: false }
    const run = (step: (late: boolean) => unknown) =>
      clock.setTimeout(() => {
        const rest = task.cancelled ? null : step(false)
        if (typeof rest === 'function') run(rest as typeof work)
      })
    run(work)
    return task
  }
  Object.assign(app, {
    global: app,
    process: { env: {} },
    HermesInternal: into({ hasPromise: () => true }),
    setTimeout: clock.setTimeout,
    setInterval: clock.setInterval,
    clearTimeout: clock.clear,
    clearInterval: clock.clear,
    requestAnimationFrame: (draw: (now: number) => void) => clock.setTimeout(() => draw(clock.uptime()), 16),
    cancelAnimationFrame: clock.clear,
    atob: (text: string) => atob(text),
    btoa: (text: string) => btoa(text),
    TextEncoder,
    nativePerformanceNow: clock.uptime,
    nativeLoggingHook: (message: string, level: number) =>
      void log.push(`${['trace', 'info', 'warn', 'error'][level]} ${message}`),
    nativeFabricUIManager: views.manager,
    nativeRuntimeScheduler: {
      unstable_scheduleCallback: schedule,
      unstable_cancelCallback: (task: { cancelled: boolean }) => {
        task.cancelled = true
      },
      unstable_shouldYield: () => false,
      unstable_requestPaint() {},
      unstable_now: clock.uptime,
      unstable_getCurrentPriorityLevel: () => 3,
      unstable_ImmediatePriority: 1,
      unstable_UserBlockingPriority: 2,
      unstable_NormalPriority: 3,
      unstable_LowPriority: 4,
      unstable_IdlePriority: 5,
    },
    __nativeComponentRegistry__hasComponent: () => true,
    RN$Bridgeless: true,
    RN$useAlwaysAvailableJSErrorHandling: true,
    RN$registerCallableModule: (name: string, make: () => Foreign) => {
      callable[name] = make
    },
    RN$handleException(error: unknown, _isFatal: boolean, isUncaught: boolean) {
      if (isUncaught) errors.push(error) // else it comes from the log
      return true
    },
    RN$LegacyInterop_UIManager_getConstants: () => into({}),
    RN$LegacyInterop_UIManager_getConstantsForViewManager: () => into({}),
    RN$LegacyInterop_UIManager_getDefaultEventTypes: () => into({}),
  })
  world.inside(`now => {
    const Real = Date
    globalThis.Date = class Date extends Real {
      constructor(...parts) { parts.length ? super(...parts) : super(now()) }
      static now() { return now() }
    }
  }`)(clock.now)

  // The native modules

  const system = systemOf({ size, emit, note, world, server, clock }, state)
  const recorded = (name: string, answers: Record<string, Foreign>) =>
    Object.fromEntries(
      Object.entries(answers).map(([key, answer]) => {
        if (typeof answer !== 'function' || answer instanceof app.Object) return [key, into(answer)]
        const call = into(answer)
        return [
          key,
          (...values: unknown[]) => {
            note(name, key, ...values)
            return call(...values)
          },
        ]
      }),
    )
  /** One that exists, does nothing and answers nothing. */
  const silent = (name: string) =>
    new Proxy({} as Record<string, unknown>, {
      get(known, key) {
        if (typeof key === 'symbol' || key === 'then' || key === 'toJSON') return undefined
        known[key] ??=
          key === 'getConstants' ? () => into({}) : (...values: unknown[]) => note(name, key, ...values)
        return known[key]
      },
    })

  const modules: Record<string, Foreign> = {}
  for (const name of new Set([
    ...Object.keys(system.reactNative),
    ...Object.keys(system.expo),
    ...Object.keys(given),
  ])) {
    const standard = system.reactNative[name] ?? system.expo[name]
    const answers = name in given ? given[name] && { ...standard, ...given[name] } : standard
    if (!answers) modules[name] = null
    else if (name in system.reactNative) modules[name] = recorded(name, answers)
    else
      app.expo.modules[name] = Object.assign(world.inside('new expo.NativeModule()'), recorded(name, answers))
  }
  app.__turboModuleProxy = (name: string) => {
    if (!(name in modules)) modules[name] = system.isOptional(name) ? null : silent(name)
    return modules[name]
  }
  app.nativeModuleProxy = new Proxy({}, { get: (_, name: string) => modules[name] })
  app.expo.reloadAppAsync = into(async (reason: string) => note('expo', 'reloadAppAsync', reason))

  world.run(scriptOf(script))
  if (starts) {
    app.mevrando.start()
    callable.AppRegistry!().runApplication('main', into({ rootTag: 11, initialProps: {}, fabric: true }))
  }

  // What a test does

  const textOf = (node: Node): string => node.props.text ?? node.children.map(textOf).join('')
  const texts = () => views.all().flatMap(({ node }) => (node.type === 'RCTText' ? [textOf(node)] : []))
  const named = (name: string | RegExp) => {
    const fits = (text?: string) =>
      typeof name === 'string' ? text === name : text !== undefined && name.test(text)
    return views
      .all()
      .filter(
        ({ node }) => fits(node.props.accessibilityLabel) || (node.type === 'RCTText' && fits(textOf(node))),
      )
  }
  /** Of what has that name the topmost that `use` takes, once there is one. */
  async function find<T>(
    name: string | RegExp,
    use: (found: Found) => T | undefined,
    ms = 25_000,
  ): Promise<T> {
    for (const end = Date.now() + ms; ; await wait(20)) {
      for (const found of named(name).reverse()) {
        const used = use(found)
        if (used) return used
      }
      if (Date.now() > end) throw new Error(`Nothing is called ${name}. There is: ${texts().join(' | ')}`)
    }
  }
  const pressable = ({ node, within }: Found) => {
    const target = [...within, node].findLast(({ handle }) => handle?.memoizedProps?.onClick)
    return target?.props.accessibilityState?.disabled ? undefined : target
  }

  return {
    log,
    /** Whatever nobody caught. */
    errors,
    /** For the next start of the same phone. */
    state: system.state,
    system: system.controls,
    texts,
    shows: (name: string | RegExp) => named(name).length > 0,
    /** What the app asked of a native module, in order. */
    asked: (module: string) =>
      calls.filter(([name]) => name === module).map(([, ...call]) => call.map(plain)),
    /** A file of `platform/`, as the app has it. */
    platform: (file: string): Foreign => app.mevrando.platform(file),
    /** A sound that comes with the app. */
    chime: app.mevrando.chime as number,
    /** Makes a value in the app's own world, and runs code there. */
    into,
    inside: world.inside,
    emit,
    modules: app.expo.modules,
    /** An event of one of Expo's modules. */
    tell: (module: string, event: string, ...payload: unknown[]) =>
      app.expo.modules[module].emit(event, ...payload.map(into)),
    /** An event of a native view, by its type; false as long as there is none. */
    viewTells(type: string, event: string, payload: object) {
      const found = views.all().findLast(({ node }) => node.type === type)
      if (found) views.fire(found.node, event, into(payload))
      return found !== undefined
    },
    see: async (name: string | RegExp, ms?: number) => void (await find(name, found => found, ms)),
    /** How many stops there are at which a screen reader has nothing to say. */
    nameless: () =>
      views.all().filter(({ node }) => {
        const { accessible, accessibilityLabel } = node.props
        return accessible && !accessibilityLabel && !textOf(node)
      }).length,
    /** What is read aloud whenever it changes, each region with all that is in it. */
    live: () =>
      views
        .all()
        .filter(({ node }) => /polite|assertive/.test(node.props.accessibilityLiveRegion))
        .map(({ node }) => textOf(node)),
    /** What Android is told of it, as soon as it is there. */
    propsOf: async (name: string | RegExp) => (await find(name, found => found)).node.props,
    /** As soon as it can be pressed. */
    async press(name: string | RegExp) {
      views.fire(await find(name, pressable), 'topClick')
      await wait(50)
    },
    /** As a screen reader does with a slider, once it is there: by one, or with a double tap. Gives what is read then. */
    async turn(name: string | RegExp, by: 'increment' | 'decrement' | 'activate') {
      const slider = ({ node }: Found) => {
        const actions: { name: string }[] = node.props.accessibilityActions ?? []
        return node.props.role === 'slider' && actions.some(({ name }) => name === by) ? node : undefined
      }
      views.fire(await find(name, slider), 'topAccessibilityAction', into({ actionName: by }))
      await wait(50)
      return (await find(name, slider)).props.accessibilityValue.text as string
    },
    async type(name: string | RegExp, text: string) {
      const { node } = await find(name, found => found)
      views.fire(node, 'topFocus')
      views.fire(node, 'topChange', into({ text, eventCount: 1 }))
      await wait(50)
    },
    /** An open window gets it; without one, the app's listeners. */
    back() {
      const window = views.all().findLast(({ node }) => node.type.endsWith('ModalHostView'))
      if (window) views.fire(window.node, 'topRequestClose')
      else emit('hardwareBackPress')
    },
    openLink: (url: string) => emit('url', { url }),
    goTo(state: 'active' | 'background') {
      system.controls.inFront = state === 'active'
      emit('appStateDidChange', { app_state: state })
    },
    /** Lets time pass, once nobody waits for the server: those would all come too late. */
    async pass(ms: number) {
      while (system.isLoading()) await wait(10)
      clock.pass(ms)
      await wait(0)
    },
    end() {
      clock.end()
      system.controls.end()
    },
  }
}
