/*
 * Takes in photos, videos and voice recordings for chat rooms and gives them out again. An upload
 * is checked first, then becomes a message through the chats topic, and its bytes are kept here
 * under the message's id. Downloads go the other way: the message must be visible to the user and
 * belong to the room in the path before the maps are asked.
 */
import type { MessageMedia } from '../../src/services/records/chat'
import type { Id } from '../../src/services/records/common'
import { type Call, FileReply } from '../core/http.ts'
import { queryNumber, read, text } from '../core/input.ts'
import { plainPng, readPhoto } from '../core/picture.ts'
import { refuse } from '../core/refusal.ts'
import { inspectVideo } from '../core/video.ts'
import type { World } from '../world'

const VOICE_MAX_MS = 30_500
const VIDEO_MAX_MS = 30_500
const VIDEO_MAX_BYTES = 50 * 1024 * 1024

interface SentFile {
  media: MessageMedia
  file: FileReply
  /** What stands for a video in the chat. */
  poster: FileReply
}

/**
 * A video is tried first; whatever isn't recognised as one, a missing file included, goes to
 * readPhoto, which has the last word.
 */
function readMedia(parts: Call['parts']): SentFile {
  const sent = parts.file
  const film = sent && typeof sent !== 'string' ? inspectVideo(sent.data) : null
  if (film && typeof sent === 'object') {
    const { type, width, height, durationMs } = film
    if (sent.data.length > VIDEO_MAX_BYTES) refuse('file_too_large')
    // The limit itself passes: 30 500 ms is accepted, 30 501 is not.
    if (durationMs > VIDEO_MAX_MS) refuse('media_rejected', { reason: 'too_long' })
    // The poster is one plain colour in the video's own size, not a frame of it.
    return {
      media: { kind: 'video', width, height, duration_ms: durationMs },
      file: new FileReply(type, sent.data),
      poster: new FileReply('image/png', plainPng(width, height, [70, 90, 120])),
    }
  }
  // A photo is its own poster, so asking for either gives the same bytes.
  const { type, width, height, data } = readPhoto(parts, 'file')
  const file = new FileReply(type, data)
  return { media: { kind: 'image', width, height }, file, poster: file }
}

/** The files of messages, which only the members of their room get. */
export function chatMediaCalls(world: World): void {
  const { http, chats } = world
  const files = world.keep(new Map<Id, FileReply>())
  const posters = world.keep(new Map<Id, FileReply>())

  function store(message: Id, { file, poster }: SentFile): void {
    files.set(message, file)
    posters.set(message, poster)
  }
  http.signedIn('POST /chats/:id/media', ({ user, params, parts }) => {
    chats.check(params.id!, user)
    const { client_id } = read(parts, { client_id: text(1, 100) })
    // Read before anything is said, so a refused file leaves no message behind.
    const sent = readMedia(parts)
    const { media } = sent
    const message = chats.say(
      params.id!,
      user,
      { body: media.kind === 'video' ? '🎬' : '📷', media },
      client_id,
    )
    // A repeated client id gives the earlier message, whose file must stay, as it may have been
    // replaced since. The room hears of the message before its file is stored, but nothing is
    // awaited in between, so no download can come first.
    if (!files.has(message.id)) store(message.id, sent)
    return { message }
  })
  http.signedIn('PUT /chats/:id/media/:message', ({ user, params, parts }) => {
    chats.check(params.id!, user)
    const message = chats.findOwn(params.message!, user.id)
    // Messages are looked up across rooms, so the room in the path has to be compared. Texts and
    // voice messages carry no media and end here too.
    if (!message.media || message.room_id !== params.id) refuse('message_not_found')
    const sent = readMedia(parts)
    const { media } = sent
    // Overwrites without asking, unlike the first upload.
    store(message.id, sent)
    chats.change(message, {
      body: media.kind === 'video' ? '🎬' : '📷',
      media,
      edited_at: world.clock.iso(),
    })
    // Change has altered the message in place, so this copy carries the new media; only the client
    // id is left out.
    const { client_id: _, ...shown } = message
    return { message: shown }
  })
  http.signedIn('GET /chats/:id/media/:message', ({ user, params, query }) => {
    const message = chats.find(params.message!, user.id)
    const file = (query.poster ? posters : files).get(message.id)
    // The bytes of a deleted message stay in the map, so deleted_at must be tested here.
    return (message.room_id === params.id && !message.deleted_at && file) || refuse('message_not_found')
  })

  http.signedIn('POST /chats/:id/voice', ({ user, params, parts }) => {
    const room = params.id!
    chats.check(room, user)
    const { audio } = parts
    if (!audio || typeof audio === 'string')
      return refuse('validation_error', { details: { audio: 'missing' } })
    const sent = read(parts, { duration_ms: queryNumber(0, 1e9), client_id: text(1, 100) })
    // Rounded before the comparison: 30 500.4 becomes 30 500 and passes, 30 500.5 becomes 30 501
    // and is refused.
    const duration_ms = Math.round(sent.duration_ms)
    if (duration_ms > VOICE_MAX_MS) refuse('media_rejected', { reason: 'too_long' })
    // Only its presence counts; the transcript isn't stored with the message.
    if (!parts.transcript) refuse('voice_not_understood')
    const message = chats.say(room, user, { body: '🎤', voice: { duration_ms } }, sent.client_id)
    if (!files.has(message.id)) files.set(message.id, new FileReply(audio.type, audio.data))
    return { message }
  })
  http.signedIn('GET /chats/:id/voice/:message', ({ user, params }) => {
    const message = chats.find(params.message!, user.id)
    const file = message.room_id === params.id && !message.deleted_at && files.get(message.id)
    return file || refuse('message_not_found')
  })
}
