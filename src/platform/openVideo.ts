/** A `<video>` of a local file, once its length and size are known. */
export function openVideo(uri: string): Promise<HTMLVideoElement> {
  return new Promise((resolve, reject) => {
    const video = document.createElement('video')
    video.muted = true
    video.preload = 'auto'
    video.onloadedmetadata = () => resolve(video)
    video.onerror = () => reject(new Error(video.error?.message ?? 'not a video'))
    video.src = uri
  })
}
