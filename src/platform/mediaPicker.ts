import * as ImagePicker from 'expo-image-picker'
import type { Permission } from './once'
import { askInTurn } from './question'

export interface Picked {
  kind: 'image' | 'video'
  uri: string
  width: number
  height: number
  durationMs: number | null
  fileSize: number | null
  mimeType: string | null
  fileName: string | null
}
export interface PickOptions {
  source: 'library' | 'camera'
  videos?: boolean
  /** Lets the user cut the picture to this shape, as in [16, 9]. */
  crop?: [number, number]
  facing?: 'front' | 'back'
}

export async function requestPickPermission(source: 'library' | 'camera'): Promise<Permission> {
  const { granted, canAskAgain } = await askInTurn(() =>
    source === 'camera'
      ? ImagePicker.requestCameraPermissionsAsync()
      : ImagePicker.requestMediaLibraryPermissionsAsync(),
  )
  return { granted: granted || source === 'library', canAskAgain } // that picker opens without it, too
}

/** Null: cancelled. */
export async function pick({ source, videos, crop, facing }: PickOptions): Promise<Picked | null> {
  const launch = source === 'camera' ? ImagePicker.launchCameraAsync : ImagePicker.launchImageLibraryAsync
  const { assets } = await launch({
    mediaTypes: videos ? ['images', 'videos'] : ['images'],
    allowsEditing: crop !== undefined,
    aspect: crop,
    cameraType: facing === 'front' ? ImagePicker.CameraType.front : ImagePicker.CameraType.back,
    quality: 1,
    exif: false,
  })
  const asset = assets?.[0]
  if (!asset) return null
  return {
    kind: asset.type === 'video' ? 'video' : 'image',
    uri: asset.uri,
    width: asset.width,
    height: asset.height,
    durationMs: asset.duration ?? null,
    fileSize: asset.fileSize ?? null,
    mimeType: asset.mimeType ?? null,
    fileName: asset.fileName ?? null,
  }
}
