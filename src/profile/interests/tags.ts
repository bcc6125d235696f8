import { randomUuid } from '../../platform/crypto'
import { INTEREST_LABEL_MAX, type Interest, MAX_INTERESTS } from '../../services/records/profile'
import type { KnownActivity } from '../../ui/activityTypes'

/** A tag in a list. Its id is the server's or, until the tag is saved, one of `newTagId`. */
export type InterestTag = Interest

/** A tag offered for adding. */
export type TagSuggestion = Interest

/** The names under which each activity type is recognised in a label, in the order of the catalogue. */
export type ActivityTitles = readonly { activity: KnownActivity; titles: readonly string[] }[]

/** In code points. */
export const TEXT_LIMITS = { first_name: 12, last_name: 12 } as const

const NOT_ALLOWED = /[^\p{L}\p{M}\p{Nd} .,\-'׳״]/gu
const SEPARATOR = /[,،;\n]|\s+(?:and|or|או)\s+|\s+ו(?=[א-ת])/iu

/**
 * What a name or a tag may hold. It doesn't trim, so that a space at the end stays while the user goes on to the
 * next word.
 */
export function filterText(text: string, max?: number): string {
  const clean = text.replace(/\s/g, ' ').replace(NOT_ALLOWED, '').replace(/ {2,}/g, ' ')
  return max === undefined ? clean : cut(clean, max)
}

/** Fits a name from elsewhere, such as a Google account, into a name field. */
export function fitName(text: string | null | undefined, max: number): string {
  return cut(filterText(text ?? '').trim(), max).trim()
}

function cut(text: string, codePoints: number): string {
  return [...text].slice(0, codePoints).join('')
}

/** "running, coffee and salsa." is three labels. */
export function splitActivities(text: string): string[] {
  return text
    .split(SEPARATOR)
    .map(piece =>
      piece
        .replace(/\s+/g, ' ')
        .trim()
        .replace(/[.!?]+$/, ''),
    )
    .filter(piece => piece !== '')
    .map(piece => piece.slice(0, INTEREST_LABEL_MAX).replace(/[\uD800-\uDBFF]$/, '')) // no half character
}

/** The activity type that a label names: "Salsa night" is dancing. */
export function matchActivity(label: string, titles: ActivityTitles): KnownActivity | null {
  const text = label.toLocaleLowerCase()
  const words = text.split(/\s+/)
  const named = (name: string) =>
    name !== '' && (name === text || words.includes(name) || (name.includes(' ') && text.includes(name)))

  const match = titles.find(entry =>
    entry.titles.some(title =>
      title
        .toLocaleLowerCase()
        .split('/')
        .some(name => named(name.trim())),
    ),
  )
  return match?.activity ?? null
}

/** Only has to be unique while the app runs: the server gives a saved tag its own. */
function newTagId(): string {
  return randomUuid()
}

/** Without repeated labels, the first one staying, and with an id of its own for each tag. */
export function uniqueTags(tags: readonly InterestTag[]): InterestTag[] {
  const labels = new Set<string>()
  const ids = new Set<string>()
  const unique: InterestTag[] = []
  for (const tag of tags) {
    const label = tag.label.toLocaleLowerCase()
    if (labels.has(label)) continue
    const kept = tag.id && !ids.has(tag.id) ? tag : { ...tag, id: newTagId() }
    labels.add(label)
    ids.add(kept.id)
    unique.push(kept)
  }
  return unique
}

/** Stops at a full list; labels that are already there are left out. */
export function addTags(
  tags: readonly InterestTag[],
  labels: readonly string[],
  titles: ActivityTitles,
): InterestTag[] {
  const list = uniqueTags(tags)
  const present = new Set(list.map(tag => tag.label.toLocaleLowerCase()))
  for (const label of labels) {
    if (list.length >= MAX_INTERESTS) break
    const key = label.toLocaleLowerCase()
    if (present.has(key)) continue
    present.add(key)
    list.push({ id: newTagId(), label, activity_type: matchActivity(label, titles) })
  }
  return list
}

/** A suggestion taken into the list. */
export function addSuggestion(tags: readonly InterestTag[], suggestion: TagSuggestion): InterestTag[] {
  const { label, activity_type } = suggestion
  return uniqueTags([...tags, { id: newTagId(), label, activity_type }])
}

export function tagsFromServer(records: readonly Interest[]): InterestTag[] {
  return uniqueTags(records.map(({ id, label, activity_type }) => ({ id, label, activity_type })))
}

/** Whether there is nothing to save: order and letter case count, the rest follows from the labels. */
export function sameTags(a: readonly InterestTag[], b: readonly InterestTag[]): boolean {
  return a.length === b.length && a.every((tag, i) => tag.label === b[i]?.label)
}

/** A newer list with what the user has made of an older one: taken out what they took out, added what they added. */
export function withTagEdits(
  edited: readonly InterestTag[],
  older: readonly InterestTag[],
  newer: readonly InterestTag[],
): InterestTag[] {
  const isIn = (tags: readonly InterestTag[], { label }: InterestTag) => tags.some(tag => tag.label === label)
  const left = newer.filter(tag => isIn(edited, tag) || !isIn(older, tag))
  return uniqueTags([...left, ...edited.filter(tag => !isIn(older, tag))])
}

/** Leaves out what the list already holds, by label or by activity type; a full list wants nothing more. */
export function visibleSuggestions(
  suggestions: readonly TagSuggestion[],
  current: readonly InterestTag[],
  max: number,
): TagSuggestion[] {
  return current.length >= max ? [] : withoutRepeats(suggestions, current)
}

/** The leading ones first; of two that mean the same, the earlier one stays. */
export function mergeSuggestions(
  leading: readonly TagSuggestion[],
  fetched: readonly TagSuggestion[],
): TagSuggestion[] {
  const merged: TagSuggestion[] = []
  for (const suggestion of [...leading, ...fetched]) {
    merged.push(...withoutRepeats([suggestion], merged))
  }
  return merged
}

function withoutRepeats(suggestions: readonly TagSuggestion[], present: readonly InterestTag[]) {
  const labels = new Set(present.map(tag => trimmedKey(tag.label)))
  const types = new Set(present.map(tag => tag.activity_type).filter(Boolean))
  return suggestions.filter(
    ({ label, activity_type }) =>
      !labels.has(trimmedKey(label)) && !(activity_type && types.has(activity_type)),
  )
}

function trimmedKey(label: string): string {
  return label.trim().toLocaleLowerCase()
}
