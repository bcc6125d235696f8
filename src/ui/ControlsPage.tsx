import { type ComponentType, type ReactNode, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSharedValue } from 'react-native-reanimated'
import {
  currentLanguage,
  ENABLED_LANGUAGES,
  isRTLLanguage,
  NATIVE_NAMES,
  setLanguagePreference,
  useTranslation,
} from '../i18n/i18n'
import { ActivityIcon } from './ActivityIcon'
import { ArrowScrollRow } from './ArrowScrollRow'
import { Avatar } from './Avatar'
import { type A11yPrefs, TEXT_SCALES, useAccessibility } from './accessibility'
import { ACTIVITIES, activityVisual } from './activityTypes'
import { Button } from './Button'
import { Card } from './Card'
import { Chip } from './Chip'
import { DictationButton } from './DictationButton'
import { insertTranscript } from './dictation'
import { EmptyState } from './EmptyState'
import { ErrorBanner } from './ErrorBanner'
import { FriendBadge } from './FriendBadge'
import { GlowIcon, type GlowTone } from './GlowIcon'
import type { MciName } from './Glyph'
import { IconButton } from './IconButton'
import { IconText, InlineIconText } from './IconText'
import { LoadErrorState } from './LoadErrorState'
import { showPopup } from './popups'
import { QrCode } from './QrCode'
import { RadioGroup } from './RadioGroup'
import { RemoveButton } from './RemoveButton'
import { RowButton } from './RowButton'
import { Screen } from './Screen'
import { SegmentTabs } from './SegmentTabs'
import { BottomSheet, Dialog } from './Sheet'
import { SheetRow } from './SheetRow'
import { SwipePager } from './SwipePager'
import { SwitchRow } from './SwitchRow'
import { Text } from './Text'
import { TextButton } from './TextButton'
import { TextField } from './TextField'
import { type Palette, spacing, THEME_IDS, useThemedStyles, useThemePreference } from './theme'
import { useCopied } from './useCopied'
import { useTwoTap } from './useTwoTap'
import { Wheel } from './Wheel'

const SWITCHES = [
  'highContrast',
  'screenReader',
  'reduceMotion',
  'enhancedFeedback',
  'showNavArrows',
  'largeTargets',
] as const satisfies (keyof A11yPrefs)[]

const PICTURE =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"%3E%3Cpath fill="teal" d="M0 0h2v2H0z"/%3E%3Cpath fill="gold" d="M0 2h2V0z"/%3E%3C/svg%3E'

const YEARS = Array.from({ length: 30 }, (_, index) => 2020 - index)

const nothing = () => undefined

function Row({ children }: { children: ReactNode }) {
  return <View style={layout.row}>{children}</View>
}

function Preferences() {
  const { t } = useTranslation()
  const { themeId, setThemeId } = useThemePreference()
  const { prefs, update } = useAccessibility()
  return (
    <>
      <Row>
        {THEME_IDS.map(id => (
          <Chip key={id} size="sm" label={id} selected={id === themeId} onPress={() => setThemeId(id)} />
        ))}
      </Row>
      <Row>
        {ENABLED_LANGUAGES.map(code => (
          <Chip
            key={code}
            label={NATIVE_NAMES[code]}
            selected={code === currentLanguage()}
            onPress={() => void setLanguagePreference(code)}
          />
        ))}
      </Row>
      <Row>
        {TEXT_SCALES.map(textScale => (
          <Chip
            key={textScale}
            size="sm"
            label={`${Math.round(textScale * 100)}%`}
            selected={textScale === prefs.textScale}
            onPress={() => update({ textScale })}
          />
        ))}
      </Row>
      {SWITCHES.map(name => (
        <SwitchRow
          key={name}
          label={t(`a11y.${name}.title`)}
          value={prefs[name]}
          onChange={on => update({ [name]: on })}
        />
      ))}
    </>
  )
}

function Texts() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <>
      <Text style={styles.text}>{t('a11y.preview')}</Text>
      <Text style={styles.muted}>{t('a11y.subtitle')}</Text>
      <Text style={styles.text}>Meet at the port, 18:30 🙂</Text>
      <Text style={styles.text}>נפגשים בנמל, 18:30 🙂</Text>
      <Row>
        <Text style={styles.danger}>danger</Text>
        <Text style={styles.warning}>warning</Text>
        <Text style={styles.success}>success</Text>
        <Text style={styles.live}>live</Text>
        <Text style={styles.primary}>primary</Text>
        <Text style={styles.accent}>accent</Text>
      </Row>
      <IconText icon="time-outline" style={styles.text}>
        {t('a11y.preview')}
      </IconText>
      <InlineIconText text={`👍 ${t('tabs.nearby')} 👎 ${t('tabs.activities')} 🤝`} style={styles.text} />
    </>
  )
}

