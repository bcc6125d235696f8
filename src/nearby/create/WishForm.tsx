import { useRouter } from 'expo-router'
import { useTranslation } from '../../i18n/i18n'
import { getCurrentCoords } from '../../location/position'
import { announce } from '../../platform/accessibility'
import { codeOf } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import type { ActivityType, Id } from '../../services/records/common'
import type { FriendGroup } from '../../services/records/friends'
import { sessionGuard } from '../../services/sessionGuard'
import { activityTitle } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import { Chip } from '../../ui/Chip'
import type { MciName } from '../../ui/Glyph'
import { HOME, openRoute } from '../../ui/openRoute'
import { showError } from '../../ui/popups'
import { SentForm } from '../../ui/sentForm'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { addWish } from '../wishes/myWishes'
import {
  audienceHint,
  keepGroup,
  WISH_AUDIENCES,
  WISH_DURATIONS,
  type WishAudience,
  type WishDuration,
  wishAudienceBody,
} from '../wishes/wishRules'
import { ChipRow } from './ChipRow'
import { FormLabel, FormPart, Hint } from './formTexts'
import { tellNoPosition } from './noPosition'

const AUDIENCE_ICONS: Record<WishAudience, MciName> = {
  self: 'account',
  friends: 'account-group',
  public: 'earth',
}

/** Trying again, as the usual message says, would be no use. */
const LIMIT = 'wish_limit'

export interface WishChoice {
  duration: WishDuration
  audience: WishAudience
  /** Null: all friends. */
  groupId: Id | null
}

export interface WishFormProps {
  type: ActivityType
  groups: readonly FriendGroup[]
  choice: WishChoice
  onChange(choice: WishChoice): void
  onDone(): void
}

/** Has the server tell the user when somebody nearby opens such an activity. */
export function WishForm({ type, groups, choice, onChange, onDone }: WishFormProps) {
  const { t } = useTranslation()
  const router = useRouter()
  const begin = useRuns()
  const { duration, audience } = choice
  const groupId = keepGroup(choice.groupId, groups)

  const notifyMe = useGuarded(async () => {
    const isMine = sessionGuard()
    const isHere = begin()
    const { coords, source } = await getCurrentCoords()
    if (!isMine()) return
    if (source === 'fallback') return tellNoPosition()
    try {
      await addWish({ activity_type: type, duration, ...wishAudienceBody(audience, groupId), ...coords })
    } catch (error) {
      if (isMine()) showError(codeOf(error) === LIMIT ? t('errors.wish_limit') : errorMessage(t, error))
      return
    }
    if (!isHere()) return
    onDone()
    openRoute(router, HOME)
    announce(t('wishes.searching', { activity: activityTitle(t, { activity_type: type }) }))
  })
  return (
    <SentForm value={notifyMe.busy}>
      <FormPart>
        <FormLabel>{t('wishes.durationLabel')}</FormLabel>
        <ChipRow label={t('wishes.durationLabel')}>
          {WISH_DURATIONS.map(value => (
            <Chip
              key={value}
              size="sm"
              label={t(`wishes.duration_${value}`)}
              selected={value === duration}
              onPress={() => onChange({ ...choice, duration: value })}
            />
          ))}
        </ChipRow>
      </FormPart>
      <FormPart>
        <FormLabel>{t('wishes.whoKnows')}</FormLabel>
        <ChipRow label={t('wishes.whoKnows')}>
          {WISH_AUDIENCES.map(value => (
            <Chip
              key={value}
              size="sm"
              icon={AUDIENCE_ICONS[value]}
              label={t(`wishes.audience_${value}`)}
              selected={value === audience}
              onPress={() => onChange({ ...choice, audience: value })}
            />
          ))}
        </ChipRow>
        {audience === 'friends' && groups.length > 0 ? (
          <ChipRow label={t('wishes.whichFriends')}>
            <Chip
              size="sm"
              label={t('wishes.allFriends')}
              selected={groupId === null}
              onPress={() => onChange({ ...choice, groupId: null })}
            />
            {groups.map(({ id, name }) => (
              <Chip
                key={id}
                size="sm"
                label={name}
                selected={id === groupId}
                onPress={() => onChange({ ...choice, groupId: id })}
              />
            ))}
          </ChipRow>
        ) : null}
        <Hint>{t(`wishes.audienceHint_${audienceHint(audience, groupId)}`)}</Hint>
      </FormPart>
      <Button
        icon="notifications-outline"
        label={t(notifyMe.busy ? 'wishes.saving' : 'wishes.notifyMe')}
        onPress={() => void notifyMe.run()}
      />
    </SentForm>
  )
}
