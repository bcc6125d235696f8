import { memo, useEffect, useMemo, useState } from 'react'
import { dateText } from '../../i18n/dates'
import { useTranslation } from '../../i18n/i18n'
import type { Point } from '../../services/records/common'
import { DaySelector } from '../days/DaySelector'
import {
  DAY_SLOTS,
  type DayPos,
  defaultMinutesFor,
  slotsWith,
  timingOf,
  todaySlots,
} from '../days/startTimes'
import { TimeWheel } from '../days/TimeWheel'
import { etaText } from '../joining/reach'
import type { FormStore } from './createForm'
import { reachOf, startOf, startsInTime } from './formRules'
import { FormLabel, FormPart, Hint, Problem } from './formTexts'

export interface TimeSectionProps {
  form: FormStore
  now: Date
  position: Point | null
}

/** Timers may come a moment early, and the time would still be ahead. */
const TIMER_SLACK_MS = 500

/** A time of today that has passed gives way to the first one that is left. */
function useTimeAhead(form: FormStore, now: Date): void {
  const startMs = form.use(all => (all.day === 0 ? (startOf(all, now) ?? now).getTime() : null))
  // biome-ignore lint/correctness/useExhaustiveDependencies: timers may have slept until this look
  useEffect(() => {
    if (startMs === null) return
    const moveOn = () => {
      const { isAsItCame } = form.get() // that a time passes is no change of the user's
      form.change({ todayMinutes: defaultMinutesFor(0, new Date()), isAsItCame })
    }
    const waitMs = startMs - Date.now()
    if (waitMs <= 0) return moveOn()
    const timer = setTimeout(moveOn, waitMs + TIMER_SLACK_MS)
    return () => clearTimeout(timer)
  }, [form, startMs, now])
}

export const TimeSection = memo(function TimeSection({ form, now, position }: TimeSectionProps) {
  const { t } = useTranslation()
  useTimeAhead(form, now)
  const day = form.use(({ day }) => day)
  const todayMinutes = form.use(({ todayMinutes }) => todayMinutes)
  const weekMinutes = form.use(({ weekMinutes }) => weekMinutes)
  const startMs = form.use(all => startOf(all, now)?.getTime())
  const isInTime = form.use(all => startsInTime(all, now))
  const lateByMin = form.use(all => {
    const reach = reachOf(all, { now, position })
    return reach?.ok === false ? reach.etaMin : undefined
  })
  const slots = useMemo(() => todaySlots(now), [now])
  const timing = timingOf(day)
  const chosen = timing === 'today' ? todayMinutes : weekMinutes
  /** The time of an activity that is done again stays on offer when another one is tried. */
  const [taken, setTaken] = useState<number | null>(null)
  if (chosen !== taken && chosen !== null && !DAY_SLOTS.includes(chosen)) setTaken(chosen)

  const moveDay = (next: DayPos) => {
    if (next === 'now') return form.change({ day: next })
    const minutes = defaultMinutesFor(next, new Date())
    if (next === 0) form.change({ day: next, todayMinutes: minutes })
    else if (minutes !== null) form.change({ day: next, weekMinutes: minutes })
  }
  return (
    <FormPart>
      <FormLabel>{t('create.scheduleLabel')}</FormLabel>
      <DaySelector pos={day} todayHasSlots={slots.length > 0} now={now} subtitle="" onChange={moveDay} />
      {timing === 'today' ? (
        <TimeWheel
          key="today"
          slots={slotsWith(slots, todayMinutes === taken ? taken : null)}
          value={todayMinutes}
          onChange={minutes => form.change({ todayMinutes: minutes })}
        />
      ) : null}
      {timing === 'week' ? (
        <TimeWheel
          key="week"
          slots={slotsWith(DAY_SLOTS, taken)}
          value={weekMinutes}
          onChange={minutes => form.change({ weekMinutes: minutes })}
        />
      ) : null}
      {startMs === undefined ? null : (
        <Hint aria-live="polite">
          {t('create.timing.startsAt', {
            when: dateText(startMs, {
              weekday: 'long',
              day: 'numeric',
              month: 'short',
              hour: '2-digit',
              minute: '2-digit',
              hourCycle: 'h23',
            }),
          })}
        </Hint>
      )}
      {isInTime ? null : <Problem>{t('create.scheduleInvalid')}</Problem>}
      {lateByMin === undefined ? null : (
        <Problem>{t('create.unreachable', { eta: etaText(t, lateByMin) })}</Problem>
      )}
    </FormPart>
  )
})
