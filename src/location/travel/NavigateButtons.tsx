import { useRouter } from 'expo-router'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Point, TravelMode } from '../../services/records/common'
import { Button } from '../../ui/Button'
import { pressFeedback } from '../../ui/feedback'
import { Glyph, type MciName } from '../../ui/Glyph'
import { openRoute } from '../../ui/openRoute'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import {
  isValidNavTarget,
  markNavigationNoticeSeen,
  type NavApp,
  navigationNoticeSeen,
  openNavigation,
} from './navigation'
import { DEFAULT_TRAVEL_MODE } from './travelModes'

const NAV_APPS = [
  { app: 'waze', name: 'navigate.waze', icon: 'navigation-variant-outline' },
  { app: 'google', name: 'navigate.googleMaps', icon: 'map-marker-path' },
] as const satisfies { app: NavApp; name: string; icon: MciName }[]

export interface NavigateButtonsProps {
  target: Point | null | undefined
  mode?: TravelMode
  /** Before another screen opens: a window that lies above all screens has to close for it. */
  onLeave?(): void
}

/** Hands the way over to an app that is made for it. Draws nothing without a place to go to. */
export function NavigateButtons({ target, mode = DEFAULT_TRAVEL_MODE, onLeave }: NavigateButtonsProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const router = useRouter()
  const [chosen, setChosen] = useState<(typeof NAV_APPS)[number]>(NAV_APPS[0])
  const [isExplaining, setIsExplaining] = useState(false)
  const [hasFailed, setHasFailed] = useState(false)

  const launch = async (app: NavApp) => {
    if (!isValidNavTarget(target)) return
    setHasFailed(false)
    setHasFailed(!(await openNavigation(app, target, mode)))
  }
  const press = useGuarded(async (entry: (typeof NAV_APPS)[number]) => {
    if (await navigationNoticeSeen()) return launch(entry.app)
    setChosen(entry)
    setIsExplaining(true)
  })
  const accept = useGuarded(async () => {
    setIsExplaining(false)
    await markNavigationNoticeSeen()
    await launch(chosen.app)
  })
  const readTerms = () => {
    setIsExplaining(false)
    onLeave?.()
    openRoute(router, '/legal/terms')
  }

  if (!isValidNavTarget(target)) return null
  const app = t(chosen.name)
  return (
    <View style={styles.place}>
      <Text role="heading" style={styles.title}>
        {t('navigate.title')}
      </Text>
      <View style={styles.apps}>
        {NAV_APPS.map(entry => (
          <Pressable
            key={entry.app}
            role="button"
            aria-label={t('navigate.a11y', { app: t(entry.name) })}
            onPress={() => {
              pressFeedback()
              void press.run(entry)
            }}
            style={({ pressed }) => [styles.app, pressed && styles.pressed]}
          >
            <Glyph mci={entry.icon} size={20} style={styles.appText} />
            <Text style={styles.appText}>{t(entry.name)}</Text>
          </Pressable>
        ))}
      </View>
      <Text style={styles.hint}>{t('navigate.hint')}</Text>
      {hasFailed ? (
        <Text role="alert" style={styles.failure}>
          {t('navigate.failed')}
        </Text>
      ) : null}
      <Dialog visible={isExplaining} onBack={() => setIsExplaining(false)} title={t('navigate.noticeTitle')}>
        <Text style={styles.notice}>{t('navigate.noticeDriving')}</Text>
        <Text style={styles.notice}>{t('navigate.noticeRoute')}</Text>
        <Text style={styles.notice}>{t('navigate.noticeThirdParty', { app })}</Text>
        <TextButton label={t('navigate.readTerms')} onPress={readTerms} />
        <Button label={t('navigate.open', { app })} onPress={accept.run} />
        <Button variant="secondary" label={t('navigate.cancel')} onPress={() => setIsExplaining(false)} />
      </Dialog>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    app: {
      alignItems: 'center',
      backgroundColor: palette.glass,
      borderColor: palette.primary,
      borderRadius: 12,
      borderWidth: 1,
      flexDirection: 'row',
      flexGrow: 1,
      gap: spacing.sm,
      justifyContent: 'center',
      maxWidth: '100%',
      minHeight: 44,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    apps: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    appText: { color: palette.primary, flexShrink: 1, fontSize: 15, fontWeight: '600' },
    failure: { color: palette.danger, fontSize: 14 },
    hint: { color: palette.muted, fontSize: 13, lineHeight: 18 },
    notice: { color: palette.text, fontSize: 15, lineHeight: 21 },
    place: { gap: spacing.sm },
    pressed: { opacity: 0.6 },
    title: { color: palette.text, fontSize: 15, fontWeight: '600' },
  })
