import { useMemo } from 'react'
import type { DataTableColumnDef } from '../../../layout/data-table/data-table-model.ts'
import { useViewStore } from '../../surface/context/view-store.tsx'
import { IssueTableBodyCell } from '../cells/issue-table-body-cell.tsx'
import { IssueTableSelectCell, SelectAllCheckbox } from '../cells/select-cells.tsx'
import type { IssueTableRowItem } from '../rows/table-rows.ts'
import type { TableViewMeta } from '../table-view-meta.ts'
import { IssueTableAddColumnHeader } from './issue-table-add-column-header.tsx'
import { IssueTableHeaderCell } from './issue-table-header-cell.tsx'
import { PROPERTY_COLUMN_WIDTH, systemColumn } from './system-columns.ts'

type Columns = DataTableColumnDef<IssueTableRowItem>[]

/** Returns the columns: the checkbox, those of the view, and the button that adds another one. */
export function useTableColumns({ columnLabel }: Pick<TableViewMeta, 'columnLabel'>, isTitleSized: boolean): Columns {
  const shown = useViewStore((state) => state.tableColumns)
  // Compared as a string, because `shown` also changes with the widths, which don't matter here.
  const keys = shown.map(({ key }) => key).join('\n')
  return useMemo(
    (): Columns => [
      { id: 'select', size: 40, meta: { isFixed: true }, header: SelectAllCheckbox, cell: IssueTableSelectCell },
      ...keys.split('\n').map((key) => ({
        id: key,
        size: systemColumn(key)?.width ?? PROPERTY_COLUMN_WIDTH,
        minSize: key === 'title' ? 220 : 64,
        // The title uses the remaining width until the user has set its width.
        meta: { label: columnLabel(key), grow: key === 'title' },
        header: IssueTableHeaderCell,
        cell: IssueTableBodyCell,
      })),
      {
        id: 'add',
        size: 44,
        meta: { isFixed: true, grow: isTitleSized },
        header: IssueTableAddColumnHeader,
        cell: () => null,
      },
    ],
    [keys, columnLabel, isTitleSized],
  )
}
