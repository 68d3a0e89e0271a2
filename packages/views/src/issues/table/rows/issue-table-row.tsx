import { cn } from '@quorvel/core/lib/cn.ts'
import { PINNED_CELLS } from '../../../layout/data-table/column-sizes.ts'
import type { DataTableRowProps } from '../../../layout/data-table/data-table-body.tsx'
import { PEEKED_ROW_CLASS } from '../../peek/peek-marks.ts'
import { useIsIssueSelected } from '../../surface/context/selection.tsx'
import { useIssueFacts } from '../../surface/facts/use-issue-facts.ts'
import { PassingTitle } from '../cells/inline-title.tsx'
import type { IssueRowItem, IssueTableRowItem } from './table-rows.ts'

/** The row element. It subscribes to the state of its issue, so that the cells don't re-render. */
export function IssueTableRow({ row, ...props }: DataTableRowProps<IssueTableRowItem>) {
  const item = row.original
  return item.kind === 'issue' ? <RowOfIssue item={item} {...props} /> : <tr {...props} className="bg-background" />
}

/** Keeps the title visible next to the checkbox column when the table is scrolled sideways. */
const pinned = { position: `var(${PINNED_CELLS}, static)` as 'sticky', left: 40 }

/** A simplified row for fast scrolling. */
export const PassingTableRow = ({ row: { original: item } }: Pick<DataTableRowProps<IssueTableRowItem>, 'row'>) => (
  <tr className="flex h-9 bg-background">
    <td className="ml-10 block w-105 content-center px-2" style={pinned}>
      {item.kind === 'issue' && <PassingTitle item={item} />}
    </td>
  </tr>
)

function RowOfIssue({
  item: { issue },
  className,
  ...props
}: Omit<DataTableRowProps<IssueTableRowItem>, 'row'> & { item: IssueRowItem }) {
  const { page, isPeeked, isCursor } = useIssueFacts(issue.id)
  const isSelected = useIsIssueSelected(issue.id)
  return (
    <tr
      {...props}
      data-slot="issue-table-row"
      data-qv="issue-row"
      data-menu-row
      data-status={issue.status}
      data-priority={issue.priority}
      data-assignee-type={issue.assignee_type ?? 'none'}
      data-state={isSelected ? 'selected' : undefined}
      data-peek-target={issue.id}
      data-peeked={isPeeked ? '' : undefined}
      data-cursor={isCursor ? '' : undefined}
      className={cn(className, rowClass)}
      onContextMenu={(event) => page.actions.openMenu(issue, event)}
    />
  )
}

const rowClass = cn(
  'has-data-popup-open:bg-surface-hover data-popup-open:bg-surface-hover data-cursor:bg-surface-hover',
  // An outline of the row itself would be covered by the sticky cells.
  'data-cursor:after:pointer-events-none data-cursor:after:absolute data-cursor:after:inset-0 data-cursor:after:z-2',
  'data-cursor:after:border data-cursor:after:border-ring',
  PEEKED_ROW_CLASS,
  'data-peeked:[&>td:first-child]:inset-shadow-[2px_0_0_var(--brand)]',
)
