import { useEffect } from 'react'
import { useTranslation } from '../i18n/i18n'
import { useAnnounce } from '../ui/accessibility'
import { isolated } from '../ui/isolated'
import { Text, type TextProps } from '../ui/Text'
import { formatCountdown } from './countdown'

export interface CountdownTextProps {
  /** Of `onboarding.verify`. */
  text: 'locked' | 'lockedLonger' | 'codeLimit' | 'resendInTime'
  seconds: number
  style?: TextProps['style']
}

/** Says how long to wait. It is read aloud once, and not again with every second that passes. */
export function CountdownText({ text, seconds, style }: CountdownTextProps) {
  const { t } = useTranslation()
  const announce = useAnnounce()
  const sentence = t(`onboarding.verify.${text}`, { time: isolated(formatCountdown(seconds)) })
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each text
  useEffect(() => announce(sentence), [text])
  return (
    <Text role="timer" style={style}>
      {sentence}
    </Text>
  )
}
