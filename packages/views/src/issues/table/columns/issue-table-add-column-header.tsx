/*
 * Fills the header of the table's last column with a plus button that opens the column picker. The
 * button holds only an icon, so the translated label serves both as its accessible name and as the
 * tooltip.
 */
import { Button } from '@quorvel/ui/components/button.tsx'
import { Plus } from 'lucide-react'
import type { DataTableModel } from '../../../layout/data-table/data-table-model.ts'
import type { IssueTableRowItem } from '../rows/table-rows.ts'
import { getTableViewMeta } from '../table-view-meta.ts'
import { TableColumnPicker } from './table-column-picker.tsx'

export function IssueTableAddColumnHeader({ table }: { table: DataTableModel<IssueTableRowItem> }) {
  const { page, properties } = getTableViewMeta(table)
  const label = page.t(($) => $.table.columns.add)
  return (
    <TableColumnPicker
      properties={properties}
      tooltip={label}
      trigger={
        <Button variant="ghost" size="icon-xs" aria-label={label}>
          <Plus />
        </Button>
      }
    />
  )
}
