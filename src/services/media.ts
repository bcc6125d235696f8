import { apiBaseUrl, isAllowedTransport, secureUrl, TRANSPORT_CTX } from './baseUrl'
import { path } from './path'
import { accessToken, currentSession, ensureFreshToken } from './tokens'

/** What views and players load. The token is never part of the address. */
export interface MediaSource {
  uri: string
  headers: Record<string, string>
}

async function protectedSource(file: string): Promise<MediaSource> {
  const session = currentSession()
  await ensureFreshToken()
  const token = session === currentSession() ? accessToken() : null
  return { uri: apiBaseUrl() + file, headers: token ? { Authorization: `Bearer ${token}` } : {} }
}

/** `poster`: the still image of a video. `version`: changes when the photo or video was replaced. */
export function chatMediaSource(
  chatId: string,
  messageId: string,
  poster = false,
  version: string | null = null,
): Promise<MediaSource> {
  const query = [poster && 'poster=1', version && `v=${encodeURIComponent(version)}`]
    .filter(Boolean)
    .join('&')
  const file = path`/api/v1/chats/${chatId}/media/${messageId}`
  return protectedSource(query ? `${file}?${query}` : file)
}

export function voiceSource(chatId: string, messageId: string): Promise<MediaSource> {
  return protectedSource(path`/api/v1/chats/${chatId}/voice/${messageId}`)
}

export function intentCoverSource(activityId: string): Promise<MediaSource> {
  return protectedSource(path`/api/v1/intents/${activityId}/cover`)
}

/** The address of a picture that a reply names, which is absolute or a path of the server; null: not to be loaded. */
export function resolveMediaUrl(value: string | null | undefined): string | null {
  if (!value) return null
  if (!/^[a-z][a-z\d+.-]*:/i.test(value)) return apiBaseUrl() + (value.startsWith('/') ? value : `/${value}`)
  if (isAllowedTransport(value, TRANSPORT_CTX)) return value
  if (!/^http:/i.test(value)) return null
  try {
    return secureUrl(value, TRANSPORT_CTX).url
  } catch {
    return null
  }
}
