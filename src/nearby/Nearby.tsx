import { memo, useCallback, useDeferredValue, useMemo, useState } from 'react'
import { ActivityIndicator, RefreshControl, ScrollView, StyleSheet, View } from 'react-native'
import { useRequiredSession } from '../account/session'
import { currentLanguage, isRTLLanguage, useTranslation } from '../i18n/i18n'
import { canShowMap, IntentsMap } from '../location/map/IntentsMap'
import type { Intent } from '../services/records/activities'
import type { Id } from '../services/records/common'
import { focusAfterMeetupEnded } from '../shell/realtime/meetupEnded'
import { useRealtime } from '../shell/realtime/realtime'
import { useAnnounce } from '../ui/accessibility'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { Later } from '../ui/Later'
import { NotLoaded } from '../ui/NotLoaded'
import { useSides } from '../ui/sides'
import { SwipeArea, useSwipeFeed } from '../ui/swipeFeed'
import { adjacentFeed, feedOrder } from '../ui/swipeMaths'
import { Text } from '../ui/Text'
import { useTabBarSpace } from '../ui/tabBar'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../ui/theme'
import { DaySelector } from './days/DaySelector'
import { useDismissals } from './dismissals'
import {
  CARD_LIMIT,
  distancesFrom,
  EVERYTHING,
  narrow,
  openActivities,
  type Range,
  withCategory,
  withSelected,
} from './feedRules'
import { IntentCard, type IntentCardProps } from './IntentCard'
import { JoinableCards } from './joining/JoinableCards'
import { useKeptCards } from './joining/useKeptCards'
import { type CategoryKey, useCategoryLabel } from './kinds/categories'
import { NearbyCategories } from './NearbyCategories'
import { NearbyEmptyState } from './NearbyEmptyState'
import { NearbyFriends } from './NearbyFriends'
import { AutoCancelNotice, InMeetupNotice, LocationNotice, WelcomeBackNotice } from './NearbyNotices'
import { NearbyRange } from './NearbyRange'
import { RANGE_CAP_M } from './ranges'
import { MeetupEndedToast } from './rating/MeetupEndedToast'
import { MeetupRatingPrompt } from './rating/MeetupRatingPrompt'
import { UndoToast } from './UndoToast'
import { useFreeMap } from './useFreeMap'
import { useNearbyFeed } from './useNearbyFeed'
import { useTopForNews } from './useTopForNews'
import { useMyWishes } from './wishes/myWishes'
import { WishBanner } from './wishes/WishBanner'

const NONE: Intent[] = []

/** The header and the tabs stand first: this is the tab that every start opens. */
export function Nearby() {
  return (
    <Later>
      <Feed />
    </Later>
  )
}

