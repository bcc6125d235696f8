import { useNavigation, useRouter } from 'expo-router'
import { useCallback, useEffect, useState } from 'react'
import { markSafetyTipsSeen, safetyTipsSeen } from '../../account/safety/safetyTipsSeen'
import { useRequiredSession } from '../../account/session'
import {
  loadSharePromptPref,
  offerShareAfterPublish,
  shouldOfferShare,
} from '../../activities/sharing/sharePromptPref'
import { discardTemp } from '../../chat/media/pickedMedia'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import { getCurrentCoords } from '../../location/position'
import { api } from '../../services/api'
import { ApiError } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import type { CreatedIntent, OverlapConflict } from '../../services/records/activities'
import type { DestinationZone, Id } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import { useActiveIntent } from '../../shell/realtime/activeIntent'
import { onComeback } from '../../ui/comeback'
import { HOME, openRoute } from '../../ui/openRoute'
import { clearError, showError, standingError } from '../../ui/popups'
import { useFresh } from '../../ui/useFresh'
import { useGuarded } from '../../ui/useGuarded'
import { useOnFocus } from '../../ui/useOnFocus'
import { useRuns } from '../../ui/useRuns'
import { READ_MS } from '../../ui/useTwoTap'
import { overlapMessage, swapConflict } from '../joining/conflicts'
import { zoneAckRequired } from '../places/destinationZones'
import { type CreateForm, type FormStore, isUnchanged } from './createForm'
import type { Surroundings } from './formRules'
import { destinationOf, intentDraft } from './intentDraft'
import { tellNoPosition } from './noPosition'
import { createPublisher } from './publisher'

/** What the user has to answer before the activity can be published. Each leads on to the next attempt. */
export interface Questions {
  /** To be read first. */
  tips: { replacing: readonly Id[] } | null
  zone: { zone: DestinationZone; replacing: readonly Id[] } | null
  /** It stays open while the next attempt runs: another activity may be in the way as well. */
  conflict: { conflict: OverlapConflict; replacing: readonly Id[]; askedAt: number } | null
}

const NONE: Questions = { tips: null, zone: null, conflict: null }
/** The refusals that the user can do something about among their activities. */
const ABOUT_OTHERS = ['activity_time_overlap', 'activity_create_limit', 'activity_daily_limit']

function offerToShare(userId: Id, created: CreatedIntent): void {
  void loadSharePromptPref(userId).then(pref => {
    if (!shouldOfferShare(pref, created)) return
    const { id, activity_type, custom_title, starts_at, max_participants, visibility } = created
    offerShareAfterPublish({
      id,
      activity_type,
      custom_title: custom_title ?? null,
      starts_at: starts_at ?? null,
      spots_left: Math.max(0, (max_participants ?? 2) - 1),
      visibility: visibility ?? 'public',
    })
  })
}