function Buttons() {
  const { t } = useTranslation()
  return (
    <>
      {(['primary', 'secondary', 'danger', 'dangerOutline'] as const).map(variant => (
        <View key={variant} style={layout.column}>
          <Button variant={variant} label={t('common.continue')} onPress={nothing} />
          <Button variant={variant} label={t('sessions.allTitle')} icon="log-out-outline" onPress={nothing} />
          <Button variant={variant} label={t('common.save')} disabled onPress={nothing} />
        </View>
      ))}
    </>
  )
}

function TextButtons() {
  const { t } = useTranslation()
  return (
    <>
      <TextButton label={t('reschedule.later')} onPress={nothing} />
      <TextButton label={t('reschedule.later')} disabled onPress={nothing} />
    </>
  )
}

function Rows() {
  const { t } = useTranslation()
  return (
    <>
      <Card rows>
        <RowButton icon="settings-outline" label={t('headerMenu.settings')} href="/controls" />
        <RowButton
          icon="language-outline"
          label={t('settings.language')}
          value={`${t('language.system')} · English`}
          expanded={false}
          onPress={nothing}
        />
        <SwitchRow
          icon="finger-print-outline"
          label={t('appLock.switch')}
          hint={t('appLock.switchHint')}
          value
          onChange={nothing}
        />
        <RowButton icon="trash-outline" tone="danger" label={t('account.delete.start')} onPress={nothing} />
      </Card>
      <View>
        <SheetRow icon="people-outline" label={t('friendMenu.groups')} onPress={nothing} />
        <SheetRow danger icon="ban-outline" label={t('friendMenu.block')} onPress={nothing} />
      </View>
      <Card>
        <Text style={useThemedStyles(makeStyles).text}>{t('safetyTips.disclaimer')}</Text>
      </Card>
    </>
  )
}

function Empty() {
  const { t } = useTranslation()
  const add = { label: t('friendsMenu.addSection'), onPress: nothing }
  return (
    <>
      <EmptyState icon="people-outline" text={t('buddies.none')} action={add} />
      <EmptyState icon="ban-outline" text={t('blockedScreen.empty')} />
    </>
  )
}

function IconButtons() {
  const { t } = useTranslation()
  const tones = ['primary', 'live', 'danger', 'neutral'] as const
  return (
    <>
      {[false, true].map(filled => (
        <Row key={String(filled)}>
          {tones.map(tone => (
            <IconButton
              key={tone}
              icon="chatbubble-ellipses"
              label={`${t('tabs.friends')} ${tone}`}
              tone={tone}
              filled={filled}
              onPress={nothing}
            />
          ))}
          <IconButton icon="trash" label={t('common.back')} filled={filled} disabled onPress={nothing} />
        </Row>
      ))}
    </>
  )
}

function RemoveButtons() {
  const { t } = useTranslation()
  const label = t('interests.remove', { label: t('activities.coffee') })
  return (
    <Row>
      <RemoveButton label={label} onPress={nothing} />
      <RemoveButton label={label} size={20} onPress={nothing} />
    </Row>
  )
}

function GlowIcons() {
  const tones: GlowTone[] = ['brand', 'live', 'danger', 'neutral']
  return (
    <>
      {(['ring', 'filled', 'plain'] as const).map(variant => (
        <Row key={variant}>
          {(['xs', 'sm', 'md', 'lg'] as const).map((size, index) => (
            <GlowIcon key={size} name="sparkles" variant={variant} size={size} tone={tones[index]} />
          ))}
          <GlowIcon mci="handshake" variant={variant} glow={false} />
        </Row>
      ))}
      <Row>
        {[...ACTIVITIES, 'unknown'].map(type => (
          <ActivityIcon key={type} activityType={type} />
        ))}
        <ActivityIcon activityType="coffee" size={48} />
      </Row>
    </>
  )
}

function Chips() {
  const { t } = useTranslation()
  const [chosen, setChosen] = useState('coffee')
  return (
    <>
      {(['md', 'sm'] as const).map(size => (
        <Row key={size}>
          {(['coffee', 'dancing', 'community'] as const).map(type => (
            <Chip
              key={type}
              size={size}
              icon={activityVisual(type).icon as MciName}
              label={t(`activities.${type}`)}
              selected={type === chosen}
              onPress={() => setChosen(type)}
            />
          ))}
          <Chip size={size} label="2" selected={false} onPress={nothing} />
          <Chip size={size} label={t('tabs.friends')} selected={false} disabled onPress={nothing} />
          <Chip size={size} label={t('tabs.friends')} selected disabled onPress={nothing} />
        </Row>
      ))}
      <Chip label={t('a11y.preview')} selected={false} onPress={nothing} />
    </>
  )
}

