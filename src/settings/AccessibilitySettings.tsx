import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { type A11yPrefs, TEXT_SCALES, useAccessibility } from '../ui/accessibility'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { Chip } from '../ui/Chip'
import { actionFeedback } from '../ui/feedback'
import type { IconName } from '../ui/Glyph'
import { IconText } from '../ui/IconText'
import { Screen } from '../ui/Screen'
import { SwitchRow } from '../ui/SwitchRow'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'

const SWITCHES: { key: Exclude<keyof A11yPrefs, 'textScale'>; icon: IconName }[] = [
  { key: 'highContrast', icon: 'contrast-outline' },
  { key: 'screenReader', icon: 'ear-outline' },
  { key: 'reduceMotion', icon: 'pause-circle-outline' },
  { key: 'enhancedFeedback', icon: 'pulse-outline' },
  { key: 'showNavArrows', icon: 'swap-horizontal-outline' },
  { key: 'largeTargets', icon: 'hand-left-outline' },
]

export function AccessibilitySettings() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { prefs, effective, update } = useAccessibility()
  return (
    <Screen scroll subtitle={t('a11y.subtitle')}>
      <Card>
        <IconText role="heading" icon="text-outline" style={styles.heading}>
          {t('a11y.textSize')}
        </IconText>
        <View role="radiogroup" aria-label={t('a11y.textSize')} style={styles.scales}>
          {TEXT_SCALES.map(scale => {
            const pct = Math.round(scale * 100)
            return (
              <Chip
                key={scale}
                size="lg"
                label={`${pct}%`}
                accessibilityLabel={t('a11y.textSizeOption', { pct })}
                selected={prefs.textScale === scale}
                onPress={() => update({ textScale: scale })}
              />
            )
          })}
        </View>
        <Text style={styles.preview}>{t('a11y.preview')}</Text>
      </Card>
      <Card rows>
        {SWITCHES.map(({ key, icon }) => {
          const byDevice = effective[key] && !prefs[key]
          return (
            <SwitchRow
              key={key}
              icon={icon}
              label={t(`a11y.${key}.title`)}
              hint={t(`a11y.${key}.hint`)}
              note={byDevice ? t('a11y.byDevice') : undefined}
              value={effective[key]}
              onChange={() => update({ [key]: !prefs[key] })} // a press keeps on what the phone had turned on
            />
          )
        })}
      </Card>
      {prefs.enhancedFeedback ? (
        <Button variant="secondary" label={t('a11y.tryFeedback')} onPress={actionFeedback} />
      ) : null}
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    heading: { color: palette.text, fontSize: 17, fontWeight: '600' },
    preview: { color: palette.text, fontSize: 15 },
    scales: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  })
