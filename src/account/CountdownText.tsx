import { useEffect } from 'react'
import { useAnnounce } from '../ui/accessibility'
import { Text, type TextProps } from '../ui/Text'

/** Read aloud once, when it appears, and not again with every second that passes. */
export function CountdownText({ text, style }: { text: string; style?: TextProps['style'] }) {
  const announce = useAnnounce()
  // biome-ignore lint/correctness/useExhaustiveDependencies: once
  useEffect(() => announce(text), [])
  return (
    <Text role="timer" style={style}>
      {text}
    </Text>
  )
}
