import { Tabs } from 'expo-router/js-tabs'
import { memo, type ReactNode } from 'react'
import { type ColorValue, StyleSheet, useWindowDimensions, View } from 'react-native'
import { enableScreens, screensEnabled } from 'react-native-screens'
import { unreadBadge, useUnreadChats } from '../chat/unread/unreadChats'
import { HeaderScanner } from '../friends/HeaderScanner'
import { FriendsActionsMenu } from '../friends/meet/FriendsActionsMenu'
import { type BareKey, currentLanguage, isRTLLanguage, useTranslation } from '../i18n/i18n'
import { loadBlurView } from '../platform/effects'
import { coveredBelow } from '../platform/page'
import { useTestModeFlag } from '../services/appConfig'
import { useReducedMotion } from '../ui/accessibility'
import { tapFeedback } from '../ui/feedback'
import { GlowIcon } from '../ui/GlowIcon'
import { Glyph, type IconName } from '../ui/Glyph'
import { narrowTabTitle, tabTitle, useTabTitleAlign } from '../ui/headerTitle'
import { lineWidth } from '../ui/lineWidth'
import { useSides } from '../ui/sides'
import { Text } from '../ui/Text'
import { TAB_BAR_HEIGHT, useTabBarBottom, useTabBarSpace } from '../ui/tabBar'
import { nativeDir, type Palette, spacing, usePalette, webLtr, withAlpha } from '../ui/theme'
import { HeaderMenu } from './HeaderMenu'
import { TEST_BAR_TINT, TEST_HEADER, TestBarBackground, TestBarTag } from './TestServerFrame'

const TABS: { name: string; title: BareKey; icon: IconName; idleIcon: IconName }[] = [
  { name: 'index', title: 'tabs.nearby', icon: 'location', idleIcon: 'location-outline' },
  { name: 'create', title: 'tabs.create', icon: 'add-circle', idleIcon: 'add-circle-outline' },
  { name: 'activities', title: 'tabs.activities', icon: 'calendar', idleIcon: 'calendar-outline' },
  { name: 'friends', title: 'tabs.friends', icon: 'chatbubbles', idleIcon: 'chatbubbles-outline' },
  { name: 'buddies', title: 'tabs.buddies', icon: 'people', idleIcon: 'people-outline' },
]

// A browser would otherwise read the tabs that are not shown aloud, and give them the focus.
if (!screensEnabled()) enableScreens()

/** What the bar leaves free on both sides. */
const BAR_SIDE = 16
const LABEL = { largest: 11, smallest: 7.7 }
/** Beside the text, in each tab. */
const LABEL_SIDE = 5
/** Of a text in the bar, beside a bold one. */
const LIGHT = 0.93

/** One size for all titles: that in which the longest stands on its line. */
function useLabelSize(titles: readonly string[]): number {
  const { width, fontScale } = useWindowDimensions()
  const room = (width - 2 * BAR_SIDE) / titles.length - 2 * LABEL_SIDE
  const widest = LIGHT * Math.max(...titles.map(title => lineWidth(title, fontScale)))
  return Math.min(LABEL.largest, Math.max(LABEL.smallest / fontScale, room / widest))
}

