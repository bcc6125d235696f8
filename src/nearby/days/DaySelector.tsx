import { dateText } from '../../i18n/dates'
import { useTranslation } from '../../i18n/i18n'
import { ArrowSelector } from '../../ui/ArrowSelector'
import { type DayPos, dayArrows, dayAt, IMMEDIATE_MINUTES, nextDayPos, prevDayPos } from './startTimes'

export interface DaySelectorProps {
  pos: DayPos
  todayHasSlots: boolean
  now: Date
  onChange(pos: DayPos): void
  /** In place of the hint below the day; empty: no second line. */
  subtitle?: string
}

export function DaySelector({ pos, todayHasSlots, now, onChange, subtitle }: DaySelectorProps) {
  const { t } = useTranslation()
  const label = () => {
    if (pos === 'now') return t('create.day.now')
    if (pos === 0) return t('create.day.today')
    if (pos === 1) return t('create.day.tomorrow')
    const date = dayAt(now, pos)
    return t('create.day.dated', {
      weekday: dateText(date, { weekday: 'long' }),
      date: `${date.getDate()}/${date.getMonth() + 1}`,
    })
  }
  const hint =
    pos === 'now' ? t('create.day.nowHint', { count: IMMEDIATE_MINUTES }) : t('create.day.pickTime')
  const { back, forward } = dayArrows(pos)
  return (
    <ArrowSelector
      accessibilityLabel={t('create.scheduleLabel')}
      label={label()}
      sub={subtitle ?? hint}
      icon={pos === 'now' ? 'lightning-bolt' : 'calendar-month'}
      highlight={pos === 'now'}
      back={
        back
          ? { label: t('create.day.earlier'), onPress: () => onChange(prevDayPos(pos, todayHasSlots)) }
          : undefined
      }
      forward={{
        label: t('create.day.later'),
        disabled: !forward,
        onPress: () => onChange(nextDayPos(pos, todayHasSlots)),
      }}
    />
  )
}
