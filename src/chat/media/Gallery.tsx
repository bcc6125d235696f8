import { memo, type ReactNode } from 'react'
import {
  ActivityIndicator,
  FlatList,
  type ListRenderItem,
  Pressable,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native'
import Animated, { FadeIn } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { t, useTranslation } from '../../i18n/i18n'
import { openAppSettings } from '../../platform/links'
import type { Kind, LibraryAsset } from '../../platform/mediaLibrary'
import { RemoteImage } from '../../platform/remote'
import { useReducedMotion } from '../../ui/accessibility'
import { Button } from '../../ui/Button'
import { tapFeedback } from '../../ui/feedback'
import { Glyph } from '../../ui/Glyph'
import { IconButton } from '../../ui/IconButton'
import { useSides } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { LengthBadge } from './LengthBadge'
import type { CaptureMode } from './MediaCaptureSheet'
import { clipLength } from './mediaRules'
import type { PickedAsset } from './pickedMedia'
import { assetFrom, type GalleryAccess, isOpen, useGallery } from './useGallery'

const COLUMNS = 3
const GAP = 2
const FADE_MS = 260

const KINDS: Record<CaptureMode, Kind[]> = { chat: ['photo', 'video'], cover: ['photo'] }

export interface GalleryProps {
  mode: CaptureMode
  onClose(): void
  /** Opens the system's own picker. */
  onAllPhotos(): void
  onPick(load: () => Promise<PickedAsset>): void
}

export function Gallery({ mode, onClose, onAllPhotos, onPick }: GalleryProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const still = useReducedMotion()
  const insets = useSafeAreaInsets()
  const { start, end } = useSides()
  const width = useWindowDimensions().width - start - end
  const side = Math.floor((width - GAP * (COLUMNS - 1)) / COLUMNS)
  const gallery = useGallery(KINDS[mode])
  const renderItem: ListRenderItem<LibraryAsset> = ({ item }) => (
    <AssetTile asset={item} side={side} onPress={() => onPick(() => assetFrom(item))} />
  )
  return (
    <Animated.View
      entering={still ? undefined : FadeIn.duration(FADE_MS)}
      style={[styles.screen, { paddingEnd: end, paddingStart: start, paddingTop: insets.top }]}
    >
      <View style={styles.header}>
        <IconButton icon="close" tone="neutral" label={t('capture.close')} onPress={onClose} />
        <Text role="heading" aria-level="1" style={styles.title}>
          {t(mode === 'chat' ? 'capture.titleChat' : 'capture.titlePhoto')}
        </Text>
        <View style={styles.all}>
          <TextButton label={t('capture.allPhotos')} onPress={onAllPhotos} />
        </View>
      </View>
      {gallery.access === 'some' ? (
        <Pressable
          role="button"
          aria-label={t('capture.limited')}
          onPress={() => void gallery.chooseMore()}
          style={styles.limited}
        >
          <Text style={styles.limitedText}>{t('capture.limited')}</Text>
        </Pressable>
      ) : null}
      {isOpen(gallery.access) && gallery.assets ? (
        <FlatList
          data={gallery.assets}
          keyExtractor={asset => asset.id}
          renderItem={renderItem}
          numColumns={COLUMNS}
          columnWrapperStyle={styles.line}
          contentContainerStyle={{ gap: GAP, paddingBottom: insets.bottom }}
          initialNumToRender={8}
          windowSize={7}
          removeClippedSubviews
          onEndReached={gallery.loadMore}
          onEndReachedThreshold={0.6}
          ListEmptyComponent={<Text style={styles.empty}>{t('capture.empty')}</Text>}
        />
      ) : (
        <Closed access={gallery.access} onAllow={gallery.allow} onAllPhotos={onAllPhotos} />
      )}
    </Animated.View>
  )
}

interface ClosedProps {
  access: GalleryAccess
  onAllow(): void
  onAllPhotos(): void
}

function Closed({ access, onAllow, onAllPhotos }: ClosedProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  if (access === 'loading' || isOpen(access)) {
    return (
      <ActivityIndicator style={styles.waiting} color={palette.primary} aria-label={t('common.loading')} />
    )
  }
  let change: ReactNode = null
  if (access === 'denied') change = <Button label={t('capture.allow')} onPress={onAllow} />
  if (access === 'blocked') {
    const open = () => void openAppSettings().catch(() => undefined)
    change = <Button label={t('capture.openSettings')} onPress={open} />
  }
  return (
    <ScrollView contentContainerStyle={styles.card}>
      <Glyph name="images-outline" size={40} color={palette.primary} />
      <Text role="heading" style={styles.cardTitle}>
        {t('capture.accessTitle')}
      </Text>
      <Text style={styles.hint}>
        {t(access === 'blocked' ? 'capture.accessDenied' : 'capture.accessHint')}
      </Text>
      {change}
      <Button variant="secondary" label={t('capture.allPhotos')} onPress={onAllPhotos} />
    </ScrollView>
  )
}

interface AssetTileProps {
  asset: LibraryAsset
  side: number
  onPress(): void
}

const AssetTile = memo(function AssetTile({ asset, side, onPress }: AssetTileProps) {
  const styles = useThemedStyles(makeStyles)
  const length = asset.kind === 'video' ? clipLength(asset.durationMs) : null
  return (
    <Pressable
      role="button"
      aria-label={length ? t('chat.media.a11yVideo', { length }) : t('chat.media.a11yPhoto')}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.tile, { height: side, width: side }, pressed && styles.pressed]}
    >
      <RemoteImage
        source={{ uri: asset.thumbnail }}
        fit="cover"
        fadeMs={150}
        style={StyleSheet.absoluteFill}
      />
      {length ? <LengthBadge icon="videocam" length={length} style={styles.corner} /> : null}
    </Pressable>
  )
}, isSameTile)

/** The list makes a new function for each drawing, which always does the same for the same picture. */
function isSameTile(before: AssetTileProps, after: AssetTileProps): boolean {
  return before.asset === after.asset && before.side === after.side
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    all: { marginStart: 'auto' },
    card: { alignItems: 'center', gap: spacing.md, padding: spacing.xl },
    cardTitle: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
    corner: { bottom: spacing.xs, end: spacing.xs },
    empty: { color: palette.muted, fontSize: 16, padding: spacing.xl, textAlign: 'center' },
    header: {
      alignItems: 'center',
      flexDirection: 'row',
      flexWrap: 'wrap',
      gap: spacing.sm,
      padding: spacing.sm,
    },
    hint: { color: palette.muted, fontSize: 16, lineHeight: 23, maxWidth: 420, textAlign: 'center' },
    limited: { backgroundColor: palette.surface, padding: spacing.md },
    limitedText: { color: palette.primary, fontSize: 14 },
    line: { gap: GAP },
    pressed: { opacity: 0.7, transform: [{ scale: 0.96 }] },
    screen: { backgroundColor: palette.background, flex: 1 },
    tile: { backgroundColor: palette.surface, overflow: 'hidden' },
    title: {
      color: palette.text,
      flexBasis: 160, // with less than that the button stands below
      flexGrow: 1,
      flexShrink: 1,
      fontSize: 18,
      fontWeight: '700',
    },
    waiting: { flex: 1 },
  })
