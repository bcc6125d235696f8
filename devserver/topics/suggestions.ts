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
