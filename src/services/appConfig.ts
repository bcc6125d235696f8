import { useEffect } from 'react'
import type { BareKey } from '../i18n/i18n'
import { appState, type Foreground, onAppState } from '../platform/appState'
import { appConfigApi, fetchPublicAppConfig } from './api'
import { isWithin } from './isWithin'
import { numberedRuns } from './numberedRuns'
import type { AppConfig as ConfigReply } from './records/app'
import { onSignOut } from './resets'
import { createStore } from './store'

/** What the server switches on and off for the signed-in account. */
export interface AppConfig {
  lab_allowed: boolean
  sms_verification_enabled: boolean
  sms_share_enabled: boolean
  /** The account is served by a test deployment, and the app says so. */
  testing_notice: boolean
  testing_mode: 'admin_pin' | 'environment' | 'test_deployment' | null
  testing_server: string | null
}

export interface AppConfigState {
  config: AppConfig | null
  /** Whether the sign-in screen leads to the lab; null: not known yet. */
  labLink: boolean | null
  /** The user has closed the testing banner. */
  testingDismissed: boolean
}

const FRESH_MS = 60_000
const RELOAD_MS = 30_000
/** Spreads the phones out when a release changes the configuration of all of them. */
const SPREAD_MS = 3000
const SECOND_LOOK_MS = 16_000

// Rules

const TESTING_MODES = ['admin_pin', 'environment', 'test_deployment'] as const

/** Null: no configuration, and what is known stays. */
export function parseAppConfig(reply: unknown): AppConfig | null {
  const { lab_allowed, sms_verification_enabled, sms_share_enabled, ...testing }: Partial<ConfigReply> =
    Object(reply)
  if (typeof lab_allowed !== 'boolean') return null
  if (typeof sms_verification_enabled !== 'boolean' || typeof sms_share_enabled !== 'boolean') return null
  const testing_notice = testing.testing_notice === true
  const mode = TESTING_MODES.find(known => known === testing.testing_mode) ?? null
  const testing_mode = testing_notice ? mode : null
  const { testing_server: server } = testing
  const isServer = typeof server === 'string' && /^gateway(-\d{1,2})?$/.test(server)
  return {
    lab_allowed,
    sms_verification_enabled,
    sms_share_enabled,
    testing_notice,
    testing_mode,
    testing_server: testing_mode === 'admin_pin' && isServer ? server : null,
  }
}

export function parseLabLinkVisible(reply: unknown): boolean | null {
  const { lab_link_visible: visible } = Object(reply)
  return typeof visible === 'boolean' ? visible : null
}

/** There is something new to say, also to a user who has closed the banner. */
export function testingReasonChanged(old: AppConfig | null, next: AppConfig): boolean {
  if (!next.testing_notice) return false
  if (!old?.testing_notice) return true
  return old.testing_mode !== next.testing_mode || old.testing_server !== next.testing_server
}

/** `pin`: of this account alone. `release`: of everybody. */
export type ConfigChange = 'pin' | 'release'

export function configChangeDelays(kind: ConfigChange, random: number): [number, number] {
  const delay = kind === 'release' ? Math.round(Math.min(Math.max(random, 0), 1) * SPREAD_MS) : 0
  return [delay, SECOND_LOOK_MS + delay]
}

export type TestingBannerText =
  | { title: BareKey; body: 'testingBanner.pinBodyServer'; server: string }
  | { title: BareKey; body: BareKey; server: null }

export function testingBannerText(config: AppConfig | null): TestingBannerText {
  if (config?.testing_mode !== 'admin_pin') {
    return { title: 'testingBanner.title', body: 'testingBanner.body', server: null }
  }
  const title = 'testingBanner.pinTitle'
  const { testing_server: server } = config
  return server
    ? { title, body: 'testingBanner.pinBodyServer', server }
    : { title, body: 'testingBanner.pinBodyNext', server: null }
}

export function testModeActive(config: AppConfig | null): boolean {
  return config?.testing_notice === true
}

export function testingBannerVisible(config: AppConfig | null, dismissed: boolean): boolean {
  return testModeActive(config) && !dismissed
}

export function smsVerificationOffered(config: AppConfig | null): boolean {
  return config?.sms_verification_enabled === true
}

/** Offered until the server says otherwise: it costs nothing but the user's own message. */
export function smsShareOffered(config: AppConfig | null): boolean {
  return config?.sms_share_enabled !== false
}

