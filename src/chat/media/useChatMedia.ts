import { useTranslation } from '../../i18n/i18n'
import type { Id } from '../../services/records/common'
import { showError } from '../../ui/popups'
import { useUntilLeft } from '../../ui/useUntilLeft'
import type { ChatRow } from '../session/rows'
import { useChat } from '../session/useChat'
import type { MediaError } from './mediaRules'
import { replaceMedia } from './mediaUploads'
import { discardTemp, type MediaPickResult, type PickedMedia, type VideoToTrim } from './pickedMedia'
import { shareChatMedia } from './shareChatMedia'

/** What one can do with photos and videos on the chat screen. */
export interface ChatMedia {
  /** Opens the camera and the gallery, for a new message. */
  attach(): void
  /** The same, for another file in place of this message's. */
  startReplace(row: ChatRow): void
  /** To another app, or to the phone's own photos. */
  share(row: ChatRow, mode: 'share' | 'save'): void
  /** Shows one on the whole screen; null closes it. Always the same function. */
  view(id: Id | null): void
  viewed: Id | null

  isChoosing: boolean
  toTrim: VideoToTrim | null
  chosen(result: MediaPickResult): void
  /** Without a clip: the user has changed their mind, or it could not be made. */
  cut(clip: PickedMedia | null, error?: MediaError): void
  stopChoosing(): void
}

/** Where a choice goes. One that is open and never ends in a file is simply closed. */
interface Choice {
  replaced: ChatRow | null
  toTrim: VideoToTrim | null
}

export function useChatMedia(): ChatMedia {
  const { t } = useTranslation()
  const { session } = useChat()
  /** Not kept: what is taken above another chat would end in this one. */
  const [choice, setChoice] = useUntilLeft<Choice | null>(null)
  const [viewed, view] = useUntilLeft<Id | null>(null)
  const reasonFor = (error: MediaError) => t(`chat.media.errors.${error}`)

  function take(media: PickedMedia): void {
    setChoice(null)
    if (choice?.replaced) void replaceMedia(session, choice.replaced, media)
    else session.send(media)
  }

  return {
    attach: () => setChoice({ replaced: null, toTrim: null }),
    startReplace: row => setChoice({ replaced: row, toTrim: null }),
    view,
    viewed,

    isChoosing: choice !== null && !choice.toTrim,
    toTrim: choice?.toTrim ?? null,
    chosen(result) {
      if (result.status === 'picked') take(result.media)
      if (result.status === 'trim') setChoice({ replaced: choice?.replaced ?? null, toTrim: result.video })
      if (result.status === 'refused') showError(reasonFor(result.reason)) // the window stays, for another try
    },
    cut(clip, error) {
      if (choice?.toTrim) discardTemp(choice.toTrim)
      if (clip) take(clip)
      else setChoice(null)
      if (error) session.setError(reasonFor(error))
    },
    stopChoosing: () => setChoice(null),

    async share({ id, media }, mode) {
      if (!media) return
      session.setError(null)
      const result = await shareChatMedia(session.roomId, id, media.kind, mode)
      if (result === 'saved') {
        session.showNotice(t(media.kind === 'video' ? 'chat.media.savedVideo' : 'chat.media.savedPhoto'))
      }
      if (result === 'failed') session.setError(t('chat.media.shareFailed'))
    },
  }
}
