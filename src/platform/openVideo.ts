/** A `<video>` of a local file, once its length and size are known. */
export function openVideo(uri: string): Promise<HTMLVideoElement> {
  return new Promise((resolve, reject) => {
    const video = document.createElement('video')
    video.muted = true
    video.preload = 'auto'
    video.onloadedmetadata = () => void lengthOf(video).then(() => resolve(video))
    video.onerror = () => reject(new Error(video.error?.message ?? 'not a video'))
    video.src = uri
  })
}

/** In seconds. What a browser has recorded doesn't tell its length until somebody has been at its end. */
export async function lengthOf(video: HTMLVideoElement): Promise<number> {
  if (video.duration !== Infinity) return video.duration
  await new Promise(found => {
    video.addEventListener('durationchange', found, { once: true })
    video.currentTime = Number.MAX_SAFE_INTEGER
  })
  video.currentTime = 0
  while (video.seeking) await new Promise(done => video.addEventListener('seeked', done, { once: true }))
  return video.duration
}
