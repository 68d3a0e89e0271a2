import type { IssueColumns } from '../../peek/issue-columns.ts'

/** Returns the issues from one to another, including both. Null if they are in different columns. */
export function rangeInColumn(columns: IssueColumns, anchorId: string, targetId: string): string[] | null {
  const column = columns.find((ids) => ids.includes(anchorId))
  const ends = [anchorId, targetId].map((id) => column?.indexOf(id) ?? -1)
  const [from, to] = [Math.min(...ends), Math.max(...ends)]
  return column && from >= 0 ? column.slice(from, to + 1) : null
}