export function labLinkVisible(labInBuild: boolean, labLink: boolean | null): boolean {
  return labInBuild && labLink !== false
}

export function labRowVisible(labInBuild: boolean, config: AppConfig | null): boolean {
  return labInBuild && config?.lab_allowed === true
}

export function labScreenState(
  labInBuild: boolean,
  signedIn: boolean,
  config: AppConfig | null,
): 'unavailable' | 'denied' | 'open' {
  if (!labInBuild) return 'unavailable'
  return signedIn && config?.lab_allowed === false ? 'denied' : 'open'
}

// Store

const state = createStore<AppConfigState>({ config: null, labLink: null, testingDismissed: false })
const begin = numberedRuns()
let configAt = 0
let labLinkAt = 0
let configLoad: Promise<void> | null = null
let labLinkLoad: Promise<void> | null = null
let refreshes: ReturnType<typeof setTimeout>[] = []

export const appConfigState = state.get
export const subscribeAppConfig = state.subscribe

/** Never fails: what is known stays. */
export function loadAppConfig(now = Date.now(), force = false): Promise<void> {
  if (configLoad) return configLoad
  if (!force && state.get().config && isWithin(FRESH_MS, configAt, now)) return Promise.resolve()
  const isNewest = begin()
  configLoad = appConfigApi
    .me()
    .then(reply => {
      const config = parseAppConfig(reply)
      if (!config || !isNewest()) return
      configAt = Date.now()
      const { config: old, testingDismissed, ...rest } = state.get()
      state.set({
        ...rest,
        config,
        testingDismissed: testingDismissed && !testingReasonChanged(old, config),
      })
    })
    .catch(() => undefined)
    .finally(() => {
      if (isNewest()) configLoad = null
    })
  return configLoad
}

/** Never fails. */
export function loadLabLinkFlag(now = Date.now()): Promise<void> {
  if (labLinkLoad) return labLinkLoad
  if (state.get().labLink !== null && isWithin(FRESH_MS, labLinkAt, now)) return Promise.resolve()
  labLinkLoad = fetchPublicAppConfig().then(reply => {
    labLinkLoad = null
    const labLink = parseLabLinkVisible(reply)
    if (labLink === null) return
    labLinkAt = Date.now()
    state.set({ ...state.get(), labLink })
  })
  return labLinkLoad
}

/** The server has said that the configuration changed. It may take a moment until every server knows. */
export function refreshAppConfigSoon(kind: ConfigChange, random = Math.random()): void {
  cancelRefreshes()
  refreshes = configChangeDelays(kind, random).map(delay =>
    setTimeout(() => void loadAppConfig(Date.now(), true), delay),
  )
}

function cancelRefreshes(): void {
  for (const timer of refreshes) clearTimeout(timer)
  refreshes = []
}

export function dismissTestingBanner(): void {
  state.set({ ...state.get(), testingDismissed: true })
}

export function resetAppConfig(): void {
  begin() // a configuration that is on its way is that of the account that has just left
  configLoad = null
  configAt = 0
  labLinkAt = 0
  cancelRefreshes()
  state.reset()
}
onSignOut(resetAppConfig, 'appConfig')

// For screens

export function useAppConfig(enabled = true): AppConfig | null {
  const { config } = state.use()
  useEffect(() => {
    if (enabled) void loadAppConfig()
  }, [enabled])
  return enabled ? config : null
}

export function useLabLinkFlag(enabled: boolean): boolean | null {
  const { labLink } = state.use()
  useEffect(() => {
    if (enabled) void loadLabLinkFlag()
  }, [enabled])
  return labLink
}

/** Asks again and again for as long as the user looks at the app. */
function useFreshAppConfig(enabled: boolean): AppConfigState {
  useEffect(() => {
    if (!enabled) return
    let timer: ReturnType<typeof setInterval> | undefined
    const follow = (foreground: Foreground) => {
      clearInterval(timer)
      if (foreground !== 'active') return
      void loadAppConfig()
      timer = setInterval(() => void loadAppConfig(), RELOAD_MS)
    }
    follow(appState())
    const stop = onAppState(follow)
    return () => {
      stop()
      clearInterval(timer)
    }
  }, [enabled])
  return state.use()
}

export function useTestingBanner(enabled: boolean): boolean {
  const { config, testingDismissed } = useFreshAppConfig(enabled)
  return enabled && testingBannerVisible(config, testingDismissed)
}

/** Without loading anything. */
export function useTestModeFlag(): boolean {
  return state.usePart(({ config }) => testModeActive(config))
}
