import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { MediaCaptureSheet } from '../../chat/media/MediaCaptureSheet'
import { discardTemp, type MediaPickResult, type PickedMedia } from '../../chat/media/pickedMedia'
import { useTranslation } from '../../i18n/i18n'
import { RemoteImage } from '../../platform/remote'
import { Button } from '../../ui/Button'
import { showError } from '../../ui/popups'
import { useOff } from '../../ui/sentForm'
import { spacing } from '../../ui/theme'
import type { FormStore } from './createForm'

export interface CoverPhotoPickerProps {
  value: PickedMedia | null
  onChange(cover: PickedMedia | null): void
  onError(text: string): void
}

export function CoverPhotoPicker({ value, onChange, onError }: CoverPhotoPickerProps) {
  const { t } = useTranslation()
  const { disabled } = useOff()
  const [isChoosing, setChoosing] = useState(false)
  const choose = () => setChoosing(true)
  const put = (cover: PickedMedia | null) => {
    if (value) discardTemp(value)
    onChange(cover)
  }
  const chosen = (result: MediaPickResult) => {
    if (result.status === 'refused') onError(t(`chat.media.errors.${result.reason}`))
    if (result.status !== 'picked') return
    setChoosing(false)
    put(result.media)
  }
  const label = t(value ? 'avatar.change' : 'avatar.choose')
  return (
    <View style={styles.picker}>
      {value ? (
        <Pressable role="button" aria-label={label} disabled={disabled} onPress={choose}>
          <RemoteImage source={value} fit="cover" label={t('create.cover.a11y')} style={styles.photo} />
        </Pressable>
      ) : null}
      <View style={styles.actions}>
        <Button variant="secondary" icon="camera-outline" label={label} onPress={choose} />
        {value ? (
          <Button
            variant="secondary"
            icon="trash-outline"
            label={t('create.cover.remove')}
            onPress={() => put(null)}
          />
        ) : null}
      </View>
      <MediaCaptureSheet
        visible={isChoosing}
        mode="cover"
        onClose={() => setChoosing(false)}
        onResult={chosen}
      />
    </View>
  )
}

export function CoverSection({ form }: { form: FormStore }) {
  const cover = form.use(({ cover }) => cover)
  return <CoverPhotoPicker value={cover} onChange={cover => form.change({ cover })} onError={showError} />
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  photo: { aspectRatio: 16 / 9, borderRadius: 12, width: '100%' },
  picker: { gap: spacing.sm },
})
