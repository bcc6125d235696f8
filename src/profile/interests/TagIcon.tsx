import type { ActivityType } from '../../services/records/common'
import type { TagKind } from '../../services/records/profile'
import { activityVisual } from '../../ui/activityTypes'
import { Glyph, type MciName } from '../../ui/Glyph'
import { usePalette } from '../../ui/theme'

/** For a tag without an activity type. */
export const TAG_FALLBACK_GLYPH: Record<TagKind, MciName> = {
  activity: 'star-four-points-outline',
  topic_love: 'chat-processing-outline',
  topic_avoid: 'cancel',
}

export interface TagIconProps {
  activityType?: ActivityType | null
  fallback: MciName
  size?: number
  color?: string
}

export function TagIcon({ activityType, fallback, size = 16, color }: TagIconProps) {
  const palette = usePalette()
  return activityType ? (
    <Glyph mci={activityVisual(activityType).icon as MciName} size={size} color={color ?? palette.primary} />
  ) : (
    <Glyph mci={fallback} size={size} color={color ?? palette.accent} />
  )
}
