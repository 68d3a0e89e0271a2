/*
 * Draws the checkboxes for selecting issues, one in each issue's row and one in the header. Both
 * use the selection of the surrounding issue surface. A row asks only about its own id and passes
 * clicks to the page's action, while the header compares the selection with the loaded ids and
 * changes it directly.
 */
import { createContext, use } from 'react'
import { useStore } from 'zustand'
import type { DataTableModel, DataTableRow } from '../../../layout/data-table/data-table-model.ts'
import { revealInRow } from '../../../layout/collection-list/reveal-in-row.ts'
import { selectionOfAll } from '../../../layout/collection-list/row-selection.ts'
import { SelectionCheckbox } from '../../../layout/collection-list/selection-checkbox.tsx'
import { useIssueSurfaceSelectionApi, useIsIssueSelected } from '../../surface/context/selection.tsx'
import { useControlsDeferred } from '../../surface/facts/scroll-motion.tsx'
import type { IssueTableRowItem } from '../rows/table-rows.ts'
import { getTableViewMeta, type TableViewMeta } from '../table-view-meta.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'

interface IssueTableSelectCellProps {
  row: DataTableRow<IssueTableRowItem>
  table: DataTableModel<IssueTableRowItem>
}

export function IssueTableSelectCell({ row: { original: item }, table }: IssueTableSelectCellProps) {
  // For other kinds of rows this is `false`, which React renders as nothing.
  return item.kind === 'issue' && <IssueCheckbox issue={item.issue} meta={getTableViewMeta(table)} />
}

function IssueCheckbox({ issue: { id, identifier }, meta }: { issue: Issue; meta: TableViewMeta }) {
  const isSelected = useIsIssueSelected(id)
  const controlsDeferred = useControlsDeferred()
  // While controls are deferred, only selected rows draw their checkbox, so the selection stays
  // visible.
  if (controlsDeferred && !isSelected) return null
  return (
    <span className="flex justify-center">
      <SelectionCheckbox
        label={meta.page.t(($) => $.table.select_issue, { identifier })}
        checked={isSelected}
        isReachable
        className={revealInRow}
        onToggle={(isRange) => meta.page.actions.handleIssueSelection(id, isRange)}
      />
    </span>
  )
}

/** The ids of the loaded issues. A context of its own, because all cells would otherwise re-render with each page. */
export const LoadedIdsContext = createContext<readonly string[]>([])

/** Selects all loaded issues. */
export function SelectAllCheckbox({ table }: { table: DataTableModel<IssueTableRowItem> }) {
  const ids = use(LoadedIdsContext)
  const selection = useIssueSurfaceSelectionApi()
  // Derived inside the selector, so a change of the selection re-renders this checkbox only if the
  // result differs.
  const checked = useStore(selection, ({ selectedIds }) => selectionOfAll(selectedIds, ids))
  return (
    <span data-menu-row className="flex justify-center">
      <SelectionCheckbox
        label={getTableViewMeta(table).page.t(($) => $.table.select_all)}
        checked={checked}
        disabled={ids.length === 0}
        isReachable
        className={revealInRow}
        onToggle={() => {
          const { select, deselect } = selection.getState()
          // Only `true` deselects; any other result selects all loaded ids. Both calls pass just
          // the loaded ids.
          if (checked === true) deselect(ids)
          else select(ids)
        }}
      />
    </span>
  )
}
