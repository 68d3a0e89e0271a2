/*
 * Maps view modes to icons; the `Record` type makes a mode without an icon a type error.
 */
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { ChartGantt, LayoutList, Rows3, SquareKanban, Table2, type LucideIcon } from 'lucide-react'

export const VIEW_MODE_ICON: Record<IssueViewMode, LucideIcon> = {
  board: SquareKanban,
  list: LayoutList,
  table: Table2,
  swimlane: Rows3,
  gantt: ChartGantt,
}
