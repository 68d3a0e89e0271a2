/** Adds all rows between two indices, both included, and removes none. */
export function withRange(
  selected: ReadonlySet<string>,
  ids: readonly string[],
  isSelectable: (index: number) => boolean,
  [from, to]: [number, number],
): Set<string> {
  const next = new Set(selected)
  for (let index = Math.min(from, to); index <= Math.max(from, to); index += 1)
    if (isSelectable(index)) next.add(ids[index]!)
  return next
}

/** The state of the "select all" checkbox. Ignores selected rows that are not listed. */
export function selectionOfAll(selected: ReadonlySet<string>, selectable: readonly string[]): boolean | 'mixed' {
  if (selected.size === 0 || selectable.length === 0) return false
  const count = selectable.reduce((sum, id) => sum + (selected.has(id) ? 1 : 0), 0)
  return count === selectable.length || (count > 0 && 'mixed')
}
