import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { startBleSession, stopBleSession } from '../../activities/proximity/bleSession'
import { type BareKey, useTranslation } from '../../i18n/i18n'
import type { NearbyPerson } from '../../services/records/friends'
import { Avatar } from '../../ui/Avatar'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { WindowTitle } from '../../ui/WindowTitle'
import { bluetoothBlock, useNearbyPeople } from './useNearbyPeople'

export interface NearbyConnectModalProps {
  onClose(): void
}

/** People nearby who look for each other. */
export function NearbyConnectModal({ onClose }: NearbyConnectModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { status, people, isLost, tappedId, tap } = useNearbyPeople(onClose)
  const untouchable = useRowsMoved([people.map(({ id }) => id).join()]) // the window grows both ways: all of them move
  const block = bluetoothBlock(status)
  const isSearching = status === 'on' && !isLost && people.length === 0
  const state = (): BareKey => {
    if (block) return `nearbyConnect.${block}`
    if (status !== 'on') return 'nearbyConnect.starting'
    if (isLost) return 'nearbyConnect.noLocation'
    return isSearching ? 'nearbyConnect.searching' : 'nearbyConnect.tapHint'
  }
  return (
    <Dialog
      visible
      label={t('nearbyConnect.title')}
      onBack={onClose}
      footer={
        <>
          {block && block !== 'noBluetooth' ? (
            <Button
              label={t('nearbyConnect.again')}
              onPress={() => void stopBleSession().then(startBleSession)}
            />
          ) : null}
          <Button variant="secondary" label={t('participantCard.close')} onPress={onClose} />
        </>
      }
    >
      <WindowTitle icon="radio-outline">{t('nearbyConnect.title')}</WindowTitle>
      <Text aria-live="polite" style={styles.text}>
        {t(state())}
      </Text>
      {isSearching ? <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} /> : null}
      {people.length > 0 ? (
        <View style={[styles.people, untouchable]}>
          {people.map(person => (
            <PersonCard
              key={person.id}
              person={person}
              isTapped={person.id === tappedId}
              disabled={tappedId !== null || person.i_tapped}
              onPress={() => void tap(person.id)}
            />
          ))}
        </View>
      ) : null}
    </Dialog>
  )
}

interface PersonCardProps {
  person: NearbyPerson
  isTapped: boolean
  disabled: boolean
  onPress(): void
}

function PersonCard({ person, isTapped, disabled, onPress }: PersonCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const name = person.display_name || t('nearby.anonymous')
  const state = person.i_tapped ? 'waiting' : person.they_tapped ? 'theyTapped' : 'tapToAdd'
  return (
    <Pressable
      role="button"
      aria-label={t('nearbyConnect.cardA11y', { name })}
      aria-busy={isTapped}
      aria-selected={person.i_tapped}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.card, person.i_tapped && styles.tapped, pressed && styles.pressed]}
    >
      <Avatar uri={person.avatar_url} name={person.display_name} size={48} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        <Text style={styles.state}>{t(`nearbyConnect.${state}`)}</Text>
      </View>
      {isTapped ? <ActivityIndicator color={palette.primary} /> : null}
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: {
      alignItems: 'center',
      borderColor: palette.primary,
      borderRadius: 16,
      borderWidth: 2,
      flexDirection: 'row',
      gap: spacing.md,
      minHeight: 72,
      padding: spacing.sm,
    },
    // as wide as the name, which else stands at the far end when its letters run the other way
    name: { alignSelf: 'flex-start', color: palette.text, fontSize: 16, fontWeight: '600' },
    people: { gap: spacing.md },
    pressed: { opacity: 0.6 },
    state: { color: palette.muted, fontSize: 14 },
    tapped: { borderColor: palette.border, borderStyle: 'dashed', opacity: 0.7 },
    text: { color: palette.text, fontSize: 15 },
    texts: { flex: 1 },
  })