export function usePublishing(
  form: FormStore,
  around: Surroundings,
  onPublished: () => void,
  onGroupGone: () => void,
) {
  const { t } = useTranslation()
  const { userId } = useRequiredSession()
  const { setFromCreated } = useActiveIntent()
  const router = useRouter()
  const navigation = useNavigation()
  const [publisher] = useState(createPublisher)
  useFresh(publisher.look)
  const [questions, setQuestions] = useState(NONE)
  const ask = (part: Partial<Questions>) => setQuestions(before => ({ ...before, ...part }))

  /** Of the last attempt. */
  const [failure, setFailure] = useState<{ message: number | null; isAboutOthers: boolean } | null>(null)
  function fail(tell: () => void, isAboutOthers = false): void {
    ask({ conflict: null })
    tell()
    setFailure({ message: standingError(), isAboutOthers })
  }

  async function uploadCover(activityId: Id, cover: NonNullable<CreateForm['cover']>) {
    const isMine = sessionGuard()
    try {
      await api.setIntentCover(activityId, cover)
    } catch {
      if (isMine()) showError(t('create.cover.failed'))
    } finally {
      discardTemp(cover)
    }
  }

  /** The activity is there: whatever fails from now on, the user must not publish it once more. */
  function finish(created: CreatedIntent, sent: CreateForm, isSame?: typeof isUnchanged): void {
    ask({ conflict: null })
    clearError(failure?.message ?? null) // it has arrived after all
    setFailure(null)
    const { cover } = sent
    if (cover) void uploadCover(created.id, cover)
    offerToShare(userId, created)
    setFromCreated(created).catch(() => undefined) // a phone that can't store it has it until the next start
    form.clear(sent, isSame)
    onPublished()
    if (navigation.isFocused()) openRoute(router, HOME)
  }

  function refuse(error: unknown, replacing: readonly Id[]): void {
    const zone = zoneAckRequired(error)
    if (zone) {
      ask({ zone: { zone, replacing } })
      return
    }
    const { code, details } = error instanceof ApiError ? error : { code: null, details: null }
    const conflict = swapConflict(code, details, replacing)
    if (conflict) {
      ask({ conflict: { conflict, replacing: [...replacing, conflict.id], askedAt: performance.now() } })
      return
    }
    if (code === 'friend_group_not_found') onGroupGone() // deleted on another phone
    const message = overlapMessage(code, details, 'create') ?? errorMessage(t, error)
    fail(() => void showError(message), code !== null && ABOUT_OTHERS.includes(code))
  }

  const begin = useRuns()
  const publish = useGuarded(
    async (replacing: readonly Id[] = [], acknowledged: DestinationZone | null = null) => {
      begin() // it finds by itself what has arrived
      const isMine = sessionGuard()
      const sent = form.get()
      if (!(await safetyTipsSeen())) return ask({ tips: { replacing } })
      setFailure(null)
      const { coords, source } = await getCurrentCoords()
      if (source === 'fallback') return fail(tellNoPosition)
      const place = { here: coords, destination: await destinationOf(sent, coords, currentLanguage()) }
      const draft = intentDraft(sent, around, place, { replacing, acknowledged })
      if (!draft || !isMine()) return
      let created: CreatedIntent
      try {
        created = await publisher.publish({ draft, sent })
      } catch (error) {
        if (isMine()) refuse(error, replacing)
        return
      }
      if (isMine()) finish(created, sent)
    },
  )

  /**
   * What has arrived without an answer is published. Whoever is changing it publishes that in its place; what they
   * had changed and left stays in the form.
   */
  const findOut = useGuarded(async () => {
    if (publish.busy) return
    const isNewest = begin()
    const sent = publisher.unanswered()
    const isAsSent = () => sent !== undefined && isUnchanged(form.get(), sent)
    const isWanted = () => isNewest() && (!navigation.isFocused() || isAsSent())
    const found = await publisher.findOut(isWanted).catch(() => null)
    if (found) finish(found.created, found.sent, isUnchanged)
  })
  const lookAgain = useCallback(() => {
    if (publisher.unanswered()) void findOut.run()
  }, [publisher, findOut.run])
  useEffect(() => void publisher.recall().then(lookAgain), [publisher, lookAgain])
  useEffect(() => onComeback(lookAgain), [lookAgain])
  useOnFocus(useCallback(() => lookAgain, [lookAgain])) // when the user leaves

  return {
    busy: publish.busy,
    publish: () => void publish.run(),
    questions,
    isAboutOthers: failure?.isAboutOthers ?? false,
    /** Nobody knows yet what comes of the last attempt. */
    isUnderWay: () =>
      publish.busy ||
      publisher.unanswered() !== undefined ||
      Object.values(questions).some(question => question !== null),

    readTips(): void {
      const { tips } = questions
      ask({ tips: null })
      void markSafetyTipsSeen()
      if (tips) void publish.run(tips.replacing)
    },
    acknowledge(zone: DestinationZone): void {
      const replacing = questions.zone?.replacing
      ask({ zone: null })
      void publish.run(replacing, zone)
    },
    replace(): void {
      const { conflict } = questions
      if (!conflict || performance.now() - conflict.askedAt < READ_MS) return // the second half of a double tap
      void publish.run(conflict.replacing)
    },
    drop: (question: keyof Questions) => ask({ [question]: null }),
    /** Something else comes into the form, and an answer would publish that. */
    dropAll: () => setQuestions(NONE),
  }
}

export type Publishing = ReturnType<typeof usePublishing>
