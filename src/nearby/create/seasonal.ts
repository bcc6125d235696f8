import { t, textIfKnown } from '../../i18n/i18n'
import type { SeasonalSuggestions } from '../../services/records/activities'
import type { ActivityType } from '../../services/records/common'
import { isKnownActivity, type KnownActivity } from '../../ui/activityTypes'
import type { SettingFilter } from '../kinds/ideas'
import { DETAILS_MAX } from './createForm'

export type SeasonalPreset = SeasonalSuggestions['presets'][number]

const CONDITION_EMOJI: Record<string, string> = {
  clear: '☀️',
  cloudy: '☁️',
  fog: '🌫️',
  rain: '🌧️',
  storm: '⛈️',
  snow: '❄️',
}

export function conditionEmoji(condition: string, daylight: string | undefined): string | undefined {
  return condition === 'clear' && daylight === 'night' ? '🌙' : CONDITION_EMOJI[condition]
}

export function formatTemperature(celsius: number): string {
  return `${Math.round(celsius)}°`
}

/** Null without a weather that this version can name. */
export function weatherLine({
  weather,
  daylight,
}: Pick<SeasonalSuggestions, 'weather' | 'daylight'>): string | null {
  const emoji = weather && conditionEmoji(weather.condition, daylight)
  const condition = weather && textIfKnown(`seasonal.conditions.${weather.condition}`)
  if (!emoji || !condition || !Number.isFinite(weather.temperature_c)) return null
  return t('seasonal.titleWithWeather', {
    emoji,
    temperature: formatTemperature(weather.temperature_c),
    condition,
  })
}

export function presetsForSetting(
  presets: readonly SeasonalPreset[],
  setting: SettingFilter | null,
): SeasonalPreset[] {
  if (setting === null) return []
  const location = setting === 'indoor' ? 'INDOOR' : 'OUTDOOR'
  return presets.filter(preset => preset.location === location)
}

/** What a preset puts into the form. Without an activity that is known, the chosen one stays. */
export function suggestionDraft({ activity_type, description }: SeasonalPreset): {
  activity: KnownActivity | null
  description: string
} {
  const half = /[\uD800-\uDBFF]$/ // of an emoji
  return {
    activity: isKnownActivity(activity_type) ? activity_type : null,
    description: description.trim().slice(0, DETAILS_MAX).replace(half, ''),
  }
}

export function isSuggestionApplied(
  { activity_type, description }: SeasonalPreset,
  type: ActivityType | null,
  details: string,
): boolean {
  return type === activity_type && details.trim() === description.trim()
}
