import { keepBlob } from './blobs'
import { askGrant } from './hook'
import { toJpeg } from './images'
import type { Picked, PickOptions } from './mediaPicker'
import type { Permission } from './once'
import { openVideo } from './openVideo'

export async function requestPickPermission(_source: 'library' | 'camera'): Promise<Permission> {
  return askGrant('mediaPicker', 'permission')
}

export async function pick({ source, videos, crop, facing }: PickOptions): Promise<Picked | null> {
  const file = await choose(videos ? 'image/*,video/*' : 'image/*', source === 'camera' ? facing : undefined)
  if (!file) return null
  const about = { fileSize: file.size, mimeType: file.type || null, fileName: file.name }
  const uri = keepBlob(file)
  if (file.type.startsWith('video/')) {
    const { videoWidth, videoHeight, duration } = await openVideo(uri)
    const durationMs = Math.round(duration * 1000)
    return { kind: 'video', uri, width: videoWidth, height: videoHeight, durationMs, ...about }
  }
  const { width, height } = await createImageBitmap(file)
  const whole: Picked = { kind: 'image', uri, width, height, durationMs: null, ...about }
  return crop ? { ...whole, ...(await cutMiddle(whole, crop[0] / crop[1])) } : whole
}

/** Stands in for the phone's editing step. */
async function cutMiddle({ uri, width, height }: Picked, aspect: number): Promise<Partial<Picked>> {
  const cut = { width: Math.min(width, height * aspect), height: Math.min(height, width / aspect) }
  const crop = {
    originX: Math.floor((width - cut.width) / 2),
    originY: Math.floor((height - cut.height) / 2),
    width: Math.floor(cut.width),
    height: Math.floor(cut.height),
  }
  return { ...(await toJpeg(uri, { crop }, 1)), mimeType: 'image/jpeg', fileSize: null }
}

function choose(accept: string, facing?: 'front' | 'back'): Promise<File | null> {
  return new Promise(resolve => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = accept
    if (facing) input.capture = facing === 'front' ? 'user' : 'environment'
    input.onchange = input.oncancel = () => {
      input.remove()
      resolve(input.files?.[0] ?? null)
    }
    input.hidden = true
    document.body.append(input) // Safari forgets one that is nowhere while its window is open
    input.click()
  })
}
