import type { Issue } from '../../../types/issue.ts'

/**
 * Returns the rows in the order in which they are already shown, so that a press or the next key still reaches the same
 * issue after a change. New rows are added before the row that follows them in the server's order.
 */
export function inShownOrder(shown: readonly Issue[], next: readonly Issue[]): readonly Issue[] {
  if (shown.every(({ id }, at) => id === next[at]?.id)) return next
  const places = new Map(shown.map(({ id }, at) => [id, at]))
  let following = shown.length
  const placed = next.toReversed().map((issue) => {
    const own = places.get(issue.id)
    following = Math.min(following, own ?? following)
    return { issue, place: own ?? following - 0.5 }
  })
  return placed
    .toReversed()
    .toSorted((one, other) => one.place - other.place)
    .map(({ issue }) => issue)
}
