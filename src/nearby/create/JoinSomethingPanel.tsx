import { memo, useMemo, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useRequiredSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import type { ActivityType, Id } from '../../services/records/common'
import type { FriendGroup } from '../../services/records/friends'
import { activityVisual, isKnownActivity } from '../../ui/activityTypes'
import { Card } from '../../ui/Card'
import { Chip } from '../../ui/Chip'
import type { MciName } from '../../ui/Glyph'
import { NotLoaded } from '../../ui/NotLoaded'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useNearRows } from '../../ui/useNearRows'
import { IntentCard } from '../IntentCard'
import { JoinableCards } from '../joining/JoinableCards'
import { useKeptCards } from '../joining/useKeptCards'
import { inCategory, useCategoryLabel } from '../kinds/categories'
import { type SettingFilter, typesForSetting } from '../kinds/ideas'
import { useMyWishes } from '../wishes/myWishes'
import { WishBanner } from '../wishes/WishBanner'
import { DEFAULT_WISH_AUDIENCE, DEFAULT_WISH_DURATION, openCountFor } from '../wishes/wishRules'
import { ChipRow } from './ChipRow'
import { FormLabel, FormPart, Hint } from './formTexts'
import { SettingChips } from './SettingChips'
import type { NearbyToday } from './useNearbyToday'
import { type WishChoice, WishForm } from './WishForm'

const FIRST_CHOICE: WishChoice = {
  duration: DEFAULT_WISH_DURATION,
  audience: DEFAULT_WISH_AUDIENCE,
  groupId: null,
}

const CARDS = { first: 4, height: 300 }

export interface JoinSomethingPanelProps {
  today: NearbyToday
  /** What the ideas are about, the best ones first. */
  ideaTypes: readonly ActivityType[]
  groups: readonly FriendGroup[]
  selected: ActivityType | null
  onSelect(type: ActivityType | null): void
  onOpenInstead(type: ActivityType): void
}

/** What is open today of what the user feels like, and a way to hear of it when somebody opens more. */
export function JoinSomethingPanel({
  today,
  ideaTypes,
  groups,
  selected,
  onSelect,
  onOpenInstead,
}: JoinSomethingPanelProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const categoryLabel = useCategoryLabel()
  const { userId } = useRequiredSession()
  const [setting, setSetting] = useState<SettingFilter | null>(null)
  const [choice, setChoice] = useState(FIRST_CHOICE)
  const { answer, counts, loading, load } = today
  const open = useMemo(
    () => (answer && selected ? inCategory(answer.intents, selected) : []),
    [answer, selected],
  )
  const filter = { category: selected, userId, now: answer?.at ?? 0 }
  const kept = useKeptCards(open, answer, filter, today.refetch)
  const types = [...new Set([...counts.map(({ key }) => key), ...ideaTypes])].filter(isKnownActivity)

  const result = () => {
    if (!answer) return <NotLoaded error={today.error} load={load} />
    if (!selected) return setting ? <Hint>{t('wishes.pickHint')}</Hint> : null
    const activity = categoryLabel(selected)
    const wish = (
      <WishForm
        key={selected} // whoever asks for something else while one is being saved stays with that
        type={selected}
        groups={groups}
        choice={choice}
        onChange={setChoice}
        onDone={() => onSelect(null)}
      />
    )
    if (kept.cards.length > 0) {
      return (
        <>
          <OpenCards key={selected} {...kept} userId={userId} now={answer.at} />
          <Card style={styles.wish}>{wish}</Card>
        </>
      )
    }
    if (loading) return <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
    return (
      <>
        <Card style={[styles.wish, styles.none]}>
          <FormLabel>{t('wishes.noneTitle', { activity })}</FormLabel>
          {wish}
        </Card>
        <TextButton label={t('wishes.openMyself', { activity })} onPress={() => onOpenInstead(selected)} />
      </>
    )
  }

  return (
    <>
      <LiveWishes />
      <FormPart>
        <FormLabel>{t('wishes.pickIdea')}</FormLabel>
        <SettingChips value={setting} onChange={setSetting} />
        {setting || selected ? null : <Hint>{t('ideas.pickSetting')}</Hint>}
        <ChipRow label={t('wishes.pickIdea')}>
          {typesForSetting(types, setting, selected).map(type => {
            const activity = categoryLabel(type)
            const count = openCountFor(counts, type)
            return (
              <Chip
                key={type}
                icon={activityVisual(type).icon as MciName}
                label={count > 0 ? t('wishes.chipCount', { activity, count }) : activity}
                accessibilityLabel={count > 0 ? t('wishes.chipCountA11y', { activity, count }) : activity}
                selected={type === selected}
                onPress={() => onSelect(type === selected ? null : type)}
              />
            )
          })}
        </ChipRow>
      </FormPart>
      {result()}
    </>
  )
}

interface OpenCardsProps extends ReturnType<typeof useKeptCards> {
  userId: Id
  now: number
}

/** There may be a hundred: those further down are drawn as one comes near them. */
const OpenCards = memo(function OpenCards({ cards, isGone, keep, userId, now }: OpenCardsProps) {
  const { count, rest, room, onLayout } = useNearRows(cards.length, CARDS)
  return (
    <View>
      <JoinableCards ids={cards.map(({ id }) => id)} onLayout={onLayout} style={styles.cards}>
        {cards.slice(0, count).map(intent => (
          <IntentCard
            key={intent.id}
            intent={intent}
            isMine={intent.user_id === userId}
            now={now}
            gone={isGone(intent.id)}
            onJoining={keep}
          />
        ))}
      </JoinableCards>
      {room > 0 ? <View ref={rest} style={{ height: room }} /> : null}
    </View>
  )
})

/** Drawn anew each half minute, and the rest of the panel is not. */
function LiveWishes() {
  return <WishBanner wishes={useMyWishes()} now={Date.now()} />
}

const styles = StyleSheet.create({ cards: { gap: spacing.lg } })

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    none: { backgroundColor: palette.accentSoft, borderColor: palette.primary },
    wish: { gap: spacing.md },
  })
