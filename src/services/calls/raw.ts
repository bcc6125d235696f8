import { send } from '../../platform/http'
import { apiBaseUrl } from '../baseUrl'
import { APP_VERSION, fetchWithTimeout } from '../client'
import { parseJson } from '../parseJson'
import { emitRegionBlocked, type RegionBlock, regionBlockFrom } from '../signals'

// Past the shared client: these ask on behalf of nobody, and when they fail the user has nothing to hear of it.

const JSON_ONLY = { Accept: 'application/json' }
const WITH_VERSION = { ...JSON_ONLY, 'X-App-Version': APP_VERSION }

/** Null: no reply. */
async function ask(path: string, headers: Record<string, string>) {
  try {
    const { status, text } = await fetchWithTimeout(apiBaseUrl() + path, { headers })
    return { status, body: parseJson(text) }
  } catch {
    return null
  }
}

async function askFor<T>(path: string, headers: Record<string, string>): Promise<Partial<T> | null> {
  const reply = await ask(path, headers)
  const ok = reply && reply.status >= 200 && reply.status < 300
  return ok ? (reply.body as Partial<T> | null) : null
}

export function checkAppVersion() {
  return askFor<{ update_required: boolean; min_supported: string }>(
    `/api/v1/app/version?version=${encodeURIComponent(APP_VERSION)}`,
    JSON_ONLY,
  )
}

export function fetchPublicAppConfig() {
  return askFor<{ lab_link_visible: boolean }>('/api/v1/app/config', WITH_VERSION)
}

/** Null: the app may be used here, as far as we know. */
export async function checkRegion(): Promise<RegionBlock | null> {
  const reply = await ask('/api/v1/geo/status', WITH_VERSION)
  const block = reply && regionBlockFrom(reply.status, reply.body)
  if (block) emitRegionBlocked(block)
  return block
}

/** Counts a step of the app, without telling whose. */
export function track(event: string): void {
  send({
    url: `${apiBaseUrl()}/api/v1/telemetry`,
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ event }),
  }).catch(() => undefined)
}

export function trackPermission(
  permission: 'contacts' | 'notifications' | 'location' | 'camera',
  granted: boolean,
): void {
  track(`permission.${permission}.${granted ? 'granted' : 'denied'}`)
}
