import { useEffect, useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { useRequiredSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import type { HandshakeSession } from '../../services/records/friends'
import { useRealtime } from '../../shell/realtime/realtime'
import { Avatar } from '../../ui/Avatar'
import { Button } from '../../ui/Button'
import { pressFeedback } from '../../ui/feedback'
import { GlowIcon } from '../../ui/GlowIcon'
import { Glyph } from '../../ui/Glyph'
import { IconText } from '../../ui/IconText'
import { Live } from '../../ui/Live'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { nativeDir, type Palette, spacing, usePalette, useThemedStyles, webLtr } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { WindowTitle } from '../../ui/WindowTitle'
import { Countdown } from './Countdown'
import { type BumpView, createGroupBump, type IdlePhase, NEWS } from './groupBump'

type GroupBump = ReturnType<typeof createGroupBump>
type Member = HandshakeSession['members'][number]

const WITH_BUTTON: readonly IdlePhase[] = ['ready', 'noSensor', 'nobody', 'cancelled']
const WITH_SPINNER: readonly IdlePhase[] = ['locating', 'searching']

export interface GroupBumpModalProps {
  onClose(): void
}

/** Phones that are bumped together connect their owners. */
export function GroupBumpModal({ onClose }: GroupBumpModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { userId } = useRequiredSession()
  const { socket } = useRealtime()
  const [group] = useState(() => createGroupBump())
  const view = group.use()
  useEffect(() => group.start(), [group])
  useEffect(() => {
    const stops = NEWS.map(event => {
      const hear = (news: { session_id: string }) => group.hear(event, news)
      socket?.on(event, hear)
      return () => socket?.off(event, hear)
    })
    return () => {
      for (const stop of stops) stop()
    }
  }, [socket, group])

  const others = view.session?.members.filter(({ id }) => id !== userId) ?? []
  return (
    <Dialog
      visible
      label={t('handshake.title')}
      onBack={onClose}
      footer={
        <>
          <Actions view={view} group={group} others={others.length} />
          <Button variant="secondary" label={t('participantCard.close')} onPress={onClose} />
        </>
      }
    >
      <WindowTitle mci="handshake">{t('handshake.title')}</WindowTitle>
      {view.session ? (
        <>
          {view.phase === 'countdown' ? <Countdown onEnd={group.commit} /> : null}
          <Found session={view.session} others={others} />
          {view.phase === 'committing' ? <Spinner /> : null}
          {view.phase === 'done' ? (
            <Live>
              <IconText icon="checkmark-circle" style={styles.text}>
                {view.newFriends > 0
                  ? t('handshake.done', { count: view.newFriends })
                  : t('handshake.waitingOthers')}
              </IconText>
            </Live>
          ) : null}
        </>
      ) : (
        <View style={styles.idle}>
          <GlowIcon mci="handshake" size="lg" />
          <Text aria-live="polite" style={[styles.text, styles.centred]}>
            {t(`handshake.phase_${view.phase}`)}
          </Text>
          {WITH_SPINNER.includes(view.phase) ? <Spinner /> : null}
        </View>
      )}
    </Dialog>
  )
}

function Actions({ view, group, others }: { view: BumpView; group: GroupBump; others: number }) {
  const { t } = useTranslation()
  const confirming = useGuarded(group.confirm)
  if (!view.session) {
    if (!WITH_BUTTON.includes(view.phase)) return null
    return <Button label={t('handshake.bumpNow')} onPress={() => void group.bump()} />
  }
  if (view.phase === 'countdown') {
    return (
      <Button variant="dangerOutline" icon="arrow-undo" label={t('handshake.undo')} onPress={group.undo} />
    )
  }
  if (view.phase !== 'session') return null
  const { my_state, needs_pin, pin } = view.session
  if (my_state === 'confirmed' || my_state === 'committed') {
    return <ConnectButton label={t('handshake.connectAll', { count: others })} onPress={group.connect} />
  }
  return (
    <>
      <Button
        label={needs_pin ? t('handshake.confirmPin', { pin }) : t('handshake.confirm')}
        busy={confirming.busy}
        onPress={() => void confirming.run()}
      />
      <Button variant="secondary" label={t('handshake.notMine')} onPress={group.leave} />
    </>
  )
}

/** The icon is of the other set, which buttons don't take. */
function ConnectButton({ label, onPress }: { label: string; onPress(): void }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => {
        pressFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.connect, pressed && styles.pressed]}
    >
      <IconText mci="handshake" style={styles.connectText}>
        {label}
      </IconText>
    </Pressable>
  )
}

function Spinner() {
  const { t } = useTranslation()
  return <ActivityIndicator color={usePalette().primary} aria-label={t('common.loading')} />
}

/** Who stands there, and what they compare to be sure of it. */
function Found({ session, others }: { session: HandshakeSession; others: Member[] }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { needs_pin, pin, color } = session
  const isColor = /^#[\da-f]{6}$/i.test(color) // it comes from the server
  return (
    <>
      <Text style={styles.text}>{t('handshake.found', { count: others.length })}</Text>
      <View style={styles.people}>
        {others.map(({ id, display_name, avatar_url, confirmed }) => (
          <View key={id} style={styles.person}>
            <View>
              <Avatar uri={avatar_url} name={display_name} size={56} />
              {confirmed ? (
                <View style={styles.check}>
                  <Glyph name="checkmark-circle" size={20} color={palette.live} />
                </View>
              ) : null}
            </View>
            <Text numberOfLines={1} style={styles.name}>
              {display_name || t('nearby.anonymous')}
            </Text>
          </View>
        ))}
      </View>
      {needs_pin ? (
        <>
          <View
            role="img"
            aria-label={t('handshake.pinA11y', { pin })}
            {...webLtr}
            style={[styles.pinBox, nativeDir('ltr'), isColor && { backgroundColor: color }]}
          >
            <Text style={[styles.pin, isColor && { color: '#FFFFFF' }]}>{pin}</Text>
          </View>
          <Text style={styles.hint}>{t('handshake.pinHint')}</Text>
        </>
      ) : null}
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    centred: { textAlign: 'center' },
    check: { backgroundColor: palette.surface, borderRadius: 12, bottom: -4, end: -4, position: 'absolute' },
    connect: {
      alignItems: 'center',
      backgroundColor: palette.primary,
      borderRadius: 12,
      justifyContent: 'center',
      minHeight: 44,
      padding: spacing.md,
    },
    connectText: { color: palette.primaryText, fontSize: 16, fontWeight: '600' },
    hint: { color: palette.muted, fontSize: 14, textAlign: 'center' },
    idle: { alignItems: 'center', gap: spacing.md, paddingVertical: spacing.md },
    name: { color: palette.text, fontSize: 14, textAlign: 'center' },
    people: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.md, justifyContent: 'center' },
    person: { alignItems: 'center', gap: spacing.xs, width: 84 },
    pin: {
      color: palette.text,
      fontSize: 40,
      fontWeight: '700',
      letterSpacing: 6,
      textAlign: 'center',
      writingDirection: 'ltr',
    },
    pinBox: { borderColor: palette.border, borderRadius: 16, borderWidth: 1, padding: spacing.md },
    pressed: { opacity: 0.6 },
    text: { color: palette.text, fontSize: 16 },
  })
