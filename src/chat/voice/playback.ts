import { useSyncExternalStore } from 'react'
import { onAppState } from '../../platform/appState'
import { type AudioPlayer, loadAudio } from '../../platform/audio'
import { loadFileSystem } from '../../platform/files'
import { createBus } from '../../services/bus'
import { log } from '../../services/log'
import { voiceSource } from '../../services/media'
import type { Id } from '../../services/records/common'
import type { ChatRow } from '../session/rows'

export interface Playback {
  status: 'idle' | 'loading' | 'playing'
  positionMs: number
}
export interface PlayedMessage {
  roomId: Id
  messageId: Id
  localUri?: string
}
interface Voice {
  roomId: Id
  playback: Playback
  player: AudioPlayer | null
}

const IDLE: Playback = { status: 'idle', positionMs: 0 }

/**
 * The messages that were played, the latest last. They outlive their rows, which a list keeps only while they are near
 * the screen.
 */
const voices = new Map<Id, Voice>()
const changes = createBus<[]>()
/** The one that plays, or is about to: one in the whole app. */
let current: Id | null = null

/** Android gives an app forty sounds at once, and one that has been played keeps its place. */
const MOST_PLAYERS = 8

/** For another one. The one that was played longest ago gives way, and will begin anew. */
function makeRoom(): void {
  const held = [...voices.values()].filter(({ player }) => player)
  const oldest = held[0]
  if (!oldest || held.length < MOST_PLAYERS) return
  oldest.player?.release()
  oldest.player = null
  change(oldest, IDLE)
}

function change(voice: Voice, part: Partial<Playback>): void {
  voice.playback = { ...voice.playback, ...part }
  changes.emit()
}

export function pauseVoice(): void {
  const voice = current && voices.get(current)
  current = null
  if (!voice) return
  voice.player?.pause()
  change(voice, { status: 'idle' })
}

// else it would be heard behind the app's lock: the phone goes on by itself with what it has silenced
onAppState(state => {
  if (state !== 'active') pauseVoice()
})

function sourceOf({ roomId, messageId, localUri }: PlayedMessage) {
  const isHere = localUri && loadFileSystem()?.size(localUri) !== null // the phone may have cleared it away
  return isHere ? { uri: localUri } : voiceSource(roomId, messageId)
}

/** Plays, or pauses. Another message that is playing stops. */
export async function toggleVoice(message: PlayedMessage, failed: () => void): Promise<void> {
  const { roomId, messageId: id } = message
  const wasOn = current === id && voices.get(id)?.playback.status !== 'idle' // or it was silenced
  pauseVoice()
  if (wasOn) return
  const audio = loadAudio()
  if (!audio) {
    failed()
    return
  }
  const voice: Voice = voices.get(id) ?? { roomId, playback: IDLE, player: null }
  voices.delete(id)
  voices.set(id, voice) // the last in their order
  current = id

  const fail = (reason: string) => {
    log('voice').warn('voice playback failed', { message: reason })
    voice.player?.release() // the next attempt fetches it anew
    voice.player = null
    if (current === id) current = null
    change(voice, { status: 'idle' })
    failed()
  }
  const progress = (positionMs: number, finished: boolean) => {
    if (finished) {
      if (current === id) current = null
      voice.player?.pause()
      voice.player?.seek(0).catch(() => undefined)
      change(voice, IDLE)
    } else if (voice.playback.status === 'playing') {
      change(voice, { positionMs })
    }
  }
  const silenced = (isSilent: boolean) => {
    if (current === id) change(voice, { status: isSilent ? 'idle' : 'playing' })
  }
  try {
    if (!voice.player) {
      change(voice, { status: 'loading' })
      const source = await sourceOf(message)
      if (current !== id || voices.get(id) !== voice) return // paused, or another one was chosen
      if (!voice.player) makeRoom()
      voice.player ??= audio.player(source, { progress, failed: fail, silenced })
    }
    voice.player.play()
    change(voice, { status: 'playing' })
  } catch (error) {
    fail((error as Error).message)
  }
}

export function useVoice(messageId: Id): Playback {
  return useSyncExternalStore(changes.on, () => voices.get(messageId)?.playback ?? IDLE)
}

/** What is no longer in its room falls silent. */
export function keepVoices(roomId: Id, rows: readonly ChatRow[]): void {
  for (const [id, voice] of voices) {
    if (voice.roomId !== roomId || rows.some(row => row.id === id && !row.deleted_at)) continue
    if (current === id) current = null
    voice.player?.release()
    voices.delete(id)
    changes.emit()
  }
}
