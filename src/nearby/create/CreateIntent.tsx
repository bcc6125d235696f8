import { type ComponentRef, useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import { currentLanguage, isRTLLanguage, useTranslation } from '../../i18n/i18n'
import { againApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { ActivityType, Id } from '../../services/records/common'
import { isKnownActivity } from '../../ui/activityTypes'
import { showError } from '../../ui/popups'
import { Screen } from '../../ui/Screen'
import { SegmentTabs } from '../../ui/SegmentTabs'
import { SentForm } from '../../ui/sentForm'
import { useTabBarSpace } from '../../ui/tabBar'
import { spacing } from '../../ui/theme'
import { useFresh } from '../../ui/useFresh'
import { useOnFocus } from '../../ui/useOnFocus'
import { useRuns } from '../../ui/useRuns'
import { IDEAS } from '../kinds/ideas'
import { usePlaceChoice } from '../places/usePlaceChoice'
import { createModeFrom } from '../wishes/wishRules'
import { AgainBanner } from './AgainBanner'
import { AudienceSection } from './AudienceSection'
import { repeated } from './againTemplate'
import { CoverSection } from './CoverPhotoPicker'
import type { FormStore } from './createForm'
import { DetailsSection } from './DetailsSection'
import { isForAnother } from './formRules'
import { FormPart } from './formTexts'
import { IdeaSection } from './IdeaSection'
import { JoinSomethingPanel } from './JoinSomethingPanel'
import { openForm } from './keptForm'
import { PlaceSection } from './PlaceSection'
import { PublishDialogs } from './PublishDialogs'
import { PublishSection } from './PublishSection'
import { SizeSection } from './SizeSection'
import { TimeSection } from './TimeSection'
import { type Arrival, useArrival } from './useArrival'
import { useNearbyToday } from './useNearbyToday'
import { usePublishing } from './usePublishing'
import { useQuickIdeas, useSuggestions } from './useSuggestions'
import { useSurroundings } from './useSurroundings'

const MODES = [
  { key: 'open', label: 'wishes.modeOpen', icon: 'add-circle-outline' },
  { key: 'join', label: 'wishes.modeJoin', icon: 'people-outline' },
] as const

/** Opens an activity, or finds one that somebody else has opened. */
export function CreateIntent() {
  const [form, setForm] = useState<FormStore | null>(null)
  useEffect(() => void openForm().then(setForm), [])
  return form ? <OpenedForm form={form} /> : null
}

function OpenedForm({ form }: { form: FormStore }) {
  const { t } = useTranslation()
  const [mode, setMode] = useState<'open' | 'join'>('open')
  const [joinType, setJoinType] = useState<ActivityType | null>(null)
  const [rounds, setRounds] = useState(0)
  const startOver = () => setRounds(count => count + 1)
  const { around, readGroups } = useSurroundings()
  useFresh(useCallback(() => form.countFrom(new Date()), [form]))
  const suggestions = useSuggestions()
  const ideas = useQuickIdeas(suggestions)
  const today = useNearbyToday()
  const publishing = usePublishing(form, around, startOver, readGroups)
  const place = usePlaceChoice(
    form.use(({ destination }) => destination),
    (destination, destinationZone) => form.change({ destination, destinationZone }),
  )
  const details = useRef<ComponentRef<typeof TextInput>>(null)
  const paddingBottom = useTabBarSpace()

  const choose = (activityType: ActivityType) =>
    form.change({ activityType, kind: IDEAS.find(idea => idea.activity === activityType)?.kind ?? 'meetup' })

  const begin = useRuns()
  /** A template is on its way: until then something else stands in the form. */
  const [isFilling, setFilling] = useState(false)
  const repeat = async (id: Id) => {
    const isNewest = begin()
    const before = form.get()
    setFilling(true)
    try {
      const template = await againApi.get(id)
      if (isNewest()) form.fill(repeated(id, template, t('nearby.anonymous'), new Date()), before)
    } catch (error) {
      if (isNewest()) showError(errorMessage(t, error))
    }
    if (isNewest()) setFilling(false)
  }

  /** What was begun for something else waits until that is done with. */
  const startWith = (type: ActivityType) => {
    if (isForAnother(form.get(), type)) {
      place.drop()
      form.setAside()
    }
    choose(type)
  }

  const arrive = ({ mode, idea = '', for_wish_of: friend, again }: Arrival) => {
    begin() // a template that is still on its way was for something else
    setFilling(false)
    publishing.dropAll()
    const type = isKnownActivity(idea) ? idea : null
    startOver()
    setMode(createModeFrom(mode))
    if (createModeFrom(mode) === 'join') setJoinType(type)
    else if (type) {
      const before = form.get()
      const isAtWork = before.activityType === type && !before.again
      startWith(type)
      form.change({ friendWish: friend ? { userId: friend, activityType: type } : null })
      if (friend && !isAtWork) form.change({ day: 'now' }) // that's when they want it; the last day may be next week's
    }
    if (again) {
      place.drop()
      void repeat(again)
    }
  }
  useArrival(arrive)
  const leave = useRef(() => {})
  useEffect(() => {
    leave.current = () => {
      setMode('open')
      setJoinType(null)
      form.leave(publishing.isUnderWay() || place.unsettled !== null)
    }
  })
  useOnFocus(useCallback(() => () => leave.current(), []))

  const write = useCallback(() => details.current?.focus(), [])
  const joinInstead = useCallback((type: ActivityType) => {
    setJoinType(type)
    setMode('join')
  }, [])
  return (
    <Screen title={t('create.title')} scroll place={`${mode} ${rounds}`}>
      <SegmentTabs
        tabs={MODES.map(tab => ({ ...tab, label: t(tab.label) }))}
        selected={mode}
        onSelect={key => setMode(createModeFrom(key))}
        rtl={isRTLLanguage(currentLanguage())}
      />
      <View style={[styles.content, { paddingBottom }]}>
        {mode === 'join' ? (
          <JoinSomethingPanel
            today={today}
            ideaTypes={ideas.map(({ activity }) => activity)}
            groups={around.groups ?? []}
            selected={joinType}
            onSelect={setJoinType}
            onOpenInstead={type => {
              if (type !== form.get().activityType) startWith(type) // else the user is at work on it
              setMode('open')
            }}
          />
        ) : (
          <SentForm value={publishing.busy}>
            <AgainBanner form={form} />
            <IdeaSection form={form} ideas={ideas} suggestions={suggestions} onWrite={write} />
            <FormPart>
              <DetailsSection form={form} field={details} />
              <CoverSection form={form} />
            </FormPart>
            <PlaceSection form={form} choice={place} />
            <TimeSection form={form} now={around.now} position={around.position} />
            <AudienceSection form={form} around={around} />
            <SizeSection form={form} />
            <PublishSection
              form={form}
              around={around}
              counts={today.counts}
              busy={publishing.busy}
              isFilling={isFilling}
              unsettledPlace={place.unsettled}
              isAboutOthers={publishing.isAboutOthers}
              onPublish={publishing.publish}
              onJoinInstead={joinInstead}
            />
          </SentForm>
        )}
      </View>
      <PublishDialogs form={form} publishing={publishing} now={around.now} />
    </Screen>
  )
}

const styles = StyleSheet.create({ content: { gap: spacing.lg } })
