import type { Crop, Size } from '../platform/images'

/** In pixels: no larger avatar is ever uploaded. */
const AVATAR_UPLOAD_SIDE = 512
const FULL_SIZE: Size = { width: AVATAR_UPLOAD_SIDE, height: AVATAR_UPLOAD_SIDE }

interface AvatarPlan {
  crop: Crop | null
  resize: Size | null
}

/** Cuts out the square in the middle and makes it smaller, never larger. */
export function planAvatar(width?: number, height?: number): AvatarPlan {
  if (!width || !height) return { crop: null, resize: FULL_SIZE } // some pickers don't say
  const side = Math.min(width, height)
  const square = {
    originX: Math.floor((width - side) / 2),
    originY: Math.floor((height - side) / 2),
    width: side,
    height: side,
  }
  return {
    crop: width === height ? null : square,
    resize: side > AVATAR_UPLOAD_SIDE ? FULL_SIZE : null,
  }
}
