import { useCallback, useEffect, useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { errorMessage } from '../services/errorMessage'
import type { Id, Person } from '../services/records/common'
import type { FriendGroup } from '../services/records/friends'
import { useRealtime } from '../shell/realtime/realtime'
import { Avatar } from '../ui/Avatar'
import { Button } from '../ui/Button'
import { onComeback, useComebacks } from '../ui/comeback'
import { tapFeedback } from '../ui/feedback'
import { Glyph } from '../ui/Glyph'
import { showError } from '../ui/popups'
import { Dialog } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'
import { READ_MS } from '../ui/useTwoTap'
import { WindowTitle } from '../ui/WindowTitle'
import { toggleId } from './groups/groupLists'
import { readFriendGroups } from './groups/readFriendGroups'
import { welcome, welcomeMissed } from './tagging/acceptances'
import { carryOut } from './tagging/assignGroups'
import { onFriendTagging } from './tagging/friendTagging'
import { rememberPicks } from './tagging/pendingPicks'
import { PRESET_GROUPS, type PresetGroup, taggingPlan, tagOptions } from './tagging/tagOptions'

/** The window from which somebody became a friend has to be gone first. */
const DELAY_MS = 350

/** Offers to put a new friend into groups. */
export function FriendTagModal() {
  const { socket } = useRealtime()
  /** One after the other: each is told only once. */
  const [people, setPeople] = useState<readonly Person[]>([])
  useEffect(
    () =>
      onFriendTagging(person => {
        rememberPicks(person.id, []) // the user is asked anew
        const add = (now: readonly Person[]) =>
          now.some(({ id }) => id === person.id) ? now : [...now, person]
        setTimeout(() => setPeople(add), DELAY_MS)
      }),
    [],
  )
  useEffect(() => {
    socket?.on('friend:accepted', welcome)
    return () => void socket?.off('friend:accepted', welcome)
  }, [socket])
  useEffect(() => {
    void welcomeMissed()
    return onComeback(welcomeMissed)
  }, [])

  const [person] = people
  if (!person) return null
  const close = () => setPeople(now => now.filter(one => one !== person))
  return <Tagging key={person.id} person={person} onClose={close} />
}

function Tagging({ person, onClose }: { person: Person; onClose(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const [groups, setGroups] = useState<readonly FriendGroup[] | null>(null)
  /** Null: as the groups are. */
  const [picks, setPicks] = useState<readonly string[] | null>(null)
  const [openedAt] = useState(() => performance.now())
  const skip = () => {
    if (performance.now() - openedAt > READ_MS) onClose() // else a double tap that closed the last one
  }

  const load = useCallback(
    () =>
      readFriendGroups().then(
        reply => setGroups(reply.groups),
        () => setGroups(now => now ?? []), // the presets alone
      ),
    [],
  )
  const comeback = useComebacks()
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked again when the app is back
  useEffect(() => void load(), [load, comeback]) // also above a chat, where the tabs are not in front

  const names = Object.fromEntries(
    PRESET_GROUPS.map(preset => [preset, t(`friendTag.presets.${preset}`)]),
  ) as Record<PresetGroup, string>
  const options = tagOptions(groups ?? [], names)
  const isMember = (ids: readonly Id[] = []) => ids.includes(person.id)
  const picked = picks ?? options.filter(({ group }) => isMember(group?.member_ids)).map(({ key }) => key)

  const save = useGuarded(async () => {
    setPicks(picked)
    try {
      await carryOut(taggingPlan(options, picked, person.id), person.id)
      onClose()
    } catch (error) {
      showError(errorMessage(t, error))
      await load() // a part of it may be done
    }
  })
  return (
    <Dialog
      visible
      label={t('friendTag.title', { name: person.display_name || t('nearby.anonymous') })}
      onBack={skip}
      footer={
        <>
          <Button
            label={save.busy ? t('friendTag.saving') : t('friendTag.save', { count: picked.length })}
            disabled={save.busy || groups === null || picked.length === 0}
            onPress={() => void save.run()}
          />
          <Button
            variant="secondary"
            label={t(save.busy ? 'participantCard.close' : 'friendTag.skip')}
            onPress={skip}
          />
        </>
      }
    >
      <View style={styles.centred}>
        <Avatar uri={person.avatar_url} name={person.display_name} size={72} />
      </View>
      <WindowTitle mci="party-popper">
        {t('friendTag.title', { name: person.display_name || t('nearby.anonymous') })}
      </WindowTitle>
      <Text style={styles.text}>{t('friendTag.subtitle')}</Text>
      {groups === null ? (
        <ActivityIndicator color={palette.primary} />
      ) : (
        <View style={styles.chips}>
          {options.map(({ key, name, icon }) => {
            const isPicked = picked.includes(key)
            return (
              <Pressable
                key={key}
                role="checkbox"
                aria-checked={isPicked}
                aria-label={name}
                disabled={save.busy}
                onPress={() => {
                  tapFeedback()
                  setPicks(toggleId(picked, key))
                }}
                style={({ pressed }) => [styles.chip, isPicked && styles.picked, pressed && styles.pressed]}
              >
                {isPicked ? <Glyph name="checkmark" size={16} color={palette.primary} /> : null}
                {icon ? <Glyph mci={icon} size={18} color={palette.text} /> : null}
                <Text style={styles.chipText}>{name}</Text>
              </Pressable>
            )
          })}
        </View>
      )}
      <Text style={styles.hint}>{t('friendTag.private')}</Text>
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    centred: { alignItems: 'center' },
    chip: {
      alignItems: 'center',
      borderColor: palette.border,
      borderRadius: 22,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.xs,
      minHeight: 44,
      paddingHorizontal: spacing.md,
    },
    chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    chipText: { color: palette.text, flexShrink: 1, fontSize: 15 },
    hint: { color: palette.muted, fontSize: 13 },
    picked: { backgroundColor: palette.accentSoft, borderColor: palette.primary },
    pressed: { opacity: 0.6 },
    text: { color: palette.text, fontSize: 15 },
  })
