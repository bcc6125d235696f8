import { useEffect, useState } from 'react'
import { useWindowShown } from '../ui/Modal'
import { StepUpModal } from './StepUpModal'
import {
  currentStepUp,
  isTopStepUpHost,
  registerStepUpHost,
  type StepUpChallenge,
  subscribeStepUp,
} from './stepUp'

/**
 * Asks for the code that a sensitive call waits for. A window that makes such calls has a host of its own, which
 * lies above it: only the newest one asks.
 */
export function StepUpHost() {
  const [challenge, setChallenge] = useState<StepUpChallenge | null>(null)
  const isShown = useWindowShown()
  useEffect(() => {
    if (!isShown) return
    const host = registerStepUpHost()
    const show = (next: StepUpChallenge | null) => setChallenge(isTopStepUpHost(host.id) ? next : null)
    const stop = subscribeStepUp(show)
    show(currentStepUp())
    return () => {
      stop()
      host.unregister()
      setChallenge(null) // the next host asks
    }
  }, [isShown])
  return challenge ? <StepUpModal key={challenge.id} challenge={challenge} /> : null
}
