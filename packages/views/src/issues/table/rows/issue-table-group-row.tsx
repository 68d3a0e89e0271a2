import { ChevronRight } from 'lucide-react'
import type { DataTableRowAttributes } from '../../../layout/data-table/data-table-body.tsx'
import { BoardGroupHeading } from '../../board/columns/board-group-heading.tsx'
import type { GroupRowItem } from './table-rows.ts'

interface IssueTableGroupRowProps extends DataTableRowAttributes {
  item: GroupRowItem
  columnCount: number
  onToggle: (groupKey: string) => void
}

/** The heading of a group. It stays visible when the table is scrolled sideways. */
export function IssueTableGroupRow({ item, columnCount, onToggle, ...attributes }: IssueTableGroupRowProps) {
  const { key, group, count, collapsed } = item
  return (
    <tr {...attributes} data-slot="issue-table-group" className="flex bg-background">
      <td colSpan={columnCount} className="min-h-[var(--issue-group-header-height,2.5rem)] flex-1 px-2 pt-2 pb-0.5">
        <div className="rounded-issue-group-header bg-surface-sunken">
          <button
            type="button"
            aria-expanded={!collapsed}
            className="sticky left-2 flex h-10 min-w-60 items-center gap-2 rounded-issue-group-header px-2 text-left focus-inset"
            onClick={() => onToggle(key)}
          >
            <ChevronRight
              size={14}
              data-open={!collapsed || undefined}
              className="flex-none text-faint-foreground transition-transform duration-fast data-open:rotate-90"
            />
            <BoardGroupHeading group={group} count={count} />
          </button>
        </div>
      </td>
    </tr>
  )
}
