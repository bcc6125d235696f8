import { t } from '../../i18n/i18n'
import { chatApi } from '../../services/api'
import { ApiError, sessionEnded } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import type { ChatMessage, MessageMedia } from '../../services/records/chat'
import { sessionGuard } from '../../services/sessionGuard'
import type { SendOutcome } from '../session/outbox'
import { reasonText } from '../session/reasons'
import type { RoomSession } from '../session/roomSession'
import type { ChatRow } from '../session/rows'
import { type MediaError, mediaErrorOf } from './mediaRules'
import { discardTemp, type PickedMedia, prepareForUpload } from './pickedMedia'

const refusal = (error: unknown): MediaError | null =>
  error instanceof ApiError ? mediaErrorOf(error.code, error.details, error.status) : null

/** The photos and videos that go out of one chat, one after another, also once its screen has gone. */
export function createMediaUploads(session: RoomSession) {
  let last: Promise<unknown> = Promise.resolve()
  const isMine = sessionGuard()

  /** In its turn. What was chosen by somebody who has signed out meanwhile goes nowhere. */
  function upload(
    keep: { media: PickedMedia },
    post: (media: PickedMedia) => Promise<{ message: ChatMessage }>,
  ): Promise<{ message: ChatMessage }> {
    const job = last.then(async () => {
      const check = () => {
        if (isMine()) return
        discardTemp(keep.media) // the user's other files went before it was there
        throw sessionEnded()
      }
      check()
      keep.media = await prepareForUpload(keep.media) // kept, so that another attempt doesn't do it again
      check()
      const reply = await post(keep.media)
      discardTemp(keep.media)
      return reply
    })
    last = job.catch(() => undefined)
    return job
  }

  return {
    send(media: PickedMedia): void {
      const keep = { media }
      session.setError(null)
      session.send({
        body: media.kind === 'video' ? '🎬' : '📷',
        media: messageMedia(media),
        localUri: media.uri,
        upload: {
          discard: () => discardTemp(keep.media),
          async post(id): Promise<SendOutcome> {
            try {
              const reply = await upload(keep, ready => chatApi.sendMedia(session.roomId, ready, id))
              return { ok: true, ...reply }
            } catch (error) {
              const reason = refusal(error)
              if (reason) return { ok: false, error: `media.${reason}` }
              throw error
            }
          },
        },
      })
    },

    /** The message keeps its id and its place, and the old file when this fails. */
    async replace({ id }: ChatRow, media: PickedMedia): Promise<void> {
      const keep = { media }
      session.setError(null)
      session.changeRow(id, { state: 'sending' })
      try {
        const { message } = await upload(keep, ready => chatApi.replaceMedia(session.roomId, id, ready))
        session.changeRow(id, { ...message, state: 'sent' })
      } catch (error) {
        discardTemp(keep.media)
        session.changeRow(id, { state: 'sent' })
        const reason = refusal(error)
        session.setError(reason ? reasonText(t, `media.${reason}`) : errorMessage(t, error))
      }
    },
  }
}

function messageMedia({ kind, width, height, durationMs }: PickedMedia): MessageMedia {
  return { kind, width, height, ...(durationMs && { duration_ms: durationMs }) }
}
