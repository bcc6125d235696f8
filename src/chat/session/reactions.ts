import type { MessageReaction } from '../../services/records/chat'
import type { Id } from '../../services/records/common'

export const QUICK_REACTIONS = ['👍', '❤️', '😂', '😮', '😢', '🔥', '🎉', '🙏'] as const

export function myReactionOf(reactions: readonly MessageReaction[] | undefined, userId: Id): string | null {
  return reactions?.find(({ user_ids }) => user_ids.includes(userId))?.emoji ?? null
}

/** Everybody has one reaction to a message at most; null takes it back. */
export function applyReaction(
  reactions: readonly MessageReaction[] | undefined,
  userId: Id,
  emoji: string | null,
): MessageReaction[] {
  const others = (reactions ?? [])
    .map(reaction => ({ ...reaction, user_ids: reaction.user_ids.filter(id => id !== userId) }))
    .filter(({ user_ids }) => user_ids.length > 0)
  const chosen = others.find(reaction => reaction.emoji === emoji)
  if (chosen) chosen.user_ids.push(userId)
  else if (emoji) others.push({ emoji, count: 1, user_ids: [userId] })
  return others
    .map(reaction => ({ ...reaction, count: reaction.user_ids.length }))
    .sort((a, b) => b.count - a.count)
}
