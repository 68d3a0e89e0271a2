/** The number of rows to compare. One or two of them may have moved for other reasons. */
const WITNESSES = 5

/** Returns by how many places the rows from index `at` have moved because of changes above them. */
export function scrollAnchorShift(before: readonly string[], after: readonly string[], at: number): number {
  if (before === after || at <= 0) return 0
  const shifts = before.slice(at, at + WITNESSES).flatMap((id, n) => {
    const place = after.indexOf(id)
    return place < 0 ? [] : place - (at + n)
  })
  return shifts.toSorted((one, other) => one - other)[Math.floor(shifts.length / 2)] ?? 0
}
