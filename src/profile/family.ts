import { randomUuid } from '../platform/crypto'
import type { Child, MaritalStatus } from '../services/records/profile'

/** As they are shown. */
export const MARITAL_STATUSES = [
  'single',
  'married',
  'divorced',
  'widowed',
] as const satisfies MaritalStatus[]
export const MAX_CHILDREN = 5
const CHILD_MAX_AGE = 18

/** A child as it is sent. */
export type ChildInput = Pick<Child, 'age'>

/** A row while it is edited; its id only tells it from the others. */
export interface ChildDraft {
  id: string
  ageText: string
}

export function childrenAllowed(status: MaritalStatus | null): boolean {
  return status !== null && status !== 'single'
}

export function newChild(): ChildDraft {
  return { id: randomUuid(), ageText: '' }
}

export function parseChildAge(text: string): number | null {
  const age = /^\d{1,2}$/.test(text.trim()) ? Number(text) : null
  return age === null || age > CHILD_MAX_AGE ? null : age
}

/** Null while an age is missing or wrong. */
export function childInputs(rows: readonly ChildDraft[]): ChildInput[] | null {
  const ages = rows.map(row => parseChildAge(row.ageText))
  return ages.includes(null) ? null : ages.map(age => ({ age: age! }))
}

export function childDraftsFromServer(children: readonly Child[]): ChildDraft[] {
  return children.map(({ id, age }) => ({ id, ageText: String(age) }))
}

export function childInputsFromServer(children: readonly Child[]): ChildInput[] {
  return children.map(({ age }) => ({ age }))
}

/** The order counts. */
export function sameChildren(a: readonly ChildInput[], b: readonly ChildInput[]): boolean {
  return a.length === b.length && a.every(({ age }, i) => age === b[i]?.age)
}
