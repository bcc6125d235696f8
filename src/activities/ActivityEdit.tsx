import { Stack, useLocalSearchParams } from 'expo-router'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { onNewDay } from '../i18n/today'
import { getCurrentCoords } from '../location/position'
import { FormLabel, FormPart } from '../nearby/create/formTexts'
import { tellNoPosition } from '../nearby/create/noPosition'
import { DaySelector } from '../nearby/days/DaySelector'
import { TimeWheel } from '../nearby/days/TimeWheel'
import { LocationPicker } from '../nearby/places/LocationPicker'
import { PlaceProblem } from '../nearby/places/PlaceProblem'
import { usePlaceChoice } from '../nearby/places/usePlaceChoice'
import { activitiesApi } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import type { DestinationZone } from '../services/records/common'
import type { ActivityEdit as Changes, MyActivity } from '../services/records/myActivities'
import { sessionGuard } from '../services/sessionGuard'
import { useRealtime } from '../shell/realtime/realtime'
import { activityTitle } from '../ui/activityTypes'
import { Button } from '../ui/Button'
import { NotLoaded } from '../ui/NotLoaded'
import { showError } from '../ui/popups'
import { Screen } from '../ui/Screen'
import { SwitchRow } from '../ui/SwitchRow'
import { SentForm } from '../ui/sentForm'
import { Text } from '../ui/Text'
import { type Palette, textStart, useThemedStyles } from '../ui/theme'
import { useGoBack } from '../ui/useGoBack'
import { useGuarded } from '../ui/useGuarded'
import { useLoaded } from '../ui/useLoaded'
import { useNow } from '../ui/useNow'
import {
  buildEdit,
  choiceOf,
  currentDestination,
  durationMinutes,
  isStart,
  isTimeLocked,
  pickOn,
  plannedStart,
  type StartChoice,
  slotsOf,
  startNow,
} from './changes/editRules'
import { PreviewBox } from './changes/PreviewBox'
import { useReschedulePreview } from './changes/useReschedulePreview'
import { readMyActivities } from './mine/readMyActivities'

/** Long enough to read that it has worked. */
const DONE_MS = 1200
const MINUTE_MS = 60_000

/** A host changes time and place of an activity; a member proposes it to the host. */
export function ActivityEdit() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { id, mode } = useLocalSearchParams<{ id: string; mode?: string }>()
  const isSuggestion = mode === 'suggest'
  const { reply, error, load } = useLoaded(readMyActivities)
  const activity = isSuggestion
    ? reply?.joined.find(one => one.id === id)
    : reply?.created.find(one => one.id === id && one.status === 'published')
  return (
    <>
      <Stack.Screen options={{ title: t(isSuggestion ? 'suggest.title' : 'activityEdit.title') }} />
      {activity ? (
        <EditForm key={`${activity.id} ${mode}`} activity={activity} isSuggestion={isSuggestion} />
      ) : (
        <Screen>
          {reply ? (
            <Text style={styles.missing}>{t('activityEdit.notFound')}</Text>
          ) : (
            <NotLoaded error={error} load={load} />
          )}
        </Screen>
      )}
    </>
  )
}