/** What happens around the user, and what of it they can still join. */
function Feed() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { userId } = useRequiredSession()
  const { endedMeetup } = useRealtime()
  const feed = useNearbyFeed()
  const { dismissed, dismiss, undo } = useDismissals(userId)
  const [narrowing, setNarrowing] = useState(EVERYTHING)
  const tabBarSpace = useTabBarSpace()
  const { start, end } = useSides()
  const announce = useAnnounce()
  const categoryLabel = useCategoryLabel()

  const { answer, place, now } = feed
  const intents = answer?.intents ?? NONE
  const position = place && place.source !== 'fallback' ? place.coords : null
  const distances = useMemo(() => distancesFrom(position, intents), [position, intents])
  const open = useMemo(
    () => openActivities(intents, distances, { userId, dismissed }, now),
    [intents, distances, userId, dismissed, now],
  )
  const { destination, host, categories, total, shown } = useMemo(
    () => narrow(open, distances, position !== null, narrowing),
    [open, distances, position, narrowing],
  )
  const listed = useMemo(() => shown.slice(0, CARD_LIMIT), [shown])
  const { category, selectedId } = narrowing
  const filter = { category, userId, dismissed, now }
  const { cards, isGone, keep } = useKeptCards(listed, answer, filter, feed.refetchSoon)
  const away = distancesFrom(position, cards)
  /** What is full has no place in a range: "No activities" would stand above its card. */
  const isAllFull = position !== null && open.length === 0 && cards.length > 0
  // a hundred pins take their time: cards and sliders don't wait for them
  const radiusM = destination.radiusM ?? RANGE_CAP_M
  const map = useDeferredValue(
    useMemo(() => ({ intents: shown, radiusM, selectedId }), [shown, radiusM, selectedId]),
    null,
  )

  const select = useCallback((id: Id) => setNarrowing(before => withSelected(before, id)), [])
  const chooseCategory = (category: CategoryKey | null) => setNarrowing(withCategory(narrowing, category))
  const setRange = (name: 'destination' | 'host', part: Partial<Range>) =>
    setNarrowing(before => ({ ...before, [name]: { ...before[name], ...part } }))
  const showEverything = () => {
    setNarrowing(EVERYTHING)
    if (open.length === 0) void feed.choose({ friends: null }) // then nothing else has hidden them
  }

  const neighbour = (direction: 'next' | 'prev') =>
    adjacentFeed(feedOrder(categories), narrowing.category, direction)
  const swipe = useSwipeFeed({
    rtl: isRTLLanguage(currentLanguage()),
    canStep: direction => neighbour(direction) !== undefined,
    onStep: direction => {
      const category = neighbour(direction)
      if (category === undefined) return
      chooseCategory(category)
      const name = category === null ? t('nearby.filters.allActivities') : categoryLabel(category)
      announce(t('a11y.categoryShown', { name }))
    },
  })

  const focus = endedMeetup ? focusAfterMeetupEnded(answer?.focus, endedMeetup) : answer?.focus
  const liveId = focus?.intent_ids[0]
  const { scroller, showTop, ...watching } = useTopForNews(liveId)
  const { isMapFree, freeMap, screen, mapPlace } = useFreeMap(scroller, tabBarSpace)
  const isNarrowed = narrowing.category !== null || feed.friends !== null || open.length > 0

  const nothing = () => {
    if (feed.isUpdating) return null
    if (feed.error && open.length === 0) return <NotLoaded error={feed.error} load={feed.load} />
    return (
      <SwipeArea swipe={swipe}>
        {isNarrowed ? (
          <Card>
            <Text aria-live="polite" style={styles.text}>
              {t('nearby.filters.noMatches')}
            </Text>
            <Button variant="secondary" label={t('nearby.filters.clearFilters')} onPress={showEverything} />
          </Card>
        ) : (
          <NearbyEmptyState position={position} onRetry={feed.onRefresh} />
        )}
      </SwipeArea>
    )
  }
  const resultLine = () => {
    if (cards.length === 0) return null
    if (narrowing.category !== null) return t('nearby.filters.results', { count: cards.length })
    const unlisted = intents.length - open.length // the user's own, and what nobody can join any more
    const extra = cards.filter(card => !open.includes(card)).length
    const all = (answer?.total ?? 0) - unlisted + extra
    return all > cards.length ? t('nearby.days.showing', { shown: cards.length, total: all }) : null
  }
  const result = resultLine()

  return (
    <View ref={screen} style={[styles.screen, { paddingEnd: end, paddingStart: start }]}>
      {feed.isOpen ? null : (
        <ActivityIndicator
          size="large"
          color={palette.primary}
          aria-label={t('common.loading')}
          style={styles.opening}
        />
      )}
      <ScrollView
        ref={scroller}
        {...watching}
        style={feed.isOpen ? null : styles.hidden}
        scrollEnabled={!isMapFree}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.column, { paddingBottom: tabBarSpace }]}
        refreshControl={
          <RefreshControl
            refreshing={feed.refreshing}
            onRefresh={feed.onRefresh}
            colors={[palette.primary]}
            progressBackgroundColor={palette.surface}
          />
        }
      >
        {/* these ask while the list is on its way: coming after it, they would push it down */}
        <WelcomeBackNotice />
        <MyWishes />
        <AutoCancelNotice />
        <MeetupRatingPrompt onNews={showTop} />
        {feed.isOpen ? (
          <>
            {liveId ? <InMeetupNotice activityId={liveId} /> : null}
            <View style={styles.head}>
              <Text role="heading" style={styles.title}>
                {t('nearby.title')}
              </Text>
              {answer ? (
                <NearbyCategories
                  category={narrowing.category}
                  categories={categories}
                  total={total}
                  onChange={chooseCategory}
                />
              ) : null}
              <NearbyFriends
                friends={feed.friends}
                groups={feed.groups}
                onChange={friends => void feed.choose({ friends })}
              />
              <DaySelector
                pos={feed.day}
                todayHasSlots
                now={feed.today}
                subtitle=""
                onChange={day => void feed.choose({ day })}
              />
              <View>
                {answer && !isAllFull ? (
                  <NearbyRange
                    {...destination}
                    hasFix={position !== null}
                    updating={feed.isUpdating}
                    onChange={live => setRange('destination', { live })}
                    onChangeEnd={committed => setRange('destination', { committed })}
                  />
                ) : null}
                {position && open.length > 0 ? (
                  <NearbyRange
                    variant="host"
                    {...host}
                    hasFix
                    onChange={live => setRange('host', { live })}
                    onChangeEnd={committed => setRange('host', { committed })}
                  />
                ) : null}
                {place ? <LocationNotice {...place} /> : null}
              </View>
              {place && answer ? (
                <View ref={mapPlace} style={(!map || canShowMap()) && styles.map}>
                  {map ? (
                    <FeedMap
                      {...map}
                      searchOrigin={place.coords}
                      myUserId={userId}
                      onSelect={select}
                      interactive={isMapFree}
                      onInteractiveChange={freeMap}
                      myPosition={position}
                    />
                  ) : null}
                </View>
              ) : null}
              {result ? <Text style={styles.result}>{result}</Text> : null}
            </View>
            {place && answer ? (
              <Later>
                {/* of the first card, the first screen has no more than the head */}
                <JoinableCards ids={cards.map(({ id }) => id)} style={styles.cards}>
                  {cards.map(intent => (
                    <SwipeArea key={intent.id} swipe={swipe}>
                      <FeedCard
                        intent={intent}
                        now={answer.at}
                        distanceFromMeM={away.toDestination.get(intent.id)}
                        hostDistanceM={away.toHost.get(intent.id)}
                        selected={intent.id === selectedId}
                        onSelect={select}
                        onDismiss={dismiss}
                        gone={isGone(intent.id)}
                        onJoining={keep}
                      />
                    </SwipeArea>
                  ))}
                  {cards.length === 0 ? nothing() : null}
                </JoinableCards>
              </Later>
            ) : (
              <NotLoaded error={feed.error} load={feed.load} />
            )}
          </>
        ) : null}
      </ScrollView>
      {undo ? (
        <UndoToast
          message={t('nearby.cardDismissed')}
          undoLabel={t('nearby.undo')}
          onUndo={undo}
          bottom={tabBarSpace + spacing.sm}
        />
      ) : null}
      <MeetupEndedToast />
    </View>
  )
}

