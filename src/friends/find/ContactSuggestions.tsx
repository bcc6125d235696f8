import { useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { weekdayTimeText } from '../../i18n/dates'
import { type Translate, useTranslation } from '../../i18n/i18n'
import { openAppSettings } from '../../platform/links'
import { type ContactScanResult, findFriendsInContacts } from '../../profile/contactScan'
import {
  changeCachedSuggestions,
  getCachedSuggestions,
  type RemovedSuggestion,
  restoreSuggestion,
  setCachedSuggestions,
  useCachedSuggestions,
  withoutSuggestion,
} from '../../profile/contactSuggestions'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import type { ContactMatch, FriendGroup } from '../../services/records/friends'
import { sessionGuard } from '../../services/sessionGuard'
import { messageDuration, useAccessibility } from '../../ui/accessibility'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { IconText } from '../../ui/IconText'
import { LoadErrorState } from '../../ui/LoadErrorState'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useTwoTap } from '../../ui/useTwoTap'
import { LeavingRows } from '../LeavingRows'
import { ContactsConsent } from './ContactsConsent'
import { SuggestedContact } from './SuggestedContact'
import type { Suggested } from './useSuggested'

const UNDO_MS = 5000

export interface ContactSuggestionsProps {
  suggested: Suggested
  groups: readonly FriendGroup[]
  onBlock(person: ContactMatch): void
  /** The server keeps such lists for verified phones alone. */
  onUnverified(): void
}

/** What came of a search, when there is something to say. */
function noteOf(t: Translate, result: ContactScanResult): string | null {
  switch (result.status) {
    case 'ok':
      return result.matches.length > 0 ? null : t('contactsMatch.noneFound')
    case 'not_verified':
      return t('contactsMatch.verifiedOnly')
    case 'denied':
      return t(result.canAskAgain ? 'contactsMatch.denied' : 'contactsMatch.deniedSettings')
    case 'limited':
      return result.retryAt
        ? t('contactsMatch.limited', { time: weekdayTimeText(result.retryAt) })
        : t('contactsMatch.limitedSoon')
    case 'unavailable':
      return t('contactsMatch.unavailable')
  }
}

export function ContactSuggestions({ onUnverified, ...props }: ContactSuggestionsProps) {
  const { t } = useTranslation()
  const [verified, setVerified] = useState<boolean | null>(null)
  const [error, setError] = useState<string | null>(null)
  const told = useRef(onUnverified)

  const check = useCallback(async () => {
    const isMine = sessionGuard()
    try {
      const { is_phone_verified: isVerified } = await friendsApi.phone()
      if (!isMine()) return
      setError(null)
      setVerified(isVerified)
      if (!isVerified) told.current()
      if (!isVerified || getCachedSuggestions()) return
      const { matches } = await friendsApi.contactSuggestions().catch(() => ({ matches: [] }))
      if (isMine() && matches.length > 0 && !getCachedSuggestions()) setCachedSuggestions(matches)
    } catch (failure) {
      if (isMine()) setError(errorMessage(t, failure))
    }
  }, [t])
  useEffect(() => void check(), [check])

  if (error) return <LoadErrorState message={error} onRetry={check} />
  return verified ? <Suggestions {...props} /> : null
}

