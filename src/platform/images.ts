import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'

export interface Crop {
  originX: number
  originY: number
  width: number
  height: number
}
export interface Size {
  width: number
  height: number
}

/** Crops, then resizes, into a new file that the caller deletes. */
export async function toJpeg(
  uri: string,
  { crop, resize }: { crop?: Crop | null; resize?: Size | null },
  quality: number,
): Promise<Size & { uri: string }> {
  // a whole photo of a good camera may not fit into the memory; a part is measured on the whole one
  const longest = resize && !crop ? Math.max(resize.width, resize.height) : 0
  const bounds = longest ? { maxWidth: longest, maxHeight: longest } : {}
  const work = ImageManipulator.manipulate(uri, bounds)
  try {
    if (crop) work.crop(crop)
    if (resize) work.resize(resize)
    const picture = await work.renderAsync()
    try {
      const file = await picture.saveAsync({ format: SaveFormat.JPEG, compress: quality })
      return { uri: file.uri, width: file.width, height: file.height }
    } finally {
      picture.release() // a decoded photo takes some 50 MB until the garbage collector notices
    }
  } finally {
    work.release()
  }
}
