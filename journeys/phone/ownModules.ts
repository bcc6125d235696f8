/** The app's own native modules. They answer as their Kotlin in `modules/` does; only the media is a pretence. */
import { readFileSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { emptyMp4, type Film, inspectVideo } from '../../devserver/core/video.ts'
import type { NativeCrash } from '../../src/platform/ownModules.ts'
import type { createClock } from './clock.ts'
import type { fileSystem } from './files.ts'

interface Host {
  state: { crashes: NativeCrash[] }
  controls: { film: Omit<Film, 'type'> | null; advertised: string | null }
  files: ReturnType<typeof fileSystem>
  clock: ReturnType<typeof createClock>
}

const WAV_HEADER = 44
/** One channel of 16,000 Hz and 16 bit. */
const WAV_BYTES_PER_MS = 32
const CLIPS = 'MevraVideoTrim'
const ADVERTISER_MS = 300

/** What the recognition of speech leaves behind: silence of that length. */
export function wavOf(ms: number): Buffer {
  const wav = Buffer.alloc(WAV_HEADER + ms * WAV_BYTES_PER_MS)
  wav.write('RIFF')
  wav.writeUInt32LE(wav.length - 8, 4)
  wav.write('WAVEfmt ', 8)
  wav.write('data', 36)
  wav.writeUInt32LE(wav.length - WAV_HEADER, 40)
  return wav
}

/** As Expo hands on what a module throws. */
async function answer<T>(call: string, code: string, trouble: string, work: () => T): Promise<T> {
  try {
    return work()
  } catch (error) {
    const cause = `${trouble}: ${(error as Error).message}`
    const message = `Call to function '${call}' has been rejected.\n→ Caused by: ${cause}`
    throw Object.assign(new Error(message), { code })
  }
}

export function ownModules({ state, controls, files, clock }: Host) {
  function filmAt(uri: string): Omit<Film, 'type'> {
    const isOurs = uri.startsWith(files.module.cacheDirectory)
    const film = isOurs ? inspectVideo(readFileSync(fileURLToPath(uri))) : controls.film
    if (!film) throw new Error('it has no picture')
    return film
  }
  function compress(uri: string, bitRate: number): string {
    const wav = readFileSync(fileURLToPath(uri))
    if (wav.toString('latin1', 0, 4) !== 'RIFF') throw new Error('it is no WAV file')
    const ms = (wav.length - WAV_HEADER) / WAV_BYTES_PER_MS
    return files.create('.', '.m4a', Buffer.alloc((ms * bitRate) / 8000))
  }
  function trim(uri: string, startMs: number, endMs: number, shortSide: number) {
    const film = filmAt(uri)
    const scale = Math.min(1, shortSide / Math.min(film.width, film.height))
    const even = (side: number) => 2 * Math.round((side * scale) / 2)
    const [width, height] = [even(film.width), even(film.height)]
    const durationMs = Math.min(endMs, film.durationMs) - startMs
    const clip = emptyMp4(width, height, durationMs)
    return { uri: files.create(CLIPS, '.mp4', clip), durationMs, sizeBytes: clip.length, width, height }
  }
  function thumbnails(uri: string, count: number): string[] {
    filmAt(uri)
    return Array.from({ length: count }, () => files.create(CLIPS, '.jpg'))
  }

  let silence = () => {}
  /** Whoever is stopped before that has begun is told so. */
  function advertise(serviceUuid: string): Promise<string> {
    silence()
    return new Promise(tell => {
      const timer = clock.setTimeout(() => {
        controls.advertised = serviceUuid
        tell('advertising')
      }, ADVERTISER_MS)
      silence = () => {
        clock.clear(timer)
        controls.advertised = null
        tell('stopped')
      }
    })
  }

  const cannotEdit = "The video can't be prepared"
  return {
    MevraAudioCompress: {
      compressToM4a: (uri: string, bitRate: number) =>
        answer(
          'MevraAudioCompress.compressToM4a',
          'ERR_AUDIO_COMPRESS',
          "The recording can't be compressed",
          () => compress(uri, bitRate),
        ),
    },
    MevraVideoTrim: {
      trim: (...how: Parameters<typeof trim>) =>
        answer('MevraVideoTrim.trim', 'ERR_VIDEO_TRIM', cannotEdit, () => trim(...how)),
      thumbnails: (uri: string, count: number) =>
        answer('MevraVideoTrim.thumbnails', 'ERR_VIDEO_THUMBNAILS', cannotEdit, () => thumbnails(uri, count)),
      async sweep(maxAgeMs: number) {
        for (const name of files.list().filter(name => name.startsWith(CLIPS))) {
          const file = join(files.cache, name)
          if (Math.floor(statSync(file).mtimeMs) <= clock.now() - maxAgeMs) rmSync(file)
        }
      },
    },
    MevraBleAdvertiser: { start: advertise, stop: async () => silence() },
    MevraRecentApps: { hidePicture: async () => undefined },
    MevraCrashReporter: {
      install: () => undefined,
      pendingCrashes: async () => state.crashes,
      async acknowledge(time: number) {
        state.crashes = state.crashes.filter(({ at }) => at > time)
      },
    },
  }
}
