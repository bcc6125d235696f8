import { usePathname } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { answerPrimer, type PrimerKind, subscribePrimer } from '../location/primerQueue'
import { Button } from '../ui/Button'
import { Glyph, type IconName } from '../ui/Glyph'
import { Dialog } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { type Palette, usePalette, useThemedStyles } from '../ui/theme'
import { getInvitedActivity, setInvitedActivity, useInvitedActivity } from './invites/invitedActivity'

const READ_MS = 6000

const GLYPHS: Record<PrimerKind, IconName> = {
  location: 'location-outline',
  notifications: 'notifications-outline',
}

/** Somebody who was invited sees the activity first. But screens and joining need an answer: nothing waits for long. */
function useWaitsForInvitation(): boolean {
  const path = usePathname()
  const invited = useInvitedActivity()
  useEffect(() => {
    if (!invited) return
    const timer = setTimeout(() => setInvitedActivity(null), READ_MS)
    return () => clearTimeout(timer)
  }, [invited])
  useEffect(
    () => () => {
      if (getInvitedActivity() === path) setInvitedActivity(null) // they have seen it, and go on
    },
    [path],
  )
  return invited !== null // also on the way there
}

/** Explains a permission before the system asks for it. */
export function PermissionPrimerHost() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const [kind, setKind] = useState<PrimerKind | null>(null)
  useEffect(() => subscribePrimer(setKind), [])
  const waits = useWaitsForInvitation()
  if (!kind || waits) return null
  return (
    <Dialog
      visible
      unasked
      page={kind}
      onBack={() => answerPrimer(false)}
      label={t(`permissionPrimer.${kind}.title`)}
    >
      <View style={styles.disc}>
        <Glyph name={GLYPHS[kind]} size={34} color={palette.primary} />
      </View>
      <Text role="heading" style={styles.title}>
        {t(`permissionPrimer.${kind}.title`)}
      </Text>
      <Text style={styles.body}>{t(`permissionPrimer.${kind}.body`)}</Text>
      <Text style={styles.small}>{t(`permissionPrimer.${kind}.privacy`)}</Text>
      <Text style={styles.small}>{t('permissionPrimer.nextStep')}</Text>
      <Button label={t('permissionPrimer.allow')} onPress={() => answerPrimer(true)} />
      <Button variant="secondary" label={t('permissionPrimer.notNow')} onPress={() => answerPrimer(false)} />
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 16, lineHeight: 22, textAlign: 'center' },
    disc: {
      alignItems: 'center',
      alignSelf: 'center',
      backgroundColor: palette.accentSoft,
      borderRadius: 32,
      height: 64,
      justifyContent: 'center',
      width: 64,
    },
    small: { color: palette.muted, fontSize: 13, lineHeight: 18, textAlign: 'center' },
    title: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
  })
