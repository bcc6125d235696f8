import { useRouter, useSegments } from 'expo-router'
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { preferredLocales } from '../../platform/locale'
import { broadcastsApi } from '../../services/api'
import type { Broadcast } from '../../services/records/app'
import { useAnnounce } from '../../ui/accessibility'
import { useComebacks } from '../../ui/comeback'
import { pressFeedback } from '../../ui/feedback'
import { Glyph } from '../../ui/Glyph'
import { openRoute } from '../../ui/openRoute'
import { useTurn } from '../../ui/openWindows'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useRealtime } from '../realtime/realtime'
import { holdsWork } from '../routes'
import { type BroadcastAction, buttonStep, isCurrent, unseen, withArrivals } from './broadcasts'
import { loadSeen, markSeen } from './seen'

/** By then the window has gone, and its fading doesn't cover the new screen. */
const BEFORE_SCREEN_MS = 350

/** What the operators tell everybody, one message after the other, each once on this phone. */
export function BroadcastPopup() {
  const { socket } = useRealtime()
  const comeback = useComebacks()
  const router = useRouter()
  const [queue, setQueue] = useState<Broadcast[]>([])
  const opening = useRef<ReturnType<typeof setTimeout>>(undefined)

  const busy = useRef(false)
  const load = useCallback(async () => {
    if (busy.current) return
    busy.current = true
    try {
      const { broadcasts } = await broadcastsApi.active(currentLanguage(), preferredLocales()[0]?.region)
      const seen = await loadSeen('mevra.broadcastsSeen') // last: one may have been closed meanwhile
      const arrivals = unseen(broadcasts, seen, Date.now())
      setQueue(waiting => withArrivals(waiting, arrivals))
    } catch {} // the next trigger tries again
    busy.current = false
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: there may be news with each comeback
  useEffect(() => void load(), [load, comeback])
  useEffect(() => {
    socket?.on('system:broadcast', load) // without reading at once: the socket comes just after the start
    return () => {
      socket?.off('system:broadcast', load)
    }
  }, [socket, load])
  useEffect(() => () => clearTimeout(opening.current), [])

  const broadcast = queue.find(waiting => isCurrent(waiting, Date.now()))
  if (!broadcast) return null

  const close = (action: BroadcastAction) => {
    const step = buttonStep(action)
    void markSeen('mevra.broadcastsSeen', broadcast.id)
    setQueue(waiting => waiting.filter(({ id }) => id !== broadcast.id))
    if (step.kind === 'url') openUrl(step.url).catch(() => undefined)
    if (step.kind === 'screen') {
      opening.current = setTimeout(() => openRoute(router, step.screen), BEFORE_SCREEN_MS)
    }
  }
  return (
    <InTurn key={broadcast.id}>
      <BroadcastWindow broadcast={broadcast} onAction={close} />
    </InTurn>
  )
}

/** Each message by itself: the last one may have led to another screen, which would come to lie above this one. */
function InTurn({ children }: { children: ReactNode }) {
  const segments = useSegments()
  // a draft waits in its chat, but what was typed into a form would go when a button leads away from it
  const isForm = segments[0] !== 'chat' && holdsWork(segments)
  return useTurn(!isForm) ? children : null
}

interface BroadcastWindowProps {
  broadcast: Broadcast
  onAction(action: BroadcastAction): void
}

function BroadcastWindow({ broadcast, onAction }: BroadcastWindowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const announce = useAnnounce()
  const { severity, title, body, buttons } = broadcast
  const critical = severity === 'critical'
  const kind = t(critical ? 'broadcast.critical' : 'broadcast.general')
  const color = critical ? palette.danger : palette.primary
  const close: BroadcastAction = { kind: 'dismiss' }
  const choices = buttons.length > 0 ? buttons : [{ label: t('broadcast.close'), action: close }]

  useEffect(() => announce(`${kind}: ${title}`), [announce, kind, title])

  return (
    <Dialog visible unasked label={`${kind}: ${title}`} onBack={() => onAction(close)}>
      <View style={styles.head}>
        <Glyph name={critical ? 'warning' : 'megaphone'} size={22} color={color} />
        <Text style={[styles.kind, { color }]}>{kind}</Text>
      </View>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <ScrollView nestedScrollEnabled style={styles.scroll}>
        <Text style={styles.body}>{body}</Text>
      </ScrollView>
      <View style={styles.buttons}>
        {choices.map(({ label, action }, n) => (
          <Pressable
            key={n}
            role="button"
            aria-label={label}
            onPress={() => {
              pressFeedback()
              onAction(action)
            }}
            style={[styles.button, { borderColor: color }, n === 0 && { backgroundColor: color }]}
          >
            <Text style={[styles.caption, { color: n === 0 ? palette.primaryText : color }]}>{label}</Text>
          </Pressable>
        ))}
      </View>
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 16, lineHeight: 23 },
    button: {
      borderRadius: 12,
      borderWidth: 1.5,
      justifyContent: 'center',
      maxWidth: '100%',
      minHeight: 44,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm, justifyContent: 'flex-end' },
    caption: { fontSize: 15, fontWeight: '600' },
    head: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    kind: { flex: 1, fontSize: 14, fontWeight: '600' },
    scroll: { maxHeight: 280 },
    title: { color: palette.text, fontSize: 20, fontWeight: '700' },
  })
