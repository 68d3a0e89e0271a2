import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useIsDragOver } from '@quorvel/ui/drag/drop-target.ts'
import { dropZone } from '@quorvel/ui/drag/marks.ts'
import { Plus } from 'lucide-react'
import { memo } from 'react'
import { useViewStore } from '../surface/context/view-store.tsx'
import type { CreateDefaults, IssueMap } from '../grouping/board-group.ts'
import type { SwimLane } from './lanes/swim-lane.ts'
import { CardStack } from '../card/card-stack.tsx'
import { STATUS_CONFIG } from '../glyphs/status-config.ts'
import { BranchLoadMore } from '../surface/paging/branch-load-more.tsx'

/** Class of the cells and of the column headers above them, so that both have the same width. */
export const LANE_COLUMN_CLASS = 'w-70 flex-none rounded-board-column'

export interface SwimLaneCellProps {
  cellId: string
  issueIds: readonly string[]
  issueMap: IssueMap
  childProgressMap: ReadonlyMap<string, ChildProgress>
  projectMap: ReadonlyMap<string, Project>
  status: string
  lane: SwimLane
  /** Set only on a project's page. */
  projectId?: string
  onCreateIssue?: (defaults: CreateDefaults) => void
  readOnly?: boolean
  page?: BranchPagination
  statusCatalog: IssueStatusCatalog
  /** The measured heights of the cards, by issue id. */
  heights: Map<string, number>
}

/** A cell with the issues that are in one lane and have the same status. */
export const SwimLaneCell = memo(function SwimLaneCell({
  cellId,
  issueIds,
  issueMap,
  childProgressMap,
  projectMap,
  status,
  lane,
  projectId,
  onCreateIssue,
  readOnly = false,
  page,
  statusCatalog,
  heights,
}: SwimLaneCellProps) {
  const isSorted = useViewStore(({ sortBy }) => sortBy !== 'position')
  const isOver = useIsDragOver(cellId)
  const isOpen = !readOnly && !statusCatalog.entryOf(status)?.archived_at
  return (
    <div
      className={cn(
        LANE_COLUMN_CLASS,
        'group/cell flex min-h-30 flex-col p-1.5 contain-content',
        STATUS_CONFIG[statusCatalog.categoryOf(status)].columnBg,
        isOver && isOpen && 'outline-1 -outline-offset-1 outline-ring',
      )}
    >
      <div {...dropZone(cellId)} className="grow">
        {issueIds.length > 0 && (
          <CardStack
            {...{ issueIds, issueMap, childProgressMap, projectMap, heights }}
            disableSorting={isSorted}
            isCell
          />
        )}
        {issueIds.length === 0 && !page?.hasMore && !page?.isError && (
          <p className="py-9 text-center text-caption text-faint-foreground">—</p>
        )}
        {page && <BranchLoadMore page={page} />}
      </div>
      {isOpen && onCreateIssue && (
        <AddIssue
          onClick={() => onCreateIssue({ status, ...lane.moveUpdates, ...(projectId && { project_id: projectId }) })}
        />
      )}
    </div>
  )
})

/**
 * Button to create an issue in a cell. Visible only on hover or focus, because otherwise the grid would be full of
 * buttons.
 */
function AddIssue({ onClick }: { onClick: () => void }) {
  const { t } = useT('issues')
  const label = t(($) => $.board.add_issue_tooltip)
  const button = (
    <Button
      variant="ghost"
      size="sm"
      aria-label={label}
      className="w-full opacity-0 group-hover/cell:opacity-100 focus-visible:opacity-100"
      onClick={onClick}
    >
      <Plus />
    </Button>
  )
  return <DeferredTooltip trigger={button} content={label} />
}