/** Drawn anew each half minute, and the rest of the screen is not. */
function MyWishes() {
  return <WishBanner wishes={useMyWishes()} now={Date.now()} />
}

// a slider draws the screen anew with each step, and neither the map nor the cards have changed by then
const FeedMap = memo(IntentsMap)

interface FeedCardProps extends Omit<IntentCardProps, 'isMine' | 'onSelect' | 'onDismiss'> {
  onSelect(id: Id): void
  onDismiss(intent: Intent): void
}

const FeedCard = memo(function FeedCard({ onSelect, onDismiss, ...card }: FeedCardProps) {
  const { intent } = card
  return (
    <IntentCard
      isMine={false}
      onSelect={() => onSelect(intent.id)}
      onDismiss={() => onDismiss(intent)}
      {...card}
    />
  )
})

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    cards: { gap: spacing.md },
    column: {
      alignSelf: 'center',
      gap: spacing.md,
      maxWidth: 640,
      overflow: 'hidden',
      paddingHorizontal: spacing.md,
      paddingTop: spacing.sm + spacing.xs,
      width: '100%',
    },
    head: { gap: spacing.sm },
    hidden: { display: 'none' },
    map: { minHeight: 240 }, // nothing moves when it comes
    opening: { flex: 1 },
    result: { color: palette.muted, fontSize: 14, textAlign: textStart },
    screen: { backgroundColor: palette.background, flex: 1 },
    text: { color: palette.text, fontSize: 15, textAlign: 'center' },
    title: { color: palette.text, fontSize: 26, fontWeight: '700', textAlign: textStart },
  })
