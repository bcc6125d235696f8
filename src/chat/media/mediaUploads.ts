import { t } from '../../i18n/i18n'
import { chatApi } from '../../services/api'
import { ApiError, sessionEnded } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import type { ChatMessage } from '../../services/records/chat'
import type { Id } from '../../services/records/common'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { reasonText } from '../session/reasons'
import type { RoomSession } from '../session/roomSession'
import type { ChatRow } from '../session/rows'
import { mediaErrorOf } from './mediaRules'
import { discardTemp, type PickedMedia, prepareForUpload } from './pickedMedia'

/** Why the server doesn't take a photo or video, as the chat names it; null: it was something else. */
export function refusalOf(error: unknown): `media.${string}` | null {
  const reason = error instanceof ApiError && mediaErrorOf(error.code, error.details, error.status)
  return reason ? `media.${reason}` : null
}

/** The photos and videos of a chat go out one after another, also once its screen has gone. */
const last = new Map<Id, Promise<unknown>>()
onSignOut(() => last.clear())

/** In its turn, if it is still wanted then. */
export function uploadMedia(
  roomId: Id,
  chosen: PickedMedia,
  isWanted: () => boolean,
  post: (media: PickedMedia) => Promise<{ message: ChatMessage }>,
): Promise<{ message: ChatMessage }> {
  const check = (media: PickedMedia) => {
    if (isWanted()) return
    discardTemp(media) // the others went before it was there
    throw sessionEnded()
  }
  const job = Promise.resolve(last.get(roomId)).then(async () => {
    check(chosen)
    const media = await prepareForUpload(chosen)
    check(media)
    return post(media)
  })
  last.set(
    roomId,
    job.catch(() => undefined),
  )
  return job
}

/** The message keeps its id and its place, and the old file when this fails. */
export async function replaceMedia(session: RoomSession, { id }: ChatRow, media: PickedMedia): Promise<void> {
  const { roomId } = session
  let file = media
  session.setError(null)
  session.changeRow(id, { state: 'sending' })
  try {
    const { message } = await uploadMedia(roomId, media, sessionGuard(), ready => {
      file = ready
      return chatApi.replaceMedia(roomId, id, ready)
    })
    session.changeRow(id, { ...message, state: 'sent' })
  } catch (error) {
    session.changeRow(id, { state: 'sent' })
    const refusal = refusalOf(error)
    session.setError(refusal ? reasonText(t, refusal) : errorMessage(t, error))
  } finally {
    discardTemp(file)
  }
}
