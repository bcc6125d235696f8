import { useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { type BareKey, currentLanguage, useTranslation } from '../../i18n/i18n'
import { loadClipboard } from '../../platform/clipboard'
import { loadFileSystem } from '../../platform/files'
import { openUrl } from '../../platform/links'
import { loadSharing, shareText } from '../../platform/share'
import { activityQrApi, type ShareChannel } from '../../services/api'
import { smsShareOffered, useAppConfig } from '../../services/appConfig'
import { errorMessage } from '../../services/errorMessage'
import { activityTitle } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import { pressFeedback } from '../../ui/feedback'
import { Glyph, type IconName } from '../../ui/Glyph'
import { inAppDirection } from '../../ui/isolated'
import { BottomSheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { facebookShareUrl, shareImageUrl, smsUrl, whatsappUrl } from './shareLinks'
import { type SharedActivity, shareMessage, shareTime } from './shareMessage'
import { useActivityQr } from './useActivityQr'

export type { SharedActivity }

export interface ShareActivityModalProps {
  /** Null: closed. */
  activity: SharedActivity | null
  onClose(): void
  /** Closes this sheet and shows the activity's code. */
  onShowQr?(): void
}

export function ShareActivityModal({ activity, ...handlers }: ShareActivityModalProps) {
  return activity ? <ShareSheet key={activity.id} activity={activity} {...handlers} /> : null
}

interface ShareSheetProps extends ShareActivityModalProps {
  activity: SharedActivity
}

function ShareSheet({ activity, onClose, onShowQr }: ShareSheetProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { qr, error } = useActivityQr(activity.id)
  const [notice, setNotice] = useState('')
  const title = [activityTitle(t, activity), shareTime(t, activity.starts_at)].join(' · ')
  return (
    <BottomSheet
      visible
      title={t('share.title')}
      onClose={onClose}
      footer={<Button variant="secondary" label={t('share.close')} onPress={onClose} />}
    >
      <Text numberOfLines={2} style={styles.subtitle}>
        {inAppDirection(title)}
      </Text>
      {error ? (
        <Text role="alert" style={styles.error}>
          {errorMessage(t, error)}
        </Text>
      ) : null}
      {qr ? (
        <Channels activity={activity} url={qr.share_url} setNotice={setNotice} onShowQr={onShowQr} />
      ) : null}
      {qr || error ? null : <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />}
      {activity.visibility === 'public' ? null : <Text style={styles.note}>{t('share.privateNote')}</Text>}
      <Text aria-live="polite" style={[styles.notice, !notice && styles.silent]}>
        {notice}
      </Text>
      {qr ? (
        <Text selectable numberOfLines={1} style={styles.url}>
          {qr.share_url}
        </Text>
      ) : null}
    </BottomSheet>
  )
}

type Picture = 'card' | 'story'

interface Channel {
  name: ShareChannel
  icon: IconName
  label: BareKey
  share(): unknown
  picture?: Picture
}

interface ChannelsProps {
  activity: SharedActivity
  url: string
  /** Tells how it goes, until the next notice. */
  setNotice(text: string): void
  onShowQr?(): void
}

function Channels({ activity, url, setNotice, onShowQr }: ChannelsProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const hasSms = smsShareOffered(useAppConfig())
  const begin = useRuns()
  const [preparing, setPreparing] = useState<Picture | null>(null)
  const message = shareMessage(t, activity, url)

  const bySystem = () => shareText(message, t('share.title')).catch(() => undefined)
  const through = (address: string) => openUrl(address).catch(bySystem) // the app for it is missing

  async function copy(): Promise<void> {
    const clipboard = loadClipboard()
    if (!clipboard) return bySystem()
    await clipboard.write(url).then(
      () => setNotice(t('share.copied')),
      () => setNotice(t('errors.generic')),
    )
  }

  const sharePicture = useGuarded(async (kind: Picture) => {
    const files = loadFileSystem()
    if (!files) {
      await bySystem()
      setNotice('')
      return
    }
    const isHere = begin()
    setPreparing(kind)
    setNotice(t('share.preparing'))
    try {
      const address = shareImageUrl(url, kind, currentLanguage())
      const file = await files.download(address, {}, `mevra-${kind}-${activity.id}.png`)
      if (!isHere()) return // whoever has closed the sheet wants no other one
      const sharing = loadSharing()
      if (await sharing?.isAvailable()) await sharing?.share(file, 'image/png', t(`share.${kind}`))
      else await shareText(message, t('share.title'))
      setNotice(kind === 'story' ? t('share.storyHint') : '')
    } catch {
      if (isHere()) setNotice(t('share.imageFailed'))
    } finally {
      setPreparing(null)
    }
  })

  const channels: (Channel | false | undefined)[] = [
    { name: 'system', icon: 'share-social-outline', label: 'share.system', share: bySystem },
    {
      name: 'whatsapp',
      icon: 'logo-whatsapp',
      label: 'share.whatsapp',
      share: () => through(whatsappUrl(message)),
    },
    hasSms && {
      name: 'sms',
      icon: 'chatbubble-outline',
      label: 'share.sms',
      share: () => through(smsUrl(message)),
    },
    {
      name: 'facebook',
      icon: 'logo-facebook',
      label: 'share.facebook',
      share: () => through(facebookShareUrl(url)),
    },
    { name: 'copy_link', icon: 'link-outline', label: 'share.copy', share: copy },
    {
      name: 'invite_card',
      icon: 'image-outline',
      label: 'share.card',
      share: () => sharePicture.run('card'),
      picture: 'card',
    },
    {
      name: 'story',
      icon: 'logo-instagram',
      label: 'share.story',
      share: () => sharePicture.run('story'),
      picture: 'story',
    },
    onShowQr && { name: 'qr', icon: 'qr-code-outline', label: 'share.qr', share: onShowQr },
  ]
  return (
    <View style={styles.grid}>
      {channels.map(channel =>
        channel ? (
          <Tile
            key={channel.name}
            icon={channel.icon}
            label={t(channel.label)}
            busy={preparing !== null && channel.picture === preparing}
            disabled={preparing !== null && channel.picture !== preparing}
            onPress={() => {
              void activityQrApi.shareEvent(activity.id, channel.name)
              channel.share()
            }}
          />
        ) : null,
      )}
    </View>
  )
}

interface TileProps {
  icon: IconName
  label: string
  busy: boolean
  disabled: boolean
  onPress(): void
}

function Tile({ icon, label, busy, disabled, onPress }: TileProps) {
  const styles = useThemedStyles(makeStyles)
  const minWidth = 5.8 * styles.label.fontSize // the longest word, at every text size
  const palette = usePalette()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={busy}
      disabled={disabled}
      onPress={() => {
        pressFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.tile, { minWidth }, (pressed || disabled) && styles.dimmed]}
    >
      <View style={styles.icon}>
        {busy ? (
          <ActivityIndicator color={palette.primary} />
        ) : (
          <Glyph name={icon} size={24} color={palette.primary} />
        )}
      </View>
      <Text style={styles.label}>{label}</Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    dimmed: { opacity: 0.5 },
    error: { color: palette.text, fontSize: 15, textAlign: textStart },
    grid: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    icon: { alignItems: 'center', height: 28, justifyContent: 'center' },
    label: { color: palette.text, fontSize: 13, textAlign: 'center' },
    note: { color: palette.muted, fontSize: 13 },
    notice: { color: palette.text, fontSize: 14 },
    silent: { display: 'none' },
    subtitle: { color: palette.muted, fontSize: 15 },
    tile: {
      alignItems: 'center',
      backgroundColor: palette.glass,
      borderColor: palette.border,
      borderRadius: 12,
      borderWidth: 1,
      flexBasis: '22%',
      flexGrow: 1,
      gap: spacing.xs,
      justifyContent: 'center',
      minHeight: 76,
      paddingHorizontal: spacing.xs,
      paddingVertical: spacing.sm,
    },
    url: { color: palette.muted, fontSize: 13, textAlign: 'center', writingDirection: 'ltr' },
  })
