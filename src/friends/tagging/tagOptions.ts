import type { Id } from '../../services/records/common'
import type { FriendGroup } from '../../services/records/friends'
import type { MciName } from '../../ui/Glyph'

/** Groups that most people want, offered before anybody has made one. */
export const PRESET_GROUPS = ['close', 'coffee', 'hiking', 'sports', 'work', 'family'] as const
export type PresetGroup = (typeof PRESET_GROUPS)[number]

const PRESET_ICON = {
  close: 'heart-outline',
  coffee: 'coffee',
  hiking: 'hiking',
  sports: 'soccer',
  work: 'briefcase-outline',
  family: 'home-heart',
} as const satisfies Record<PresetGroup, MciName>

export interface TagOption {
  /** The same before and after the group has been made. */
  key: string
  name: string
  icon: MciName | null
  /** Null: a preset that would have to be made. */
  group: FriendGroup | null
}

const folded = (name: string) => name.trim().toLocaleLowerCase()

export function tagOptions(groups: readonly FriendGroup[], names: Record<PresetGroup, string>): TagOption[] {
  const presets = PRESET_GROUPS.map(preset => {
    const group = groups.find(({ name }) => folded(name) === folded(names[preset])) ?? null
    return { key: `preset:${preset}`, name: group?.name ?? names[preset], icon: PRESET_ICON[preset], group }
  })
  const others = groups.filter(group => !presets.some(preset => preset.group === group))
  return [...presets, ...others.map(group => ({ key: group.id, name: group.name, icon: null, group }))]
}

export interface TaggingPlan {
  /** Names of new groups. */
  create: string[]
  add: Id[]
  remove: Id[]
}

/** What makes the friend a member of just the picked groups. */
export function taggingPlan(
  options: readonly TagOption[],
  picked: readonly string[],
  friendId: Id,
): TaggingPlan {
  const plan: TaggingPlan = { create: [], add: [], remove: [] }
  for (const { key, name, group } of options) {
    const isWanted = picked.includes(key)
    if (!group) {
      if (isWanted) plan.create.push(name)
    } else if (isWanted !== group.member_ids.includes(friendId)) {
      plan[isWanted ? 'add' : 'remove'].push(group.id)
    }
  }
  return plan
}
