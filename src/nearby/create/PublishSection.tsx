import { useRouter } from 'expo-router'
import { memo } from 'react'
import { useTranslation } from '../../i18n/i18n'
import type { ActivityType } from '../../services/records/common'
import { Button } from '../../ui/Button'
import { ErrorBanner } from '../../ui/ErrorBanner'
import { openRoute } from '../../ui/openRoute'
import { TextButton } from '../../ui/TextButton'
import { useActivityLimits } from '../days/dayLimits'
import { type CategoryCount, useCategoryLabel } from '../kinds/categories'
import { needsApproval } from '../kinds/groupSize'
import { PlaceProblem } from '../places/PlaceProblem'
import type { PlaceChoice } from '../places/usePlaceChoice'
import { useWishDemand } from '../wishes/useWishDemand'
import { demandFor, openCountFor } from '../wishes/wishRules'
import type { FormStore } from './createForm'
import { canPublish, isDayFull, type Surroundings, wishTypeFor } from './formRules'

export interface PublishSectionProps {
  form: FormStore
  around: Surroundings
  /** Today's open activities. */
  counts: readonly CategoryCount[]
  busy: boolean
  /** Something else is about to come into the form. */
  isFilling: boolean
  unsettledPlace: PlaceChoice['unsettled']
  /** The last attempt was refused because of the user's other activities. */
  isAboutOthers: boolean
  onPublish(): void
  onJoinInstead(type: ActivityType): void
}

/** What there is to know before publishing. */
export const PublishSection = memo(function PublishSection({
  form,
  around,
  counts,
  busy,
  isFilling,
  unsettledPlace,
  isAboutOthers,
  onPublish,
  onJoinInstead,
}: PublishSectionProps) {
  const { t } = useTranslation()
  const router = useRouter()
  const limits = useActivityLimits()
  const demand = useWishDemand(around.position)
  const categoryLabel = useCategoryLabel()
  const isReviewed = form.use(({ kind, groupSize }) => needsApproval(kind, groupSize))
  const isFull = form.use(all => isDayFull(all, around.now, limits))
  const isReady = form.use(all => canPublish(all, around, limits))
  const type = form.use(wishTypeFor)
  const isForFriend = form.use(({ friendWish }) => friendWish !== null && friendWish.activityType === type)

  const activity = type ? categoryLabel(type) : ''
  const openCount = openCountFor(counts, type)
  const lookingCount = demandFor(demand, type)
  const openActivities = () => openRoute(router, '/activities')
  return (
    <>
      {isReviewed ? <ErrorBanner tone="info" message={t('create.approvalRequired')} /> : null}
      {isFull ? (
        <ErrorBanner
          tone="info"
          message={t('limits.dayFull')}
          actionLabel={t('limits.openActivities')}
          onAction={openActivities}
        />
      ) : null}
      {isAboutOthers ? (
        <TextButton label={t('activityErrors.openActivities')} onPress={openActivities} />
      ) : null}
      {type && openCount > 0 ? (
        <TextButton
          label={`${t('wishes.alreadyOpen', { count: openCount, activity })} · ${t('wishes.joinInstead')}`}
          onPress={() => onJoinInstead(type)}
        />
      ) : null}
      {lookingCount > 0 ? (
        <ErrorBanner tone="info" message={t('wishes.demandCreate', { count: lookingCount, activity })} />
      ) : null}
      {isForFriend ? <ErrorBanner tone="info" message={t('wishes.forFriendNote')} /> : null}
      <PlaceProblem unsettled={unsettledPlace} />
      <Button
        label={t(busy ? 'create.publishing' : 'create.publish')}
        disabled={isFilling || !isReady || unsettledPlace !== null}
        onPress={onPublish}
      />
    </>
  )
})
