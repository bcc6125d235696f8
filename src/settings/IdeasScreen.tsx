import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { feedbackApi } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { DictationButton } from '../ui/DictationButton'
import { IconText } from '../ui/IconText'
import { isolated } from '../ui/isolated'
import { showError } from '../ui/popups'
import { Screen } from '../ui/Screen'
import { Text } from '../ui/Text'
import { TextField } from '../ui/TextField'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'
import { useKeptText } from '../ui/useKeptText'
import { appendDictation, canSendIdea, clampIdea, IDEA_MAX, IDEA_MIN, ideaLength } from './ideaRules'

export function IdeasScreen() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [idea, setIdea] = useKeptText('mevra.idea')
  const [sent, setSent] = useState(false)
  const send = useGuarded(async () => {
    try {
      await feedbackApi.sendIdea(idea.trim())
    } catch (error) {
      showError(errorMessage(t, error)) // the text stays for another try
      return
    }
    setIdea(now => (now === idea ? '' : now)) // what was typed meanwhile is another idea
    setSent(true)
  })

  const length = ideaLength(idea)
  return (
    <Screen scroll>
      <Card>
        <IconText role="heading" icon="bulb-outline" style={styles.heading}>
          {t('improvementIdeas.heading')}
        </IconText>
        <Text style={styles.text}>{t('improvementIdeas.intro')}</Text>
      </Card>
      {sent ? (
        <Card role="alert" aria-live="polite">
          <IconText icon="checkmark-circle-outline" style={styles.heading}>
            {t('improvementIdeas.thanksTitle')}
          </IconText>
          <Text style={styles.text}>{t('improvementIdeas.thanksBody')}</Text>
          <Button
            variant="secondary"
            icon="add-outline"
            label={t('improvementIdeas.another')}
            onPress={() => setSent(false)}
          />
        </Card>
      ) : (
        <>
          <TextField
            label={t('improvementIdeas.label')}
            placeholder={t('improvementIdeas.placeholder')}
            value={idea}
            onChangeText={text => setIdea(clampIdea(text))}
            multiline
            style={styles.field}
          />
          <View style={styles.below}>
            <DictationButton
              iconOnly
              disabled={send.busy}
              onTranscript={said => setIdea(now => appendDictation(now, said))}
            />
            <Text
              aria-label={t('improvementIdeas.counterA11y', { n: length, max: IDEA_MAX })}
              style={styles.counter}
            >
              {isolated(`${length}/${IDEA_MAX}`)}
            </Text>
          </View>
          <Text style={styles.hint}>{t('improvementIdeas.minHint', { min: IDEA_MIN })}</Text>
          <Button
            icon="send-outline"
            label={t('improvementIdeas.send')}
            busy={send.busy}
            disabled={!canSendIdea(idea)}
            onPress={() => void send.run()}
          />
        </>
      )}
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    below: { alignItems: 'center', flexDirection: 'row', gap: spacing.md, justifyContent: 'space-between' },
    counter: { color: palette.muted, fontSize: 14, fontVariant: ['tabular-nums'] },
    field: { minHeight: 140, textAlignVertical: 'top' },
    heading: { color: palette.text, fontSize: 17, fontWeight: '600' },
    hint: { color: palette.muted, fontSize: 13 },
    text: { color: palette.text, fontSize: 15 },
  })
