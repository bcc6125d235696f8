import type { ParticipationStats } from '../services/records/profile'
import type { IconName } from '../ui/Glyph'

export interface StatTile {
  key: 'friends' | 'hosted' | 'punctuality' | 'shares'
  icon: IconName
  /** Picks the form of the label. */
  value: number
  /** In large type. */
  display: string
  sub?: { key: 'peopleCame' | 'punctualityOf' | 'punctualityNew'; value: number }
}

export function statTiles({
  friends,
  hosted,
  people_came,
  punctuality,
  shares,
}: ParticipationStats): StatTile[] {
  const { score = null, detected } = punctuality
  return [
    { key: 'friends', icon: 'people-outline', value: friends, display: String(friends) },
    {
      key: 'hosted',
      icon: 'flag-outline',
      value: hosted,
      display: String(hosted),
      sub: { key: 'peopleCame', value: people_came },
    },
    {
      key: 'punctuality',
      icon: 'time-outline',
      value: detected,
      display: score === null ? '–' : `${Math.round(score * 100)}%`,
      sub: score === null ? { key: 'punctualityNew', value: 0 } : { key: 'punctualityOf', value: detected },
    },
    { key: 'shares', icon: 'share-social-outline', value: shares, display: String(shares) },
  ]
}
