import { useLocalSearchParams } from 'expo-router'
import { useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { supportApi } from '../../services/api'
import { appDetails, collectAppInfo } from '../../services/appInfo'
import { ApiError } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { Glyph } from '../../ui/Glyph'
import { LoadErrorState } from '../../ui/LoadErrorState'
import { showError } from '../../ui/popups'
import { Screen } from '../../ui/Screen'
import { Text } from '../../ui/Text'
import { TextField } from '../../ui/TextField'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useKeptText } from '../../ui/useKeptText'
import { useLoaded } from '../../ui/useLoaded'

const MESSAGE_MAX = 500

type Review = 'unavailable' | { reason: string; requested: boolean }

function hasStatus(error: unknown, status: number): boolean {
  return error instanceof ApiError && error.status === status
}

/** For an activity that was refused: asks that somebody else looks at it. */
export function ReviewRequestScreen() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { id } = useLocalSearchParams<{ id: string }>()
  const [message, setMessage] = useKeptText(`mevra.reviewRequest:${id}`)
  const ask = useCallback(async (): Promise<Review> => {
    try {
      const reply = await supportApi.reviewRequestStatus(id)
      return { reason: reply.reason_label, requested: reply.requested }
    } catch (error) {
      if (hasStatus(error, 404)) return 'unavailable'
      throw error
    }
  }, [id])
  const { reply: review, setReply: setReview, error: loadError, load } = useLoaded(ask)

  const send = useGuarded(async () => {
    try {
      await supportApi.requestReview({
        intent_id: id,
        message: message.trim(),
        details: appDetails(collectAppInfo()),
      })
    } catch (error) {
      // a conflict: somebody has asked before, perhaps we ourselves, without hearing the answer
      if (!hasStatus(error, 409)) {
        showError(errorMessage(t, error))
        return
      }
    }
    setMessage('')
    setReview(now => (now && now !== 'unavailable' ? { ...now, requested: true } : now))
  })

  if (!review) {
    return (
      <Screen>
        {loadError ? (
          <LoadErrorState message={loadError} onRetry={load} />
        ) : (
          <Text style={styles.hint}>{t('reviewRequest.loading')}</Text>
        )}
      </Screen>
    )
  }
  if (review === 'unavailable') {
    return (
      <Screen scroll>
        <Text style={styles.text}>{t('reviewRequest.unavailable')}</Text>
      </Screen>
    )
  }
  return (
    <Screen scroll>
      <Card>
        <View style={styles.heading}>
          <Glyph name="alert-circle-outline" size={24} color={palette.danger} />
          <Text role="heading" style={styles.title}>
            {t('reviewRequest.heading')}
          </Text>
        </View>
        <Text style={styles.text}>{t('reviewRequest.reason', { reason: review.reason })}</Text>
        <Text style={styles.hint}>{t('reviewRequest.explain')}</Text>
      </Card>
      {review.requested ? (
        <Text role="alert" style={styles.sent}>
          {t('reviewRequest.sent')}
        </Text>
      ) : (
        <>
          <TextField
            label={t('reviewRequest.messageLabel')}
            placeholder={t('reviewRequest.messagePlaceholder')}
            value={message}
            onChangeText={setMessage}
            maxLength={MESSAGE_MAX}
            multiline
            style={styles.input}
          />
          <Button
            icon="refresh-outline"
            label={t('reviewRequest.send')}
            disabled={send.busy}
            onPress={send.run}
          />
        </>
      )}
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    heading: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    hint: { color: palette.muted, fontSize: 14 },
    input: { maxHeight: 200, minHeight: 120, textAlignVertical: 'top' },
    sent: { color: palette.success, fontSize: 16, fontWeight: '600' },
    text: { color: palette.text, fontSize: 15 },
    title: { color: palette.text, flex: 1, fontSize: 18, fontWeight: '700' },
  })