function EditForm({ activity: loaded, isSuggestion }: { activity: MyActivity; isSuggestion: boolean }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const now = useClock()
  const [activity] = useState(loaded) // against a newer one the choices would look like changes
  const planned = plannedStart(activity, now)
  const [chosen, choose] = useState<StartChoice | null>(null)
  const start = startNow(activity, chosen, now)
  const [destination, setDestination] = useState(() => currentDestination(activity))
  const [zone, setZone] = useState<DestinationZone | null>(null)
  const place = usePlaceChoice(destination, (chosen, acknowledged) => {
    setDestination(chosen)
    setZone(acknowledged)
  })
  const [movesMeetingPoint, setMovesMeetingPoint] = useState(false)
  const { done, finish } = useFinish()
  const { refresh: loadRequests } = useRealtime()

  const changes = buildEdit(activity, { start, destination }, now)
  const changesTime = changes.ttl_minutes !== undefined
  const hasChanges = Object.keys(changes).length > 0 || movesMeetingPoint
  const { isChecking, preview } = useReschedulePreview(activity.id, isSuggestion ? {} : changes)

  const save = useGuarded(async () => {
    const isMine = sessionGuard()
    try {
      if (isSuggestion) {
        await activitiesApi.suggestChange(activity.id, changes)
        return finish(t('suggest.sent'))
      }
      const edit: Changes = { ...changes }
      if (edit.destination && zone) edit.destination_zone_ack = zone
      if (movesMeetingPoint) {
        const { coords, source } = await getCurrentCoords()
        if (!isMine()) return
        if (source !== 'device' && source !== 'last_known') return tellNoPosition()
        Object.assign(edit, coords)
      }
      const { participants } = await activitiesApi.edit(activity.id, edit)
      void loadRequests() // those to join end with the activity, and so with its old time
      const count = participants.pending_decision
      finish(count > 0 ? t('activityEdit.savedAsked', { count }) : t('activityEdit.saved'))
    } catch (error) {
      if (isMine()) showError(errorMessage(t, error))
    }
  })

  const caption = () => {
    if (!hasChanges) return t('activityEdit.noChanges')
    return t(isSuggestion ? 'suggest.send' : 'activityEdit.save')
  }
  const isReady = hasChanges && isStart(start) && !isChecking && !place.unsettled && done === null
  const { day, minutes } = start
  const isSent = save.busy || done !== null
  return (
    <Screen title={activityTitle(t, activity)} scroll>
      <SentForm value={isSent}>
        {isSuggestion ? <Text style={styles.text}>{t('suggest.intro')}</Text> : null}
        <Part title={t('activityEdit.when')}>
          {isTimeLocked(activity, now) ? (
            <Text style={styles.text}>{t('activityEdit.timeLocked')}</Text>
          ) : (
            <>
              <DaySelector
                pos={day}
                todayHasSlots={slotsOf(0, planned, now).length > 0}
                now={now}
                subtitle={
                  day === 'now' ? t('create.day.nowHint', { count: durationMinutes(activity) }) : undefined
                }
                onChange={next => choose(choiceOf(activity, pickOn(next, now), now))}
              />
              {day === 'now' ? null : (
                <TimeWheel
                  key={day === 0 ? 'today' : 'week'}
                  slots={slotsOf(day, planned, now)}
                  value={minutes}
                  // a wheel comes to rest once more after it has given way to another day's
                  onChange={minutes => {
                    choose(before =>
                      startNow(activity, before, now).day === day
                        ? choiceOf(activity, { day, minutes }, now)
                        : before,
                    )
                  }}
                />
              )}
            </>
          )}
          {changesTime && !isSuggestion ? <PreviewBox isChecking={isChecking} preview={preview} /> : null}
        </Part>
        <Part title={t('activityEdit.where')}>
          <LocationPicker bare choice={place} />
        </Part>
        {isSuggestion ? null : (
          <Part title={t('activityEdit.meetingPoint')}>
            <SwitchRow
              label={t('activityEdit.useMyLocation')}
              value={movesMeetingPoint}
              onChange={setMovesMeetingPoint}
            />
          </Part>
        )}
        {done ? (
          <Text role="status" style={styles.done}>
            {done}
          </Text>
        ) : null}
        <PlaceProblem unsettled={place.unsettled} />
        <Button label={caption()} busy={save.busy} disabled={!isReady} onPress={() => void save.run()} />
      </SentForm>
    </Screen>
  )
}

/** Of the present minute, and of the present day as soon as it begins. */
function useClock(): Date {
  const [now, look] = useNow(MINUTE_MS)
  useEffect(() => onNewDay(look), [look])
  return useMemo(() => new Date(now), [now])
}

/** Says what has been done, and then leaves the screen. */
function useFinish(): { done: string | null; finish(text: string): void } {
  const [done, setDone] = useState<string | null>(null)
  const goBack = useGoBack()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the way back is another function each time
  useEffect(() => {
    if (done === null) return
    const timer = setTimeout(goBack, DONE_MS)
    return () => clearTimeout(timer)
  }, [done])
  return { done, finish: setDone }
}

function Part({ title, children }: { title: string; children: ReactNode }) {
  return (
    <FormPart>
      <FormLabel>{title}</FormLabel>
      {children}
    </FormPart>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    done: { color: palette.primary, fontSize: 16, fontWeight: '600', textAlign: 'center' },
    missing: { color: palette.text, fontSize: 16, textAlign: 'center' },
    text: { color: palette.text, fontSize: 15, textAlign: textStart },
  })