function ScrollRow() {
  const { t } = useTranslation()
  return (
    <>
      <ArrowScrollRow contentContainerStyle={layout.items}>
        {ACTIVITIES.map(type => (
          <Chip key={type} label={t(`activities.${type}`)} selected={false} onPress={nothing} />
        ))}
      </ArrowScrollRow>
      <ArrowScrollRow contentContainerStyle={layout.items}>
        <Chip label={t('tabs.nearby')} selected onPress={nothing} />
      </ArrowScrollRow>
    </>
  )
}

function TabsAndPager() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const rtl = isRTLLanguage(currentLanguage())
  const tabs = [
    { key: 'upcoming', label: t('activitiesTab.tab_upcoming'), icon: 'calendar', count: 3 },
    { key: 'joined', label: t('activitiesTab.tab_joined'), icon: 'people', count: 0 },
    { key: 'history', label: t('activitiesTab.tab_history'), icon: 'time' },
  ] as const
  const [index, setIndex] = useState(0)
  const [alone, setAlone] = useState('joined')
  const position = useSharedValue(rtl ? tabs.length - 1 : 0)
  const pages = useMemo(
    () =>
      [2, 5, 8].map(rows => ({
        key: String(rows),
        content: (
          <View style={styles.page}>
            {ACTIVITIES.slice(0, rows).map(type => (
              <IconText key={type} mci={activityVisual(type).icon as MciName} style={styles.text}>
                {t(`activities.${type}`)}
              </IconText>
            ))}
          </View>
        ),
      })),
    [t, styles],
  )
  return (
    <>
      <SegmentTabs
        tabs={tabs}
        selected={tabs[index]!.key}
        onSelect={key => setIndex(tabs.findIndex(tab => tab.key === key))}
        rtl={rtl}
        position={position}
      />
      <SwipePager
        index={index}
        onIndexChange={setIndex}
        rtl={rtl}
        gap={spacing.md}
        position={position}
        pages={pages}
      />
      <SegmentTabs tabs={tabs.slice(0, 2)} selected={alone} onSelect={setAlone} rtl={rtl} />
    </>
  )
}

function People() {
  return (
    <>
      <Row>
        <Avatar name="Noa" uri={PICTURE} />
        <Avatar name="🦊 Fox" size={56} />
        <Avatar name="דנה" size={56} uri="data:image/png;base64,AAAA" />
        <Avatar size={32} />
      </Row>
      <Row>
        <FriendBadge isFriend />
        <FriendBadge isFriend={false} />
        <FriendBadge />
      </Row>
    </>
  )
}

function Fields() {
  const { t } = useTranslation()
  const [text, setText] = useState('')
  const [address, setAddress] = useState('noa@dev.test')
  return (
    <>
      <TextField
        label={t('improvementIdeas.label')}
        placeholder={t('improvementIdeas.placeholder')}
        value={text}
        onChangeText={setText}
        multiline
        numberOfLines={3}
      />
      <TextField label="ltr" ltr value={address} onChangeText={setAddress} />
      <TextField label="error" value={address} error={t('onboarding.signIn.emailInvalid')} />
      <TextField label={t('common.loading')} value={t('tabs.nearby')} editable={false} />
      <Row>
        <DictationButton onTranscript={said => setText(insertTranscript(text, said, 200))} />
        <DictationButton iconOnly onTranscript={setText} />
        <DictationButton iconOnly disabled onTranscript={setText} />
      </Row>
    </>
  )
}

function Choices() {
  const { t } = useTranslation()
  const [on, setOn] = useState(true)
  const [after, setAfter] = useState<'now' | 'm5'>('now')
  const lock = { label: t('appLock.switch'), icon: 'lock-closed-outline', onChange: setOn } as const
  return (
    <>
      <SwitchRow {...lock} value={on} hint={t('appLock.switchHint')} />
      <SwitchRow {...lock} value={!on} note={t('a11y.byDevice')} />
      <SwitchRow {...lock} value disabled note={t('appLock.unavailableDevice')} />
      <SwitchRow {...lock} value={false} disabled />
      <RadioGroup
        label={t('appLock.lockAfter')}
        options={[
          { value: 'now', label: t('appLock.after.now'), hint: t('appLock.lockAfterHint') },
          { value: 'm5', label: t('appLock.after.m5') },
        ]}
        value={after}
        onChange={setAfter}
      />
    </>
  )
}

function Wheels() {
  const { t } = useTranslation()
  const [year, setYear] = useState(2010)
  return (
    <Wheel
      label={t('birthDate.step.year')}
      values={YEARS}
      selected={year}
      format={String}
      onPick={setYear}
      style={layout.wheel}
    />
  )
}

