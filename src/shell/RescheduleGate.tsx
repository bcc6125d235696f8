import { useCallback, useEffect, useRef, useState } from 'react'
import { RescheduleDecisionCard } from '../activities/changes/RescheduleDecisionCard'
import { onRescheduleAnswered } from '../activities/changes/rescheduleAnswers'
import { readMyActivities } from '../activities/mine/readMyActivities'
import { useTranslation } from '../i18n/i18n'
import type { RescheduleDecision } from '../services/records/myActivities'
import { Button } from '../ui/Button'
import { useComebacks } from '../ui/comeback'
import { useTurn } from '../ui/openWindows'
import { Dialog } from '../ui/Sheet'
import { useRuns } from '../ui/useRuns'
import { useRealtime } from './realtime/realtime'

/** A host moved an activity into the user's other plans: which one is it to be? */
export function RescheduleGate() {
  const { t } = useTranslation()
  const { activitiesVersion } = useRealtime()
  const comeback = useComebacks()
  const begin = useRuns()
  const [decision, setDecision] = useState<RescheduleDecision | null>(null)
  const putOff = useRef(new Set<string>())

  const load = useCallback(async () => {
    const isNewest = begin()
    const mine = await readMyActivities().catch(() => null) // the question that is shown still stands
    if (!mine || !isNewest()) return
    const waiting = mine.reschedule_pending ?? []
    const next = waiting[0] && !putOff.current.has(waiting[0].intent_id) ? waiting[0] : null
    // the one that is being read stays: a press is meant for it
    setDecision(shown => waiting.find(one => one.intent_id === shown?.intent_id) ?? next)
  }, [begin])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of an activity may bring a decision, also one that nobody told
  useEffect(() => {
    const timer = setTimeout(load, 0)
    return () => clearTimeout(timer)
  }, [load, activitiesVersion, comeback])

  useEffect(
    () =>
      onRescheduleAnswered(answered => {
        setDecision(shown => (shown?.intent_id === answered ? null : shown))
        void load() // another one may wait
      }),
    [load],
  )

  const isOpen = useTurn(decision !== null)
  if (!decision || !isOpen) return null
  const later = () => {
    putOff.current.add(decision.intent_id)
    setDecision(null)
  }
  return (
    <Dialog visible unasked onBack={later} label={t('reschedule.title')}>
      <RescheduleDecisionCard key={decision.intent_id} decision={decision} />
      <Button variant="secondary" label={t('reschedule.later')} onPress={later} />
    </Dialog>
  )
}