function Suggestions({ suggested, groups, onBlock }: Omit<ContactSuggestionsProps, 'onUnverified'>) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const list = useCachedSuggestions()
  const [consent, setConsent] = useState(false)
  const [note, setNote] = useState<string | null>(null)
  const { removed, dismiss, undo } = useDismissals(suggested)
  const shown = suggested.present(list ?? [])

  const work = useGuarded(async (action: () => Promise<string | null>) => {
    const isMine = sessionGuard()
    setNote(null)
    const latest = await action().catch(failure => errorMessage(t, failure))
    if (isMine()) setNote(latest)
  })
  const scan = async () => {
    const isMine = sessionGuard()
    const before = getCachedSuggestions() ?? []
    const result = await findFriendsInContacts(true)
    if (isMine() && result.status === 'ok') {
      const left = new Set(getCachedSuggestions()?.map(({ id }) => id))
      const gone = new Set(before.map(({ id }) => id).filter(id => !left.has(id))) // dismissed meanwhile
      setCachedSuggestions(result.matches.filter(({ id }) => !gone.has(id)))
    }
    return noteOf(t, result)
  }
  const deletion = useTwoTap(
    () => {
      void work.run(async () => {
        const isMine = sessionGuard()
        await friendsApi.deleteContacts()
        if (isMine()) setCachedSuggestions(null)
        return t('contactsMatch.deleted')
      })
    },
    { lapses: false },
  )

  return (
    <View style={styles.section}>
      <IconText
        role="heading"
        mci="card-account-phone-outline"
        iconColor={palette.primary}
        style={styles.title}
      >
        {t('contactsMatch.section')}
      </IconText>
      {list === null ? (
        <>
          <Text style={styles.hint}>{t('contactsMatch.description')}</Text>
          <Button label={t('contactsMatch.find')} busy={work.busy} onPress={() => setConsent(true)} />
        </>
      ) : (
        <>
          <LeavingRows ids={shown.map(({ id }) => id)} style={styles.section}>
            {shown.map(match => (
              <SuggestedContact
                key={match.id}
                match={match}
                groups={groups}
                become={suggested.become}
                onDismiss={() => dismiss(match.id)}
                onBlock={() => onBlock(match)}
              />
            ))}
          </LeavingRows>
          <TextButton
            label={t(work.busy ? 'contactsMatch.scanning' : 'contactsMatch.rescan')}
            disabled={work.busy}
            onPress={() => setConsent(true)}
          />
          <TextButton
            asks={deletion.asked}
            label={t(deletion.asked ? 'contactsMatch.deleteConfirm' : 'contactsMatch.delete')}
            disabled={work.busy}
            onPress={deletion.press}
          />
        </>
      )}
      {note ? (
        <Text role="alert" style={styles.hint}>
          {note}
        </Text>
      ) : null}
      {note === t('contactsMatch.deniedSettings') ? (
        <TextButton
          label={t('contactsMatch.openSettings')}
          onPress={() => void openAppSettings().catch(() => undefined)}
        />
      ) : null}
      {removed ? (
        <Card aria-live="polite" style={styles.undo}>
          <Text style={styles.removed}>{t('contactsMatch.removed')}</Text>
          <TextButton label={t('contactsMatch.undo')} onPress={undo} />
        </Card>
      ) : null}
      <ContactsConsent
        visible={consent}
        onAgree={() => {
          setConsent(false)
          void work.run(scan)
        }}
        onClose={() => setConsent(false)}
      />
    </View>
  )
}

/** The last dismissal can be undone for a while. The server hears of each in the order in which they were made. */
function useDismissals({ hide, bringBack }: Suggested) {
  const { screenReader } = useAccessibility().effective
  const [removed, setRemoved] = useState<RemovedSuggestion<ContactMatch> | null>(null)
  const calls = useRef<Promise<unknown>>(Promise.resolve())
  const tell = (call: () => Promise<unknown>) => {
    const isMine = sessionGuard()
    calls.current = calls.current.then(() => (isMine() ? call() : null)).catch(() => undefined)
  }
  useEffect(() => {
    if (!removed) return
    const timer = setTimeout(() => setRemoved(null), messageDuration(UNDO_MS, screenReader))
    return () => clearTimeout(timer)
  }, [removed, screenReader])
  return {
    removed,
    dismiss(id: Id) {
      const { removed } = withoutSuggestion(getCachedSuggestions() ?? [], id)
      if (!removed) return
      changeCachedSuggestions(now => withoutSuggestion(now, id).list)
      hide(id)
      setRemoved(removed)
      tell(() => friendsApi.dismissSuggestion(id))
    },
    undo() {
      if (!removed) return
      changeCachedSuggestions(now => restoreSuggestion(now, removed))
      bringBack(removed.item.id)
      setRemoved(null)
      tell(() => friendsApi.undoDismiss(removed.item.id))
    },
  }
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 15 },
    removed: { color: palette.text, flex: 1, fontSize: 15 },
    section: { gap: spacing.sm },
    title: { color: palette.text, fontSize: 17, fontWeight: '700' },
    undo: { alignItems: 'center', flexDirection: 'row' },
  })
