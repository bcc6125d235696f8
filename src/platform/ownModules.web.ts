import { blobAt, keepBlob } from './blobs'
import { lacks, record, setSettings, settingsOf } from './hook'
import { openVideo } from './openVideo'
import type { AudioCompress, CrashReporter, RecentApps, VideoTrim } from './ownModules'

export function loadCrashReporter(): CrashReporter | null {
  if (lacks('crashReporter')) return null
  return {
    install: () => record('ownModules', 'install'),
    pendingCrashes: async () => settingsOf('ownModules').crashes,
    acknowledge(time) {
      setSettings('ownModules', {
        crashes: settingsOf('ownModules').crashes.filter(crash => crash.at > time),
      })
    },
  }
}

/** Cuts nothing: the copy only says that it has the asked length. */
export function loadVideoTrim(): VideoTrim | null {
  if (lacks('videoTrim')) return null
  return {
    async trim(uri, startMs, endMs, shortSide) {
      record('ownModules', 'trim', startMs, endMs, shortSide)
      const { videoWidth: width, videoHeight: height } = await openVideo(uri)
      const copy = copyOf(uri)
      return { uri: copy, durationMs: endMs - startMs, sizeBytes: blobAt(copy)!.size, width, height }
    },
    async thumbnails(uri, count, size) {
      const video = await openVideo(uri)
      const frames: string[] = []
      for (let i = 0; i < count; i++) frames.push(await frameAt(video, (video.duration * i) / count, size))
      return frames
    },
  }
}

export function loadAudioCompress(): AudioCompress | null {
  return lacks('audioCompress') ? null : { compressToM4a: async uri => copyOf(uri) }
}

export function loadRecentApps(): RecentApps | null {
  return null
}

/** A file of its own, since the caller deletes the original and the result separately. */
function copyOf(uri: string): string {
  const content = blobAt(uri)
  if (!content) throw new Error('there is no such file')
  return keepBlob(content)
}

async function frameAt(video: HTMLVideoElement, seconds: number, size: number): Promise<string> {
  await new Promise(shown => {
    video.onseeked = shown
    video.currentTime = seconds
  })
  const canvas = document.createElement('canvas')
  const scale = size / Math.min(video.videoWidth, video.videoHeight)
  canvas.width = video.videoWidth * scale
  canvas.height = video.videoHeight * scale
  canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height)
  const picture = await new Promise<Blob | null>(done => canvas.toBlob(done, 'image/jpeg'))
  if (!picture) throw new Error('the frame could not be written')
  return keepBlob(picture)
}
