/** All of these run on the render thread, while fingers move. Places are measured from the middle of the frame. */

export const MIN_SCALE = 1
export const MAX_SCALE = 5
export const DOUBLE_TAP_SCALE = 2.5
/** How far a pinch may go beyond both, as long as the fingers are down. */
const OVERSHOOT = 0.25
const SMALLEST_START = 0.0001

export function pinchScale(startScale: number, factor: number): number {
  'worklet'
  const [least, most] = [MIN_SCALE * (1 - OVERSHOOT), MAX_SCALE * (1 + OVERSHOOT)]
  return Math.min(most, Math.max(least, startScale * factor))
}

export function settleScale(scale: number): number {
  'worklet'
  return Math.min(MAX_SCALE, Math.max(MIN_SCALE, scale))
}

/** How far the content may be moved along one side, before its edge would come inside the frame. */
export function maxOffset(frame: number, content: number, scale: number): number {
  'worklet'
  return Math.max(0, (content * scale - frame) / 2)
}

export function clampOffset(offset: number, frame: number, content: number, scale: number): number {
  'worklet'
  const most = maxOffset(frame, content, scale)
  return Math.min(most, Math.max(-most, offset))
}

/** Keeps under the fingers what was under them when they came down. */
export function focalOffset(
  startOffset: number,
  startFocal: number,
  focal: number,
  startScale: number,
  scale: number,
): number {
  'worklet'
  return focal - ((startFocal - startOffset) * scale) / Math.max(startScale, SMALLEST_START)
}

/** The content fitted inside the frame, or the frame itself while a size is missing. */
export function containSize(
  frameWidth: number,
  frameHeight: number,
  width: number,
  height: number,
): { width: number; height: number } {
  'worklet'
  if (!(frameWidth > 0 && frameHeight > 0 && width > 0 && height > 0)) {
    return { width: frameWidth, height: frameHeight }
  }
  const scale = Math.min(frameWidth / width, frameHeight / height)
  return { width: width * scale, height: height * scale }
}
