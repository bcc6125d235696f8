import { apiBaseUrl, isAllowedTransport, secureUrl, TRANSPORT_CTX } from './baseUrl'
import { accessToken, currentSession, ensureFreshToken } from './tokens'

/** What views and players load. The token is never part of the address. */
export interface MediaSource {
  uri: string
  headers: Record<string, string>
}

async function protectedSource(path: string): Promise<MediaSource> {
  const session = currentSession()
  await ensureFreshToken()
  const token = session === currentSession() ? accessToken() : null
  return { uri: apiBaseUrl() + path, headers: token ? { Authorization: `Bearer ${token}` } : {} }
}

const inPath = encodeURIComponent

/** `poster`: the still image of a video. `version`: changes when the photo or video was replaced. */
export function chatMediaSource(
  chatId: string,
  messageId: string,
  poster = false,
  version: string | null = null,
): Promise<MediaSource> {
  const query = [poster && 'poster=1', version && `v=${inPath(version)}`].filter(Boolean).join('&')
  const path = `/api/v1/chats/${inPath(chatId)}/media/${inPath(messageId)}`
  return protectedSource(query ? `${path}?${query}` : path)
}

export function voiceSource(chatId: string, messageId: string): Promise<MediaSource> {
  return protectedSource(`/api/v1/chats/${inPath(chatId)}/voice/${inPath(messageId)}`)
}

export function intentCoverSource(activityId: string): Promise<MediaSource> {
  return protectedSource(`/api/v1/intents/${inPath(activityId)}/cover`)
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
