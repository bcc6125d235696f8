import { Glyph } from '../../ui/Glyph'
import { usePalette } from '../../ui/theme'

/** In place of a photo or video that can't be loaded. */
export function MissingImage() {
  return <Glyph mci="image-off-outline" size={32} color={usePalette().muted} />
}