function Messages() {
  const { t } = useTranslation()
  const action = { actionLabel: t('common.retry'), onAction: nothing }
  const message = t('errors.network_error')
  return (
    <>
      <ErrorBanner tone="info" message={t('a11y.subtitle')} {...action} />
      <ErrorBanner tone="success" message={t('a11y.subtitle')} />
      {(['error', 'info', 'success'] as const).map(tone => (
        <Button
          key={tone}
          variant="secondary"
          label={`Popup: ${tone}`}
          onPress={() => showPopup({ tone, message: `${message} (${tone})`, ...action })}
        />
      ))}
      <LoadErrorState message={message} onRetry={() => new Promise(done => setTimeout(done, 1000))} />
    </>
  )
}

function Windows() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [open, setOpen] = useState<'sheet' | 'long sheet' | 'dialog' | null>(null)
  const close = () => setOpen(null)
  const content = (
    <>
      <Text style={styles.text}>{t('sessions.allHint')}</Text>
      <TextField label={t('improvementIdeas.label')} />
      <Button label={t('common.save')} onPress={() => showPopup({ tone: 'success', message: 'Saved' })} />
      <Button variant="secondary" label={t('appLock.cancel')} onPress={close} />
    </>
  )
  return (
    <>
      {(['sheet', 'long sheet', 'dialog'] as const).map(kind => (
        <Button key={kind} variant="secondary" label={`Open: ${kind}`} onPress={() => setOpen(kind)} />
      ))}
      <BottomSheet visible={open === 'sheet'} onClose={close} title={t('sessions.allTitle')}>
        {content}
      </BottomSheet>
      <BottomSheet visible={open === 'long sheet'} onClose={close} title={t('activitiesTab.title')}>
        {ACTIVITIES.map(type => (
          <IconText key={type} mci={activityVisual(type).icon as MciName} style={styles.heading}>
            {t(`activities.${type}`)}
          </IconText>
        ))}
        {content}
      </BottomSheet>
      <Dialog visible={open === 'dialog'} onClose={close} title={t('sessions.allTitle')}>
        {content}
      </Dialog>
    </>
  )
}

function Presses() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [done, setDone] = useState(0)
  const { asked, press } = useTwoTap(() => setDone(done + 1))
  const { copied, copy } = useCopied()
  return (
    <>
      <Button
        label={asked ? t('sessions.signOutConfirm') : `${t('common.continue')} (${done})`}
        onPress={press}
      />
      {copy ? <Button variant="secondary" label="Copy" onPress={() => copy('Mevrando')} /> : null}
      {copied ? <Text style={styles.success}>Copied</Text> : null}
    </>
  )
}

const SECTIONS: Record<string, ComponentType> = {
  Preferences,
  Text: Texts,
  Button: Buttons,
  IconButton: IconButtons,
  RemoveButton: RemoveButtons,
  TextButton: TextButtons,
  'RowButton, SheetRow, Card': Rows,
  EmptyState: Empty,
  GlowIcon: GlowIcons,
  Chip: Chips,
  ArrowScrollRow: ScrollRow,
  SwipePager: TabsAndPager,
  Avatar: People,
  TextField: Fields,
  SwitchRow: Choices,
  Wheel: Wheels,
  Messages,
  Windows,
  Presses,
  QrCode: () => <QrCode value="https://mevrando.test/a/7KQ2M4XW9B" />,
}

/** `more`: what features draw, which these controls know nothing of. */
export function ControlsPage({ more }: { more?: Record<string, ComponentType> }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <Screen title="Controls" subtitle="Only development builds have this page." scroll>
      {Object.entries({ ...SECTIONS, ...more }).map(([name, Section], index) => (
        // what floats below a control lies over the next section
        <View key={name} role="region" aria-label={name} style={[layout.column, { zIndex: -index }]}>
          <Text role="heading" style={styles.heading}>
            {name}
          </Text>
          <Section />
        </View>
      ))}
    </Screen>
  )
}

const layout = StyleSheet.create({
  column: { gap: spacing.md },
  items: { gap: spacing.sm, paddingVertical: spacing.sm },
  row: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: spacing.md },
  wheel: { width: 80 },
})

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    accent: { color: palette.accent, fontSize: 15 },
    danger: { color: palette.danger, fontSize: 15 },
    heading: { color: palette.text, fontSize: 18, fontWeight: '700' },
    live: { color: palette.live, fontSize: 15 },
    muted: { color: palette.muted, fontSize: 15 },
    page: { backgroundColor: palette.surface, borderRadius: 12, gap: spacing.sm, padding: spacing.md },
    primary: { color: palette.primary, fontSize: 15 },
    success: { color: palette.success, fontSize: 15 },
    text: { color: palette.text, fontSize: 15 },
    warning: { color: palette.warning, fontSize: 15 },
  })
