import type { IssueColumns } from '../../peek/issue-columns.ts'
import { getIssueTableSelectionRange } from '../../table/rows/selection-range.ts'

/** Returns the issues from one to another, including both. Null if they are in different columns. */
export const rangeInColumn = (columns: IssueColumns, anchorId: string, targetId: string): readonly string[] | null =>
  getIssueTableSelectionRange(columns.find((ids) => ids.includes(anchorId)) ?? [], anchorId, targetId)
