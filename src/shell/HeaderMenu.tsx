import { type Href, useRouter } from 'expo-router'
import type { ReactNode } from 'react'
import { Pressable, ScrollView, StyleSheet, View, type ViewStyle } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useSession } from '../account/session'
import { currentLanguage, isRTLLanguage, useTranslation } from '../i18n/i18n'
import { useReducedMotion } from '../ui/accessibility'
import { ErrorPopupHost } from '../ui/ErrorPopupHost'
import { tapFeedback } from '../ui/feedback'
import { GlowIcon } from '../ui/GlowIcon'
import { Glyph, type IconName, type MciName } from '../ui/Glyph'
import { Beside, Modal } from '../ui/Modal'
import { showError } from '../ui/popups'
import { SwitchMark } from '../ui/SwitchRow'
import { Text } from '../ui/Text'
import { nativeDir, type Palette, spacing, usePalette, useThemedStyles, webDir, webLtr } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'
import { useTwoTap } from '../ui/useTwoTap'
import { useUntilLeft } from '../ui/useUntilLeft'
import { loadFocusMode, useFocusMode } from './notifications/focusMode'
import { useHoliday } from './notifications/holiday'

const LINKS = [
  { key: 'profile', icon: 'person-outline', path: '/profile' },
  { key: 'friendGroups', icon: 'people-outline', path: '/settings/friend-groups' },
  { key: 'settings', icon: 'settings-outline', path: '/settings' },
] as const satisfies { key: string; icon: IconName; path: Href }[]

/** The "⋮" of every tab's header. */
export function HeaderMenu() {
  const { t } = useTranslation()
  const router = useRouter()
  const { signOut } = useSession()
  const palette = usePalette()
  const focus = useFocusMode()
  const holiday = useHoliday()
  const [open, setOpen] = useUntilLeft(false)

  const leaving = useGuarded(async () => {
    setOpen(false)
    await signOut().catch(() => undefined) // signed out all the same; what stayed behind is in the log
  })
  const leave = useTwoTap(leaving.run)
  const toggleFocus = useGuarded(async () => {
    if (!(await focus.toggle())) showError(t('focusMode.saveFailed'))
  })
  const label = [
    t('tabs.menu'),
    focus.active && t('focusMode.onA11y'),
    holiday && t('holiday.badgeA11y', { name: holiday.name }),
  ]
    .filter(Boolean)
    .join(', ')
  return (
    <>
      <Pressable
        role="button"
        aria-label={label}
        aria-expanded={open}
        hitSlop={12}
        onPress={() => {
          tapFeedback()
          void loadFocusMode()
          setOpen(true)
        }}
      >
        <GlowIcon name="ellipsis-vertical" size="sm" />
        {focus.active ? (
          <Badge corner={{ right: -6, top: -6 }}>
            <Glyph name="moon" size={10} color={palette.primary} />
          </Badge>
        ) : null}
        {holiday ? (
          <Badge corner={{ bottom: -6, left: -6 }}>
            <Glyph mci={holiday.icon as MciName} size={11} color={holiday.color} />
          </Badge>
        ) : null}
      </Pressable>
      <Menu visible={open} onClose={() => setOpen(false)}>
        <FocusSwitch active={focus.active} saving={focus.saving} onPress={toggleFocus.run} />
        <Divider />
        <View role="menu">
          {LINKS.map(({ key, icon, path }) => (
            <Item
              key={key}
              icon={icon}
              label={t(`headerMenu.${key}`)}
              onPress={() => {
                setOpen(false)
                setTimeout(() => router.navigate(path), 0) // the window has to be gone before the next screen comes
              }}
            />
          ))}
          <Divider />
          <Item
            danger
            icon="log-out-outline"
            label={t(leave.asked ? 'profile.signOutConfirm' : 'profile.signOut')}
            disabled={leaving.busy}
            onPress={leave.press}
          />
        </View>
      </Menu>
    </>
  )
}

function Badge({ corner, children }: { corner: ViewStyle; children: ReactNode }) {
  const styles = useThemedStyles(makeStyles)
  return <View style={[styles.badge, corner]}>{children}</View>
}

