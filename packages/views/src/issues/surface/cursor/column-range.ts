import type { IssueColumns } from '../../peek/issue-columns.ts'

/** Returns the issues from one to another, including both. Null if they are in different columns. */
export function rangeInColumn(columns: IssueColumns, anchorId: string, targetId: string): readonly string[] | null {
  const ids = columns.find((column) => column.includes(anchorId)) ?? []
  const [anchor, target] = [ids.indexOf(anchorId), ids.indexOf(targetId)]
  return target === -1 ? null : ids.slice(Math.min(anchor, target), Math.max(anchor, target) + 1)
}
