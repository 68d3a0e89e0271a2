import type { SwimLane } from './swim-lane.ts'

/** As people have arranged them. Lanes that nobody has moved follow, in the order that they come in. */
export function inStoredOrder(lanes: readonly SwimLane[], stored: readonly string[]): SwimLane[] {
  const ranks = new Map(stored.map((rawId, rank) => [rawId, rank]))
  const rankOf = ({ rawId }: SwimLane) => ranks.get(rawId) ?? stored.length
  return lanes.toSorted((one, other) => rankOf(one) - rankOf(other))
}

/**
 * The order to store when one lane is dropped at another's place: lanes that aren't loaded at the moment keep theirs. Null when
 * nothing changes.
 */
export function moveLane(
  lanes: readonly SwimLane[],
  stored: readonly string[],
  draggedRawId: string,
  targetRawId: string,
): string[] | null {
  const shown = lanes.filter(({ isPinned }) => !isPinned).map(({ rawId }) => rawId)
  const [from, to] = [shown.indexOf(draggedRawId), shown.indexOf(targetRawId)]
  if (from === -1 || to === -1 || from === to) return null
  const arranged = shown.toSpliced(from, 1).toSpliced(to, 0, draggedRawId)
  const places = new Set(shown)
  const next = arranged.values()
  const kept = stored.map((rawId) => (places.has(rawId) ? next.next().value! : rawId))
  return [...kept, ...next]
}