function Divider() {
  return <View style={useThemedStyles(makeStyles).divider} />
}

function Menu({ visible, onClose, children }: { visible: boolean; onClose(): void; children: ReactNode }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
  const still = useReducedMotion()
  const direction = isRTLLanguage(currentLanguage()) ? 'rtl' : 'ltr'
  return (
    <Modal
      visible={visible}
      aria-label={t('tabs.menu')}
      transparent
      ownDirection
      statusBarTranslucent
      animationType={still ? 'none' : 'fade'}
      onRequestClose={onClose}
    >
      <Beside label={t('participantCard.close')} onPress={onClose} style={styles.backdrop} />
      {/* a phone that runs from right to left takes "left" for the other side, unless the view around it doesn't */}
      <View
        {...webLtr}
        style={[
          styles.screen,
          nativeDir('ltr'),
          {
            paddingBottom: insets.bottom + spacing.sm,
            paddingLeft: insets.left + 12,
            paddingTop: insets.top + 52,
          },
        ]}
      >
        <View {...webDir(direction)} style={[styles.panel, nativeDir(direction)]}>
          <ScrollView persistentScrollbar style={styles.entries}>
            {children}
          </ScrollView>
        </View>
      </View>
      {visible ? <ErrorPopupHost /> : null}
    </Modal>
  )
}

interface FocusSwitchProps {
  active: boolean | null
  saving: boolean
  onPress(): void
}

function FocusSwitch({ active, saving, onPress }: FocusSwitchProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const state = active === null ? 'loading' : active ? 'on' : 'off'
  const disabled = active === null || saving
  return (
    <Pressable
      role="switch"
      aria-checked={active === true}
      aria-disabled={disabled}
      aria-label={t('focusMode.label')}
      accessibilityHint={t('focusMode.hint')}
      disabled={disabled}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.item, pressed && styles.pressed]}
    >
      <GlowIcon
        name={active ? 'moon' : 'moon-outline'}
        size="xs"
        variant={active ? 'filled' : 'ring'}
        glow={false}
      />
      <View style={styles.texts}>
        <Text style={styles.label}>{t('focusMode.label')}</Text>
        <Text style={styles.state}>{t(`focusMode.${state}`)}</Text>
      </View>
      <SwitchMark on={active === true} />
    </Pressable>
  )
}

interface ItemProps {
  icon: IconName
  label: string
  onPress(): void
  danger?: boolean
  disabled?: boolean
}

function Item({ icon, label, onPress, danger = false, disabled = false }: ItemProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  return (
    <Pressable
      role="menuitem"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.item, (pressed || disabled) && styles.pressed]}
    >
      <GlowIcon name={icon} size="xs" tone={danger ? 'danger' : 'brand'} glow={false} />
      <Text style={[styles.label, danger && { color: palette.danger }]}>{label}</Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    backdrop: { backgroundColor: 'rgba(0,0,0,0.25)' },
    badge: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 9,
      borderWidth: 1,
      height: 18,
      justifyContent: 'center',
      position: 'absolute',
      width: 18,
    },
    divider: { backgroundColor: palette.border, height: 1, marginVertical: spacing.xs },
    entries: { flexGrow: 0 }, // else a phone makes them as high as the window
    item: {
      alignItems: 'center',
      flexDirection: 'row',
      gap: spacing.sm,
      minHeight: 48,
      paddingHorizontal: spacing.md,
    },
    label: { color: palette.text, flexShrink: 1, fontSize: 15, fontWeight: '500' },
    panel: {
      alignSelf: 'flex-start',
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 16,
      borderWidth: 1,
      boxShadow: '0 8px 24px rgba(0,0,0,0.35)',
      flexShrink: 1,
      maxWidth: '85%',
      minWidth: 200,
      paddingVertical: spacing.sm,
    },
    pressed: { opacity: 0.6 },
    screen: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
    state: { color: palette.muted, fontSize: 12 },
    texts: { flex: 1 },
  })
