import { loadNative } from './native'

export interface NativeCrash {
  kind: string
  at: number
  message?: string
  stack?: string
}
export interface CrashReporter {
  install(): void
  pendingCrashes(): Promise<NativeCrash[]>
  /** Forgets every crash up to `time`. */
  acknowledge(time: number): void | Promise<void>
}

export interface TrimResult {
  uri: string
  durationMs: number
  sizeBytes: number
  width: number
  height: number
}
export interface VideoTrim {
  trim(uri: string, startMs: number, endMs: number, shortSide: number): Promise<TrimResult>
  /** Files of the caller's, who deletes them. */
  thumbnails(uri: string, count: number, size: number): Promise<string[]>
  /** Deletes its own files older than that; 0: all of them. */
  sweep?(maxAgeMs: number): Promise<void>
}

export interface AudioCompress {
  compressToM4a(uri: string, bitRate: number): Promise<string>
}

export interface RecentApps {
  /** Whether the list of recent apps shows what the app looked like. It stays so for this window. */
  hidePicture(hidden: boolean): Promise<void>
}

// Their code lies in `modules/`. An app that was built without one of them goes on without it.

export function loadCrashReporter(): CrashReporter | null {
  return loadNative('MevraCrashReporter')
}

export function loadVideoTrim(): VideoTrim | null {
  return loadNative('MevraVideoTrim')
}

export function loadAudioCompress(): AudioCompress | null {
  return loadNative('MevraAudioCompress')
}

export function loadRecentApps(): RecentApps | null {
  return loadNative('MevraRecentApps')
}
