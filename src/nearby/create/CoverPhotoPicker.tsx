import { Pressable, StyleSheet, View } from 'react-native'
import type { PickedMedia } from '../../chat/media/MediaCaptureSheet'
import { textIfKnown, useTranslation } from '../../i18n/i18n'
import { RemoteImage } from '../../platform/remote'
import { Button } from '../../ui/Button'
import { showError } from '../../ui/popups'
import { spacing } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { discardCover, pickCoverPhoto } from './cover'
import type { FormStore } from './createForm'

export interface CoverPhotoPickerProps {
  value: PickedMedia | null
  onChange(cover: PickedMedia | null): void
  disabled: boolean
  onError(text: string): void
}

export function CoverPhotoPicker({ value, onChange, disabled, onError }: CoverPhotoPickerProps) {
  const { t } = useTranslation()
  const put = (cover: PickedMedia | null) => {
    if (value) discardCover(value)
    onChange(cover)
  }
  const choose = useGuarded(async (source: 'library' | 'camera') => {
    const result = await pickCoverPhoto(source)
    if (result.status === 'picked') put(result.media)
    if (result.status === 'refused') {
      onError(textIfKnown(`chat.media.errors.${result.reason}`) ?? t('chat.media.errors.generic'))
    }
  })
  const isOff = disabled || choose.busy
  const label = t(value ? 'avatar.change' : 'avatar.choose')
  return (
    <View style={styles.picker}>
      {value ? (
        <Pressable
          role="button"
          aria-label={label}
          disabled={isOff}
          onPress={() => void choose.run('library')}
        >
          <RemoteImage source={value} fit="cover" label={t('create.cover.a11y')} style={styles.photo} />
        </Pressable>
      ) : null}
      <View style={styles.actions}>
        <Button
          variant="secondary"
          icon="images-outline"
          label={label}
          disabled={isOff}
          onPress={() => void choose.run('library')}
        />
        <Button
          variant="secondary"
          icon="camera-outline"
          label={t('avatar.takePhoto')}
          disabled={isOff}
          onPress={() => void choose.run('camera')}
        />
        {value ? (
          <Button
            variant="secondary"
            icon="trash-outline"
            label={t('create.cover.remove')}
            disabled={isOff}
            onPress={() => put(null)}
          />
        ) : null}
      </View>
    </View>
  )
}

export function CoverSection({ form, disabled }: { form: FormStore; disabled: boolean }) {
  const cover = form.use(({ cover }) => cover)
  return (
    <CoverPhotoPicker
      value={cover}
      onChange={cover => form.change({ cover })}
      disabled={disabled}
      onError={showError}
    />
  )
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  photo: { aspectRatio: 16 / 9, borderRadius: 12, width: '100%' },
  picker: { gap: spacing.sm },
})
