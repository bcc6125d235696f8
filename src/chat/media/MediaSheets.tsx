import { useChat } from '../session/useChat'
import { MediaCaptureSheet } from './MediaCaptureSheet'
import { MediaViewer } from './MediaViewer'
import type { ChatMedia } from './useChatMedia'
import { VideoTrimmer } from './VideoTrimmer'

/** The windows in which photos and videos are taken, chosen, cut and looked at. */
export function MediaSheets({ media }: { media: ChatMedia }) {
  const { rows } = useChat()
  // a message that is deleted, or expires, takes its photo along
  const viewed = media.viewed ? rows.find(({ id }) => id === media.viewed) : undefined
  return (
    <>
      <MediaCaptureSheet
        visible={media.isChoosing}
        mode="chat"
        onClose={media.stopChoosing}
        onResult={media.chosen}
      />
      {media.toTrim ? (
        <VideoTrimmer
          video={media.toTrim}
          onCancel={() => media.cut(null)}
          onDone={clip => media.cut(clip)}
          onError={error => media.cut(null, error)}
        />
      ) : null}
      {viewed?.media && !viewed.deleted_at ? (
        <MediaViewer
          roomId={viewed.room_id}
          messageId={viewed.id}
          version={viewed.edited_at}
          media={viewed.media}
          onClose={() => media.view(null)}
        />
      ) : null}
    </>
  )
}
