/*
 * Chooses what a body cell shows from the kind of its row and the id of its column. Skeleton rows
 * get a placeholder, and other rows without an issue stay empty. For an issue, the key leads to a
 * custom property, the title or a system renderer.
 */
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import type { DataTableColumn, DataTableModel, DataTableRow } from '../../../layout/data-table/data-table-model.ts'
import { isSystemColumn } from '../columns/system-columns.ts'
import type { IssueTableRowItem } from '../rows/table-rows.ts'
import { getTableViewMeta } from '../table-view-meta.ts'
import { InlineTitle } from './inline-title.tsx'
import { PropertyCell } from './property-cell.tsx'
import { systemCells } from './system-cells.tsx'

interface IssueTableBodyCellProps {
  row: DataTableRow<IssueTableRowItem>
  column: DataTableColumn<IssueTableRowItem>
  table: DataTableModel<IssueTableRowItem>
}

export function IssueTableBodyCell({ row: { original: item }, column: { id: key }, table }: IssueTableBodyCellProps) {
  const meta = getTableViewMeta(table)
  if (item.kind === 'skeleton') return <Skeleton className="h-3 w-3/5" />
  if (item.kind !== 'issue') return null
  const { issue } = item
  const propertyId = propertyIdFromViewKey(key)
  if (propertyId !== null) {
    const property = meta.propertyById.get(propertyId)
    return property && <PropertyCell {...{ issue, property, meta }} />
  }
  if (key === 'title') return <InlineTitle item={item} meta={meta} />
  if (!isSystemColumn(key)) return null
  // The title has returned above, so each key left here has an entry in `systemCells`. The entry
  // is called, not rendered as a component.
  return systemCells[key as keyof typeof systemCells]({ issue, meta })
}
