import { CHAT_VIDEO_MAX_MS } from './mediaRules'

export const TRIM_MIN_MS = 1000

/** The part of a video that is kept, in milliseconds. */
export interface TrimWindow {
  start: number
  end: number
}

export function initialWindow(durationMs: number, max = CHAT_VIDEO_MAX_MS): TrimWindow {
  return { start: 0, end: Math.max(0, Math.min(durationMs, max)) }
}

export function moveWindow({ start, end }: TrimWindow, deltaMs: number, totalMs: number): TrimWindow {
  const length = end - start
  const moved = Math.min(Math.max(0, start + deltaMs), Math.max(0, totalMs - length))
  return { start: moved, end: moved + length }
}

export function setWindowStart({ end }: TrimWindow, startMs: number, max = CHAT_VIDEO_MAX_MS): TrimWindow {
  const least = Math.max(0, end - max)
  const most = Math.max(least, end - TRIM_MIN_MS)
  return { start: Math.min(most, Math.max(least, startMs)), end }
}

export function setWindowEnd(
  { start }: TrimWindow,
  endMs: number,
  totalMs: number,
  max = CHAT_VIDEO_MAX_MS,
): TrimWindow {
  const most = Math.min(totalMs, start + max)
  const least = Math.min(most, start + TRIM_MIN_MS)
  return { start, end: Math.min(most, Math.max(least, endMs)) }
}
