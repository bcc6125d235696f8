import type { FormPart } from '../platform/http'
import { ApiError, type ChangeOptions, exchange, type Method, sendChange, withSession } from './client'
import { log } from './log'
import { path } from './path'
import type { ChatMessage } from './records/chat'
import { accessToken } from './tokens'

/** A local file, as pickers and cameras hand it over. */
export interface UploadFile {
  uri: string
  fileName?: string | null
  mimeType?: string | null
}
export interface UploadMedia extends UploadFile {
  kind: 'image' | 'video'
}
export interface UploadVoice extends UploadFile {
  durationMs: number
  transcript?: string | null
}

const UPLOAD_TIMEOUT_MS = 60_000
const VIDEO_TIMEOUT_MS = 180_000
const JPEG = 'image/jpeg'

const logger = log('api')

interface UploadOptions extends ChangeOptions {
  method?: Method
  timeoutMs?: number
}

/** The form is built anew for each attempt. */
export function postMultipart<T>(
  path: string,
  buildForm: () => FormPart[],
  { method = 'POST', timeoutMs = UPLOAD_TIMEOUT_MS, ...change }: UploadOptions = {},
): Promise<T> {
  const attempt = async (isLast: boolean, limitMs: number) => {
    const reply = await exchange({
      method,
      path,
      bearer: accessToken(),
      hasSession: true,
      isLast,
      body: buildForm(),
      timeoutMs: limitMs,
    })
    if (reply.ok) return reply.body as T
    const { error, reason, details } = reply.fields
    throw new ApiError(reply.status, uploadCode(reply.status, error), reason ?? details ?? undefined)
  }
  return sendChange(path, { ...change, body: Object.fromEntries(buildForm()) }, (limitMs = timeoutMs) =>
    withSession(path, isLast => attempt(isLast, limitMs)),
  )
}

/** Something in front of the server may refuse a large file before the server can say so in its own words. */
function uploadCode(status: number, error: unknown): string {
  if (status === 413 && (!error || error === 'entity_too_large')) return 'file_too_large'
  return typeof error === 'string' && error ? error : 'unknown_error'
}

/** The phone sends no file without a type. */
function filePart(field: string, file: UploadFile, name: string, usualType: string): FormPart {
  return [field, { uri: file.uri, name, type: file.mimeType || usualType }]
}

export function uploadImage<T>(path: string, field: string, image: UploadFile): Promise<T> {
  logger.trace(`upload ${path}: preparing multipart`, { field, mime: image.mimeType || JPEG })
  const form = () => [filePart(field, image, image.fileName || 'avatar.jpg', JPEG)]
  return postMultipart(path, form, { repeats: true })
}

export const profileUploads = {
  uploadAvatar: (image: UploadFile) =>
    uploadImage<{ avatar_url?: string | null; avatar_pending: boolean }>(
      '/api/v1/profiles/me/avatar',
      'avatar',
      image,
    ),
}

export const activityUploads = {
  setIntentCover: (activityId: string, image: UploadFile) =>
    postMultipart<null>(
      path`/api/v1/intents/${activityId}/cover`,
      () => [filePart('file', image, image.fileName || 'cover.jpg', JPEG)],
      { repeats: true },
    ),
}

function mediaPart(media: UploadMedia): FormPart {
  return media.kind === 'video'
    ? filePart('file', media, media.fileName || 'video.mp4', 'video/mp4')
    : filePart('file', media, media.fileName || 'photo.jpg', JPEG)
}
const mediaTimeoutMs = (media: UploadMedia) => (media.kind === 'video' ? VIDEO_TIMEOUT_MS : UPLOAD_TIMEOUT_MS)

export const chatUploads = {
  /** `clientId` is the same for every attempt to send this message. */
  sendMedia: (chatId: string, media: UploadMedia, clientId: string) =>
    postMultipart<{ message: ChatMessage }>(
      path`/api/v1/chats/${chatId}/media`,
      () => [mediaPart(media), ['client_id', clientId]],
      { timeoutMs: mediaTimeoutMs(media) },
    ),

  replaceMedia: (chatId: string, messageId: string, media: UploadMedia) =>
    postMultipart<{ message: ChatMessage }>(
      path`/api/v1/chats/${chatId}/media/${messageId}`,
      () => [mediaPart(media)],
      { method: 'PUT', timeoutMs: mediaTimeoutMs(media) },
    ),

  sendVoice: (chatId: string, clip: UploadVoice, clientId: string) =>
    postMultipart<{ message: ChatMessage }>(path`/api/v1/chats/${chatId}/voice`, () => [
      filePart('audio', clip, 'voice.m4a', 'audio/mp4'),
      ['duration_ms', String(Math.round(clip.durationMs))],
      ...(clip.transcript ? [['transcript', clip.transcript] as FormPart] : []),
      ['client_id', clientId],
    ]),
}
