/*
 * Holds ready-made texts in English and Hebrew: tags to start a profile with, and activity ideas
 * to offer. The tags are exported with both languages side by side, while the ideas leave only
 * through presetsIn, which picks one language and gives them the shape the app expects.
 */
import type { SeasonalSuggestions } from '../../src/services/records/activities'
import type { ActivityType } from '../../src/services/records/common'
import type { TagKind } from '../../src/services/records/profile'

/** Tags to start with: the activity type that goes with it, in English and in Hebrew. */
export const SUGGESTIONS: Record<TagKind, [ActivityType | null, en: string, he: string][]> = {
  activity: [
    ['coffee', 'Coffee', 'קפה'],
    ['walk', 'Walks', 'הליכות'],
    ['running', 'Running', 'ריצה'],
    ['beach', 'The beach', 'ים'],
    ['games', 'Board games', 'משחקי קופסה'],
    ['food', 'Eating out', 'מסעדות'],
    ['hike', 'Hikes', 'טיולים'],
    ['concert', 'Live music', 'הופעות'],
    ['study', 'Studying together', 'לימודים ביחד'],
    ['dancing', 'Dancing', 'ריקודים'],
    [null, 'Photography', 'צילום'],
    [null, 'Climbing', 'טיפוס'],
  ],
  topic_love: [
    [null, 'Travel', 'טיולים בעולם'],
    [null, 'Music', 'מוזיקה'],
    [null, 'Books', 'ספרים'],
    [null, 'Films and series', 'סרטים וסדרות'],
    [null, 'Cooking', 'בישול'],
    [null, 'Science', 'מדע'],
    [null, 'Animals', 'בעלי חיים'],
  ],
  topic_avoid: [
    [null, 'Politics', 'פוליטיקה'],
    [null, 'Religion', 'דת'],
    [null, 'Work', 'עבודה'],
    [null, 'Dating', 'דייטים'],
    [null, 'Money', 'כסף'],
  ],
}

type Preset = SeasonalSuggestions['presets'][number]
/**
 * The order counts, since presetsIn takes the two apart by position.
 */
type Wording = [label: string, description: string]

/**
 * Both wordings are required for each preset, so one without its Hebrew does not compile. The id
 * is the same in either language.
 */
const PRESETS: (Pick<Preset, 'id' | 'activity_type' | 'location'> & { en: Wording; he: Wording })[] = [
  {
    id: 'warm_drink',
    activity_type: 'hot_chocolate',
    location: 'INDOOR',
    en: ['Something warm', 'Hot chocolate by the window, until the rain stops.'],
    he: ['משהו חם', 'שוקו חם ליד החלון, עד שהגשם ייפסק.'],
  },
  {
    id: 'board_games',
    activity_type: 'games',
    location: 'INDOOR',
    en: ['Board games', 'A table, three games and whoever likes to win.'],
    he: ['משחקי קופסה', 'שולחן, שלושה משחקים ומי שאוהב לנצח.'],
  },
  {
    id: 'sunset_walk',
    activity_type: 'walk',
    location: 'OUTDOOR',
    en: ['Sunset walk', 'Along the sea while the sun goes down.'],
    he: ['הליכה בשקיעה', 'לאורך הים, בזמן שהשמש שוקעת.'],
  },
  {
    id: 'picnic',
    activity_type: 'food',
    location: 'OUTDOOR',
    en: ['Picnic', 'A blanket in the park. Everybody brings one thing.'],
    he: ['פיקניק', 'שמיכה בפארק, וכל אחד מביא משהו אחד.'],
  },
]

export function presetsIn(language: string | undefined): Preset[] {
  // Taking en and he out first keeps both wordings out of the reply; the rest holds id,
  // activity_type and location.
  return PRESETS.map(({ en, he, ...preset }) => {
    // Only exactly he gives Hebrew. Anything else, such as fr, he-IL or undefined, falls back to
    // English.
    const [label, description] = language === 'he' ? he : en
    return { ...preset, label, description }
  })
}
