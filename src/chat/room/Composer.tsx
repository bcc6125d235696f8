import { type ComponentRef, type ReactNode, useEffect, useRef, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, TextInput, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { growsWithText, keepsTyping, pressesWhileTyping, sendsOnReturn } from '../../platform/keyboard'
import { containsSecret } from '../../services/redact'
import { DlpWarning } from '../../ui/DlpWarning'
import { tapFeedback } from '../../ui/feedback'
import { fontsReady } from '../../ui/fonts'
import { Glyph, type MciName } from '../../ui/Glyph'
import { IconButton } from '../../ui/IconButton'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { inputDirectionStyle } from '../../ui/textDirection'
import { type Palette, spacing, usePalette, useThemedStyles, webDir } from '../../ui/theme'
import { fontStyleFor } from '../../ui/typeface'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { useChat } from '../session/useChat'
import { VoiceRecorder } from '../voice/VoiceRecorder'
import { canRecordVoice } from '../voice/voiceClip'
import type { Composer as ComposerModel } from './composerState'
import { EMOJI_PALETTE } from './composerText'

export interface ComposerProps {
  composer: ComposerModel
  onCamera(): void
}

/** A window gives no focus until it has faded, for which a busy phone needs several of these. */
const MENU_GONE_MS = 400
const MOST_TRIES = 10

/** Where messages are written, or spoken. */
export function Composer({ composer, onCamera }: ComposerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { connected, session } = useChat()
  const { text, direction, editing } = composer.use()
  const [hasVoice] = useState(canRecordVoice)
  const [recording, setRecording] = useState(false)
  const [choosing, setChoosing] = useState(false)
  const hasSecret = containsSecret(text)
  const field = useRef<ComponentRef<typeof TextInput>>(null)
  useEffect(() => {
    if (!editing) return
    let tries = 0
    const timer = setInterval(() => {
      if (field.current?.isFocused() || tries === MOST_TRIES) return clearInterval(timer)
      tries += 1
      field.current?.focus()
    }, MENU_GONE_MS)
    return () => clearInterval(timer)
  }, [editing])
  const isEmpty = !text.trim()
  const offersVoice = isEmpty && hasVoice && !editing && !recording
  const untouchable = useRowsMoved([String(offersVoice)]) // a double tap on Send isn't meant to record
  const writing = inputDirectionStyle(text, undefined, direction ?? undefined)

  if (recording) {
    return (
      <View style={styles.area}>
        <VoiceRecorder
          onSend={session.send}
          onClose={() => setRecording(false)}
          onNotice={session.setError}
        />
      </View>
    )
  }
  const submit = () => {
    if (connected) composer.submit()
  }
  return (
    <View style={styles.area} {...keepsTyping}>
      {editing ? (
        <View style={styles.editing}>
          <Glyph name="pencil" size={16} color={palette.primary} />
          <Text numberOfLines={1} style={styles.edited}>
            {`${t('chat.editing')}: ${editing.row.body ?? ''}`}
          </Text>
          <TextButton label={t('group.cancel')} onPress={composer.stopEditing} />
        </View>
      ) : null}
      <DlpWarning visible={hasSecret} />
      {choosing ? <EmojiPalette onChoose={composer.append} /> : null}
      <View style={styles.row}>
        <BarButton
          icon={choosing ? 'keyboard-outline' : 'emoticon-happy-outline'}
          label={t('reactions.emojiButton')}
          expanded={choosing}
          onPress={() => setChoosing(!choosing)}
        />
        <BarButton
          icon="camera-outline"
          label={t('chat.media.camera')}
          disabled={!connected}
          onPress={onCamera}
        />
        <TextInput
          ref={field}
          aria-label={t('chat.placeholder')}
          placeholder={t('chat.placeholder')}
          placeholderTextColor={palette.muted}
          keyboardAppearance={palette.scheme}
          multiline
          value={text}
          onChangeText={value => composer.write(value)}
          {...sendsOnReturn(submit)}
          {...webDir(writing?.writingDirection ?? 'ltr')}
          style={[
            styles.input,
            growsWithText,
            writing,
            fontsReady() ? fontStyleFor(styles.input, text || t('chat.placeholder')) : undefined,
          ]}
        />
        {/* else the phone takes the button off the screen for that moment */}
        <View collapsable={false} style={offersVoice && untouchable}>
          {offersVoice ? (
            <IconButton
              filled
              icon="mic"
              label={t('voice.record')}
              disabled={!connected}
              onPress={() => setRecording(true)}
            />
          ) : (
            <IconButton
              filled
              icon="send"
              label={t('chat.send')}
              disabled={isEmpty || !connected || hasSecret}
              onPress={submit}
            />
          )}
        </View>
      </View>
    </View>
  )
}

interface BarButtonProps {
  icon: MciName
  label: string
  expanded?: boolean
  disabled?: boolean
  onPress(): void
}

function BarButton({ icon, label, expanded, disabled = false, onPress }: BarButtonProps) {
  const palette = usePalette()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-expanded={expanded}
      disabled={disabled}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={[barButton.button, disabled && barButton.disabled]}
    >
      <Glyph mci={icon} size={24} color={palette.muted} />
    </Pressable>
  )
}

const PER_LINE = 12
/** The same for every size of text, or they would not fit. */
const emojiSize = { fontSize: 22 }

function EmojiPalette({ onChoose }: { onChoose(emoji: string): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const lines: ReactNode[] = []
  for (let start = 0; start < EMOJI_PALETTE.length; start += PER_LINE) {
    lines.push(
      <View key={start} style={styles.emojiLine}>
        {EMOJI_PALETTE.slice(start, start + PER_LINE).map(emoji => (
          <Pressable
            key={emoji}
            role="button"
            aria-label={emoji}
            style={styles.emoji}
            onPress={() => {
              tapFeedback()
              onChoose(emoji)
            }}
          >
            <Text allowFontScaling={false} style={emojiSize}>
              {emoji}
            </Text>
          </Pressable>
        ))}
      </View>,
    )
  }
  return (
    <ScrollView
      role="group"
      aria-label={t('reactions.paletteA11y')}
      style={styles.palette}
      {...pressesWhileTyping}
    >
      {lines}
    </ScrollView>
  )
}

const barButton = StyleSheet.create({
  button: { alignItems: 'center', height: 44, justifyContent: 'center', width: 36 },
  disabled: { opacity: 0.4 },
})

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    // it gives way where a phone on its side has little left above its keyboard, or nobody could reach the button
    area: { flexShrink: 1, gap: spacing.sm, paddingHorizontal: spacing.sm, paddingVertical: spacing.sm },
    edited: { color: palette.muted, flex: 1, fontSize: 14 },
    editing: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm, paddingStart: spacing.sm },
    emoji: { alignItems: 'center', flex: 1, height: 40, justifyContent: 'center' },
    emojiLine: { flexDirection: 'row' },
    input: {
      alignSelf: 'stretch',
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 22,
      borderWidth: 1,
      color: palette.text,
      flex: 1,
      fontSize: 16,
      maxHeight: 132,
      minHeight: 44,
      paddingHorizontal: spacing.md,
      paddingVertical: 10,
    },
    palette: { flexGrow: 0, flexShrink: 1 },
    row: { alignItems: 'flex-end', flexDirection: 'row', flexShrink: 1, gap: spacing.xs, minHeight: 44 },
  })
