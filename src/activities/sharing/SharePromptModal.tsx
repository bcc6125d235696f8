import { usePathname } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useRequiredSession } from '../../account/session'
import { type BareKey, useTranslation } from '../../i18n/i18n'
import { activityTitle } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import { pressFeedback } from '../../ui/feedback'
import { GlowIcon } from '../../ui/GlowIcon'
import type { IconName } from '../../ui/Glyph'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { READ_MS } from '../../ui/useTwoTap'
import { ShareActivityModal } from './ShareActivityModal'
import {
  nextSharePromptStep,
  onShareOffer,
  type ShareOffer,
  type SharePromptAction,
  type SharePromptStep,
  useSharePromptPref,
} from './sharePromptPref'

interface Question {
  icon: IconName
  title: BareKey
  /** The first is the one that is meant. */
  answers: { label: BareKey; action: SharePromptAction }[]
}

const QUESTIONS: Record<'ask' | 'future' | 'off', Question> = {
  ask: {
    icon: 'share-social-outline',
    title: 'sharePrompt.askTitle',
    answers: [
      { label: 'sharePrompt.yes', action: 'yes' },
      { label: 'sharePrompt.notNow', action: 'no' },
    ],
  },
  future: {
    icon: 'notifications-outline',
    title: 'sharePrompt.futureTitle',
    answers: [
      { label: 'sharePrompt.keepAsking', action: 'keep_asking' },
      { label: 'sharePrompt.stopAsking', action: 'stop_asking' },
    ],
  },
  off: {
    icon: 'settings-outline',
    title: 'sharePrompt.offTitle',
    answers: [{ label: 'sharePrompt.ok', action: 'dismiss' }],
  },
}

/** Offers to share what the user has just published. */
export function SharePromptModal() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { userId } = useRequiredSession()
  const [pref, setPref] = useSharePromptPref(userId)
  const [offer, setOffer] = useState<ShareOffer | null>(null)
  const [step, setStep] = useState<SharePromptStep>('closed')
  const inFront = usePathname() === '/' // where publishing leads; nobody is interrupted on other screens
  const answeredAt = useRef(Number.NEGATIVE_INFINITY)

  useEffect(
    () =>
      onShareOffer(published => {
        setOffer(published)
        setStep('ask')
      }),
    [],
  )

  const act = (action: SharePromptAction) => {
    const now = performance.now()
    if (now - answeredAt.current < READ_MS) return // the next question has its buttons where the last had them
    answeredAt.current = now
    const next = nextSharePromptStep(step, action)
    if (next.store && next.store !== pref) setPref(next.store)
    setStep(next.step)
  }

  if (!offer || step === 'closed' || !inFront) return null
  if (step === 'share') return <ShareActivityModal activity={offer} onClose={() => act('dismiss')} />
  const { icon, title, answers } = QUESTIONS[step]
  return (
    <Dialog
      visible
      label={t(title)}
      page={step}
      onBack={() => {
        pressFeedback()
        act('dismiss')
      }}
    >
      <View style={styles.icon}>
        <GlowIcon name={icon} size="lg" />
      </View>
      <Text role="heading" style={styles.title}>
        {t(title)}
      </Text>
      <Text style={styles.body}>
        {step === 'ask'
          ? t('sharePrompt.askBody', { title: activityTitle(t, offer) })
          : t(`sharePrompt.${step}Body`)}
      </Text>
      {answers.map(({ label, action }, place) => (
        <Button
          key={action}
          label={t(label)}
          variant={place === 0 ? 'primary' : 'secondary'}
          onPress={() => act(action)}
        />
      ))}
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 15, textAlign: 'center' },
    icon: { alignSelf: 'center' },
    title: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
  })
