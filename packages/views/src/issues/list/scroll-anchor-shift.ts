/** Enough to outvote one or two that have moved by themselves. */
const WITNESSES = 5

/** By how many places the rows from `at` on have been pushed down, or pulled up, by what has changed above them. */
export function scrollAnchorShift(before: readonly string[], after: readonly string[], at: number): number {
  if (before === after || at <= 0) return 0
  const shifts = before.slice(at, at + WITNESSES).flatMap((id, n) => {
    const place = after.indexOf(id)
    return place < 0 ? [] : place - (at + n)
  })
  return shifts.toSorted((one, other) => one - other)[Math.floor(shifts.length / 2)] ?? 0
}
