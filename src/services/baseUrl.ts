import { loadedFrom } from '../platform/loadedFrom'
import { buildSettings } from './buildSettings'
import { log } from './log'
import { setProbeBase } from './reachability'

/** `dev`: plain http and ws are fine to a machine nearby. Never so in a build for the real server. */
export interface TransportContext {
  dev: boolean
}

const LOOPBACK = ['localhost', '127.0.0.1', '::1', '[::1]']
/** The address under which an Android emulator reaches the machine it runs on. */
const EMULATOR_HOST = '10.0.2.2'
const NEVER_PRODUCTION = /\.(local|localhost|lan|home|internal|test|example|invalid)$/

const withoutSlashes = (url: string) => url.replace(/\/+$/, '')
const withoutBrackets = (host: string) => host.toLowerCase().replace(/^\[|\]$/g, '')

function parse(url: string): URL | null {
  try {
    return new URL(url.trim())
  } catch {
    return null
  }
}

export function isLocalDevHost(host: string): boolean {
  const name = withoutBrackets(host)
  if (name === 'localhost' || name === '::1') return true
  if (/\.(local|localhost)$/.test(name)) return true
  if (/^(fe80|f[cd][0-9a-f]{2}):/.test(name)) return true
  if (!/^\d{1,3}(\.\d{1,3}){3}$/.test(name)) return false
  const [first, second] = name.split('.').map(Number) as [number, number]
  return (
    first === 127 ||
    first === 10 ||
    (first === 172 && second >= 16 && second <= 31) ||
    (first === 192 && second === 168) ||
    (first === 169 && second === 254)
  )
}

/** A named host under https. Anything else is somebody's test server. */
export function productionServer(url: string): boolean {
  const parsed = parse(url)
  if (parsed?.protocol !== 'https:') return false
  const host = withoutBrackets(parsed.hostname)
  return host.includes('.') && !host.includes(':') && !/^[\d.]+$/.test(host) && !NEVER_PRODUCTION.test(host)
}

export function labEnabled(developmentBuild: boolean, labSetting: string, builtInUrl: string): boolean {
  return developmentBuild || (labSetting === 'true' && !productionServer(builtInUrl))
}

/** The address to use in place of `url`, which must not be plain unless it leads to a machine nearby. */
export function secureUrl(url: string, context: TransportContext): { url: string; upgraded: boolean } {
  const parsed = new URL(url)
  if (!/^(https?|wss?):$/.test(parsed.protocol)) {
    throw new Error(`unsupported gateway URL scheme: ${parsed.protocol}`)
  }
  if (isAllowedTransport(url, context)) return { url: withoutSlashes(parsed.href), upgraded: false }
  // the parser has dropped the port 80 already, any other stays
  return { url: withoutSlashes(parsed.href.replace(/^(http|ws):/, '$1s:')), upgraded: true }
}

export function isAllowedTransport(url: string, context: TransportContext): boolean {
  const parsed = parse(url)
  if (!parsed) return false
  if (parsed.protocol === 'https:' || parsed.protocol === 'wss:') return true
  if (parsed.protocol !== 'http:' && parsed.protocol !== 'ws:') return false
  return context.dev && isLocalDevHost(parsed.hostname)
}

const TLS_WORDS =
  /\b(ssl|tls|handshake|certificate|cert_|err_cert|err_ssl|x509|trust ?anchor|certpath|peer not authenticated|secure connection|pin(ning)?\s+(failure|mismatch))/i
/** The platform's numbers for certificate faults. */
const TLS_CODES = /(?<!\d)-(120[0-6]|98\d\d)\b/

export type NetworkFailure = 'timeout' | 'tls' | 'network'

export function classifyNetworkFailure(error: unknown): NetworkFailure {
  const { name, message, description } = Object(error) as Record<string, unknown>
  if (name === 'AbortError' || name === 'TimeoutError') return 'timeout'
  const text = [message, description, error].filter(part => typeof part === 'string').join(' ')
  return TLS_WORDS.test(text) || TLS_CODES.test(text) ? 'tls' : 'network'
}

/**
 * A build for a server on the developer's own machine names it "localhost", which means something else on a
 * phone, in an emulator and in a browser on another machine: the host is then the one that the app came from.
 */
export function resolveApiBaseUrl(from: {
  envUrl: string
  platform: 'android' | 'web'
  devHostUri: string | null
  webHostname: string | null
}): string {
  const env = parse(from.envUrl)
  if (env && !LOOPBACK.includes(env.hostname)) return withoutSlashes(from.envUrl.trim())
  const devHost = from.devHostUri?.split(':')[0]
  const nearby = devHost && !LOOPBACK.includes(devHost) ? devHost : EMULATOR_HOST
  const host = from.platform === 'web' ? (from.webHostname ?? 'localhost') : nearby
  return `${env?.protocol ?? 'http:'}//${host}:${env?.port || '3000'}`
}

export const TRANSPORT_CTX: TransportContext = { dev: labEnabled(false, 'true', buildSettings.apiUrl) }

const logger = log('api')

function builtInBaseUrl(): string {
  const { page, devHostUri } = loadedFrom
  if (page && !buildSettings.apiUrl) return page.origin
  const resolved = resolveApiBaseUrl({
    envUrl: buildSettings.apiUrl,
    platform: page ? 'web' : 'android',
    devHostUri,
    webHostname: page?.hostname ?? null,
  })
  const secured = secureUrl(resolved, TRANSPORT_CTX)
  if (secured.upgraded) {
    logger.warn(
      `the gateway URL ${resolved} is not HTTPS: using ${secured.url}. Set EXPO_PUBLIC_API_URL to an https:// URL`,
    )
  }
  return secured.url
}

export const DEFAULT_API_BASE_URL = builtInBaseUrl()

let apiBase = DEFAULT_API_BASE_URL
let socketOverride: string | null = null

/** Read it anew for each call: a test server can be chosen while the app runs. */
export function apiBaseUrl(): string {
  return apiBase
}

export function socketBaseUrl(): string {
  return socketOverride ?? apiBase
}

export function setServerOverride(apiUrl: string | null, wsUrl: string | null): void {
  apiBase = apiUrl ?? DEFAULT_API_BASE_URL
  socketOverride = wsUrl
  logger.info(`gateway set to ${apiBase} (socket ${socketBaseUrl()})`)
}

setProbeBase(apiBaseUrl)
