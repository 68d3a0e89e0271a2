import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { dropZone } from '@quorvel/ui/drag/marks.ts'
import { HideStatusMenu } from '../board/columns/hide-status-menu.tsx'
import { STATUS_CONFIG } from '../glyphs/status-config.ts'
import { StatusHeading } from '../glyphs/status-heading.tsx'
import { LANE_COLUMN_CLASS } from './swim-lane-cell.tsx'

interface LaneStatusRowProps {
  statuses: readonly string[]
  /** The server's totals by status. They include lanes that haven't been loaded. */
  pages: ReadonlyMap<string, Pick<BranchPagination, 'total'>>
  statusCatalog: IssueStatusCatalog
}

/** The row of column headers, which stays at the top while the lanes scroll. */
export function LaneStatusRow({ statuses, pages, statusCatalog }: LaneStatusRowProps) {
  const { t } = useT('issues')
  return (
    // A drop zone without cells, so that a card dropped on the heading returns. Otherwise it would move to the cell
    // that the heading covers.
    <div {...dropZone('statuses')} className="sticky top-0 z-10 flex gap-2 bg-page-canvas px-2 pt-2">
      {statuses.map((status) => (
        <div
          key={status}
          className={cn(
            LANE_COLUMN_CLASS,
            'flex h-10 items-center justify-between pr-1.5 pl-3',
            STATUS_CONFIG[statusCatalog.categoryOf(status)].columnBg,
          )}
        >
          <StatusHeading status={status} count={pages.get(status)?.total ?? 0} />
          <HideStatusMenu status={status} label={t(($) => $.board.hide_column)} />
        </div>
      ))}
    </div>
  )
}