// memo, here and below: the navigator draws its header and its bar anew whenever anything in it changes
export const HomeTabs = memo(function HomeTabs() {
  const { t } = useTranslation()
  const palette = usePalette()
  const titleAlign = useTabTitleAlign()
  const friendsTitleAlign = useTabTitleAlign(3)
  const still = useReducedMotion()
  const { start, end } = useSides()
  const bottom = useTabBarBottom()
  const covered = useTabBarSpace()
  const labelSize = useLabelSize(TABS.map(({ title }) => t(title)))
  const unread = unreadBadge(useUnreadChats())
  const testing = useTestModeFlag()
  const dark = palette.scheme === 'dark'
  const header = testing ? TEST_HEADER : { background: palette.background, tint: palette.text }
  const tint = testing ? TEST_BAR_TINT : { active: palette.primary, inactive: palette.muted }
  const side = isRTLLanguage(currentLanguage()) ? 'headerRight' : 'headerLeft'
  return (
    <>
      <Tabs
        screenListeners={{ tabPress: tapFeedback }}
        screenOptions={{
          [side]: HeaderActions,
          animation: still ? 'none' : 'shift',
          // the header takes left for start: from right to left, the system's buttons would lie over the menu's
          headerLeftContainerStyle: { marginStart: start },
          headerRightContainerStyle: { marginEnd: end },
          headerStyle: { backgroundColor: header.background },
          headerTitle: tabTitle,
          headerTitleAlign: titleAlign,
          headerTintColor: header.tint,
          sceneStyle: coveredBelow(covered),
          tabBarActiveTintColor: tint.active,
          tabBarInactiveTintColor: tint.inactive,
          tabBarBackground: () => (testing ? <TestBarBackground /> : <GlassBarBackground colors={palette} />),
          tabBarBadgeStyle: {
            backgroundColor: palette.danger,
            color: palette.background,
            fontSize: 11,
            fontWeight: '700',
          },
          tabBarItemStyle: styles.item,
          tabBarLabel: ({ color, children }) => (
            <TabLabel color={color} size={labelSize}>
              {children}
            </TabLabel>
          ),
          tabBarLabelPosition: 'below-icon', // a wide window would put it beside, under the larger icon
          tabBarStyle: {
            backgroundColor: 'transparent',
            borderRadius: 24,
            borderTopWidth: 0,
            bottom,
            boxShadow: `0 6px 18px ${withAlpha(palette.glow, dark ? 0.35 : 0.15)}`,
            elevation: 0,
            height: TAB_BAR_HEIGHT,
            marginHorizontal: BAR_SIDE,
            paddingBottom: 0,
            position: 'absolute',
          },
        }}
      >
        {TABS.map(({ name, title, icon, idleIcon }) => (
          <Tabs.Screen
            key={name}
            name={name}
            options={{
              title: t(title),
              ...(name === 'buddies' && {
                [side]: FriendsHeaderActions,
                headerTitle: narrowTabTitle,
                headerTitleAlign: friendsTitleAlign,
              }),
              tabBarBadge: name === 'friends' ? unread : undefined,
              tabBarIcon: props => <ActiveTabIcon {...props} name={props.focused ? icon : idleIcon} />,
            }}
          />
        ))}
      </Tabs>
      {testing ? <TestBarTag bottom={bottom + TAB_BAR_HEIGHT} /> : null}
    </>
  )
})

/** Always in this order from the left, whichever side of the header they stand on. */
const HeaderActions = () => <Actions />

const FriendsHeaderActions = () => (
  <Actions>
    <FriendsActionsMenu />
  </Actions>
)

const Actions = memo(function Actions({ children }: { children?: ReactNode }) {
  return (
    <View {...webLtr} style={[styles.actions, nativeDir('ltr'), children ? styles.close : null]}>
      <HeaderMenu />
      {children}
      <HeaderScanner />
    </View>
  )
})

interface TabLabelProps {
  color: ColorValue
  size: number
  children: string
}

const TabLabel = memo(function TabLabel({ color, size, children }: TabLabelProps) {
  return (
    <Text numberOfLines={1} style={[styles.label, { color, fontSize: size }]}>
      {children}
    </Text>
  )
})

export interface ActiveTabIconProps {
  focused: boolean
  color: ColorValue
  size: number
  name: IconName
}

export const ActiveTabIcon = memo(function ActiveTabIcon({ focused, color, size, name }: ActiveTabIconProps) {
  return (
    <View style={styles.icon}>
      {focused ? (
        <GlowIcon name={name} size="sm" variant="filled" />
      ) : (
        <Glyph name={name} size={size - 2} color={String(color)} />
      )}
    </View>
  )
})

export function GlassBarBackground({ colors }: { colors: Palette }) {
  const Blur = loadBlurView()
  const dark = colors.scheme === 'dark'
  return (
    <View style={[styles.glass, { borderColor: colors.glassBorder }]}>
      {Blur ? <Blur intensity={40} tint={dark ? 'dark' : 'light'} style={StyleSheet.absoluteFill} /> : null}
      <View
        style={[StyleSheet.absoluteFill, { backgroundColor: withAlpha(colors.surface, dark ? 0.92 : 0.94) }]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  actions: { alignItems: 'center', flexDirection: 'row', gap: spacing.md, paddingHorizontal: spacing.md },
  close: { gap: spacing.sm }, // three of them leave the title little room
  glass: {
    ...StyleSheet.absoluteFill,
    borderRadius: 24,
    borderWidth: StyleSheet.hairlineWidth,
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  icon: { alignItems: 'center', height: 36, justifyContent: 'center', width: 44 },
  item: { height: TAB_BAR_HEIGHT, paddingVertical: 6 },
  label: { marginTop: 4, textAlign: 'center' },
})
