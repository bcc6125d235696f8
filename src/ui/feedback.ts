import { type AudioPlayer, loadAudio } from '../platform/audio'
import { loadHaptics } from '../platform/haptics'

let enhanced = false
let chime: AudioPlayer | null = null

/** Enhanced: stronger vibration, and a chime for actions. */
export function setFeedbackMode(on: boolean): void {
  enhanced = on
}

function playChime(): void {
  try {
    chime ??= loadAudio()?.player(require('../../assets/a11y-chime.wav')) ?? null
    void chime?.seek(0).then(chime.play, () => undefined)
  } catch {} // a missing chime is no reason to fail what it goes with
}

function heavyWithChime(): void {
  loadHaptics()?.impact('heavy')
  playChime()
}

/** For a choice: chips, tabs, steps. */
export function tapFeedback(): void {
  if (enhanced) loadHaptics()?.impact('medium')
  else loadHaptics()?.selection()
}

/** For a button. */
export function pressFeedback(): void {
  if (enhanced) heavyWithChime()
}

/** For something that is done. */
export function actionFeedback(): void {
  if (enhanced) heavyWithChime()
  else loadHaptics()?.impact('medium')
}
