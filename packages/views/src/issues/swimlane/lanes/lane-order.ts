import { movedTo } from '@quorvel/core/lib/item-order.ts'
import type { SwimLane } from './swim-lane.ts'

/** Sorts lanes by the stored order. Lanes that it doesn't contain follow in their current order. */
export function inStoredOrder(lanes: readonly SwimLane[], stored: readonly string[]): SwimLane[] {
  const ranks = new Map(stored.map((rawId, rank) => [rawId, rank]))
  const rankOf = ({ rawId }: SwimLane) => ranks.get(rawId) ?? stored.length
  return lanes.toSorted((one, other) => rankOf(one) - rankOf(other))
}

/**
 * Returns the order to store after a lane was dropped at the position of another one. Lanes that aren't loaded keep
 * their positions. Returns null if nothing changes.
 */
export function moveLane(
  lanes: readonly SwimLane[],
  stored: readonly string[],
  draggedRawId: string,
  targetRawId: string,
): string[] | null {
  const shown = lanes.filter(({ isPinned }) => !isPinned).map(({ rawId }) => rawId)
  const arranged = movedTo(shown, draggedRawId, targetRawId)
  if (!arranged) return null
  const places = new Set(shown)
  const next = arranged.values()
  const kept = stored.map((rawId) => (places.has(rawId) ? next.next().value! : rawId))
  return [...kept, ...next]
}
