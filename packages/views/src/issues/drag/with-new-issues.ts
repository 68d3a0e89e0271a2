import type { ColumnMap } from '../grouping/board-group.ts'

/** Adds new issues at the end of their columns, and leaves all others where they are. */
export function withNewIssues(held: ColumnMap, latest: ColumnMap): ColumnMap {
  const known = new Set(Object.values(held).flat())
  const additions = Object.entries(latest).map(([column, ids]) => {
    const added = ids.filter((id) => !known.has(id))
    return [column, added.length > 0 ? [...(held[column] ?? []), ...added] : (held[column] ?? [])] as const
  })
  return { ...held, ...Object.fromEntries(additions) }
}
