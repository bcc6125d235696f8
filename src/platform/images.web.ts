import { keepBlob } from './blobs'
import type { Crop, Size } from './images'

export async function toJpeg(
  uri: string,
  { crop, resize }: { crop?: Crop | null; resize?: Size | null },
  quality: number,
): Promise<Size & { uri: string }> {
  const content = await (await fetch(uri)).blob()
  const picture = await createImageBitmap(content)
  try {
    const part = crop ?? { originX: 0, originY: 0, width: picture.width, height: picture.height }
    const { width, height } = resize ?? part
    const canvas = document.createElement('canvas')
    canvas.width = width
    canvas.height = height
    canvas
      .getContext('2d')!
      .drawImage(picture, part.originX, part.originY, part.width, part.height, 0, 0, width, height)
    const jpeg = await new Promise<Blob | null>(done => canvas.toBlob(done, 'image/jpeg', quality))
    if (!jpeg) throw new Error('the picture could not be written')
    return { uri: keepBlob(jpeg), width: canvas.width, height: canvas.height }
  } finally {
    picture.close()
  }
}
