import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { type BareKey, currentLanguage, useTranslation } from '../i18n/i18n'
import { onAppState } from '../platform/appState'
import { loadSpeech, type SpeechEvents } from '../platform/speech'
import { log } from '../services/log'
import { dictationLang } from './dictation'
import { ErrorPopup } from './ErrorBanner'
import { Glyph } from './Glyph'
import { useOff } from './sentForm'
import { Text } from './Text'
import { type Palette, spacing, usePalette, useThemedStyles, withAlpha } from './theme'
import { useRuns } from './useRuns'

const ERRORS: Record<string, BareKey> = {
  'language-not-supported': 'create.dictation.languageUnsupported',
  network: 'create.dictation.network',
  'no-speech': 'create.dictation.noSpeech',
  'not-allowed': 'create.dictation.permissionDenied',
  'service-not-allowed': 'create.dictation.permissionDenied',
  'speech-timeout': 'create.dictation.noSpeech',
}

export interface DictationButtonProps {
  /** Once for each thing said, never blank. */
  onTranscript(text: string): void
  onStart?(): void
  disabled?: boolean
  iconOnly?: boolean
}

let checked = false

function canDictate(): boolean {
  const speech = loadSpeech()
  if (!speech && !checked) log('speech').info('no speech recognizer in this build: dictation hidden')
  checked = true
  try {
    return speech?.isAvailable() ?? false
  } catch {
    return false
  }
}

/** Speech in place of typing, where the device can recognise it; elsewhere nothing is drawn. */
export function DictationButton(props: DictationButtonProps) {
  const [usable] = useState(canDictate)
  return usable ? <Microphone {...props} /> : null
}

function useDictation({ onTranscript, onStart, disabled }: DictationButtonProps) {
  const { t } = useTranslation()
  const speech = loadSpeech()
  const [listening, setListening] = useState(false)
  const [partial, setPartial] = useState('')
  const [error, setError] = useState('')
  const lastPartial = useRef('') // the end may come in the same turn as the last words
  const stopListening = useRef<(() => void) | null>(null)
  const callbacks = useRef({ onTranscript, onStart })
  useEffect(() => {
    callbacks.current = { onTranscript, onStart }
  })

  const hear = (words: string) => {
    lastPartial.current = words
    setPartial(words)
  }
  const finish = () => {
    stopListening.current?.()
    stopListening.current = null
    hear('')
    setListening(false)
  }
  const events = (locale: string): SpeechEvents => ({
    start() {
      log('speech').info('listening', { lang: locale })
      setListening(true)
      hear('')
      callbacks.current.onStart?.()
    },
    result(transcript, final) {
      log('speech').trace(final ? 'final result' : 'partial result', { chars: transcript.length })
      if (!final) return hear(transcript)
      const words = transcript.trim() ? transcript : lastPartial.current // some recognisers end with nothing
      if (words.trim()) callbacks.current.onTranscript(words)
      hear('')
    },
    end() {
      if (lastPartial.current.trim()) callbacks.current.onTranscript(lastPartial.current)
      finish()
    },
    error(code, message) {
      if (code === 'aborted') return
      log('speech').warn(`recognition error: ${code}`, { message })
      setError(t(ERRORS[code] ?? 'create.dictation.unavailable'))
    },
  })

  const begin = useRuns()
  const start = async () => {
    const isNewest = begin()
    setError('')
    if (!speech) return
    try {
      const allowed = await speech.requestPermission()
      if (!isNewest()) return // the screen was left meanwhile, and nobody would turn the microphone off
      if (!allowed) {
        setError(t('create.dictation.permissionDenied'))
        return
      }
      const locale = dictationLang(currentLanguage())
      stopListening.current?.()
      stopListening.current = speech.listen(events(locale))
      speech.start({ locale, continuous: false, record: false })
    } catch (failure) {
      log('speech').warn('could not start recognition', { message: (failure as Error).message })
      setError(t('create.dictation.unavailable'))
      finish()
    }
  }
  const stop = () => {
    try {
      speech?.stop()
    } catch (failure) {
      log('speech').warn('could not stop recognition', { message: (failure as Error).message })
      finish()
    }
  }
  useEffect(
    () =>
      onAppState(state => {
        if (state === 'active' || !stopListening.current) return
        try {
          speech?.stop() // nobody is listened to behind the app; what was said is still delivered
        } catch {} // it has ended by itself
      }),
    [speech],
  )
  const abort = useEffectEvent(() => {
    if (!stopListening.current) return // somebody else's recognition goes on
    finish()
    try {
      speech?.abort()
    } catch {} // it has ended by itself
  })
  useEffect(() => {
    if (disabled) abort() // what is heard from now on has nowhere to go
  }, [disabled])
  useEffect(() => () => abort(), [])
  return { listening, partial, error, press: () => (listening ? stop() : void start()) }
}

function Microphone({ disabled: isOff, iconOnly = false, ...callbacks }: DictationButtonProps) {
  const { disabled, isPale } = useOff(isOff)
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { listening, partial, error, press } = useDictation({ ...callbacks, disabled })
  return (
    <View style={styles.place}>
      <Pressable
        role="button"
        aria-label={t(listening ? 'create.dictation.stop' : 'create.dictation.start')}
        aria-busy={listening}
        disabled={disabled}
        onPress={press}
        style={({ pressed }) => [
          iconOnly ? styles.circle : styles.pill,
          listening && styles.listening,
          (pressed || isPale) && styles.dimmed,
        ]}
      >
        <Glyph
          mci={listening ? 'stop-circle' : 'microphone'}
          size={iconOnly ? 24 : 20}
          color={listening ? palette.danger : palette.primary}
        />
        {iconOnly ? null : (
          <Text style={[styles.label, listening && styles.listeningLabel]}>
            {t(listening ? 'create.dictation.listening' : 'create.dictation.start')}
          </Text>
        )}
      </Pressable>
      {listening && partial ? (
        <Text
          aria-live="polite"
          accessibilityLiveRegion="none" // TalkBack would speak into the microphone
          style={[styles.partial, iconOnly && styles.floating]}
        >
          {partial}
        </Text>
      ) : null}
      <ErrorPopup message={error} />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    circle: {
      alignItems: 'center',
      backgroundColor: palette.glass,
      borderColor: palette.primary,
      borderRadius: 24,
      borderWidth: 1.5,
      boxShadow: `0 0 8px ${withAlpha(palette.glow, 0.4)}`,
      height: 48,
      justifyContent: 'center',
      width: 48,
    },
    dimmed: { opacity: 0.6 },
    floating: {
      backgroundColor: palette.surface,
      borderColor: palette.glassBorder,
      borderRadius: 10,
      borderWidth: 1,
      padding: spacing.sm,
      position: 'absolute',
      start: 0,
      top: 52,
      width: 240,
    },
    label: { color: palette.text, flexShrink: 1, fontSize: 14, fontWeight: '600' },
    listening: { backgroundColor: palette.surface, borderColor: palette.danger },
    listeningLabel: { color: palette.danger },
    partial: { color: palette.muted, fontSize: 14, fontStyle: 'italic' },
    pill: {
      alignItems: 'center',
      alignSelf: 'flex-start',
      backgroundColor: palette.glass,
      borderColor: palette.glassBorder,
      borderRadius: 28,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.sm,
      minHeight: 44,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    place: { gap: spacing.xs, maxWidth: '100%', zIndex: 10 },
  })
