/*
 * Draws the board and connects the hooks that run it. useBoardGroups supplies the groups,
 * useBoardMoves gives the issue ids of each column and follows a drag, and useNearColumns limits
 * which columns are drawn and which get issue data. The card heights are shared between the
 * columns and reveal, which can therefore scroll to a card that isn't in the DOM. Groups,
 * published columns and drawn columns are all in the same order, and reveal relies on that.
 */
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useCallback, useMemo, useState } from 'react'
import { startsOf } from '../../windowing/stack-items.ts'
import { useRestoredScrollEntry, useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { usePublishedColumns } from '../peek/use-published-columns.ts'
import { isStatusGroup, type BoardGroup } from '../grouping/board-group.ts'
import { useScrollKey } from '../surface/context/view-store.tsx'
import type { IssueViewProps } from '../surface/views/issue-view-props.ts'
import { DraggedCard } from '../card/dragged-card.tsx'
import { cardItems } from '../card/card-stack.tsx'
import { useKnownHeights } from '../card/use-known-heights.ts'
import { BoardWorkflowProvider } from './columns/board-workflow.tsx'
import { IssueDragArea } from '../drag/issue-drag-area.tsx'
import { useBoardDragPan } from '../drag/use-board-drag-pan.ts'
import { InfiniteScrollSentinel } from '../surface/paging/infinite-scroll-sentinel.tsx'
import { BoardColumn, ServerPaginatedBoardColumn } from './columns/board-column.tsx'
import { useBoardGroups } from './groups/use-board-groups.ts'
import { useOrderLabel } from './groups/use-order-label.ts'
import { useBoardMoves } from './moves/use-board-moves.tsx'
import { useNearColumns } from './use-near-columns.ts'

/**
 * Shared, so that a column without issues gets the same array on every render.
 */
const noIssues: readonly string[] = []

/** Shows issues as cards, in a column for each status, person, project or option of a property. */
export function BoardView(props: IssueViewProps) {
  const { childProgressMap, projectMap, projectId, onMoveIssue, onCreateIssue, statusPagination, groupBranches } = props
  const { groups, pages, ...cached } = useBoardGroups(props)
  const orderLabel = useOrderLabel()
  // There is a label only if the cards are sorted by something other than their manual order.
  const isManualOrder = orderLabel === undefined
  const moves = useBoardMoves({ ...cached, groups, isManualOrder, onMoveIssue })
  const { columns, issues, dragged } = moves
  const { entryOf } = useIssueStatuses(useWorkspaceId())

  const { scrollerRef, panHandlers } = useBoardDragPan<HTMLDivElement>()
  const scrollKey = useScrollKey('board')
  const restore = useRestoredScrollRef(scrollKey)
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  // One ref has to serve three users: panning, the state that tells useNearColumns about the
  // element, and scroll restoration. Without useCallback, React would detach and attach it on
  // every render.
  const attachScroller = useCallback(
    (element: HTMLDivElement | null) => {
      scrollerRef.current = element
      setScroller(element)
      restore(element)
    },
    [scrollerRef, restore],
  )
  // The scroller is still null on the first render, so the restored offset is passed in
  // separately.
  const { firstNear, afterNear, afterDrawn, drawNearColumns } = useNearColumns(
    scroller,
    useRestoredScrollEntry(scrollKey)?.left ?? 0,
  )

  const heights = useKnownHeights('board')
  // Has an entry for every group, even an empty one, so that an index here is also the index of
  // the column.
  const published = useMemo(() => groups.map(({ id }) => columns[id] ?? noIssues), [groups, columns])
  const reveal = useCallback(
    (issueId: string) => {
      const at = published.findIndex((ids) => ids.includes(issueId))
      // If the issue isn't on the board, the index is -1 and this is undefined. The same happens
      // for a column that isn't drawn yet, and reveal then does nothing.
      const column = scrollerRef.current?.querySelectorAll('[data-qv=board-column]')[at]
      const cards = column?.querySelector('[data-tab-scroll-root]')
      if (!column || !cards) return
      const [starts, index] = [startsOf(cardItems(published[at]!, heights)), published[at]!.indexOf(issueId)]
      // Scrolls no further than needed. For a card from 900 to 1000 in a column 600 high, an
      // offset of 0 becomes 400, which shows the card at the bottom; 2000 becomes 900, which shows
      // it at the top; 500 stays.
      cards.scrollTop = Math.min(starts[index]!, Math.max(cards.scrollTop, starts[index + 1]! - cards.clientHeight))
      column.scrollIntoView({ block: 'nearest', inline: 'nearest' })
      // Has to follow the sideways scroll, which changes the columns that are near.
      drawNearColumns()
    },
    [published, heights, scrollerRef, drawNearColumns],
  )
  usePublishedColumns(published, reveal)

  // Must stay below the hooks, which have to run in the same order on every render.
  if (groups.length === 0) return <NoColumns {...groupBranches} />

  const column = (group: BoardGroup, index: number) => {
    const issueIds = columns[group.id] ?? noIssues
    const isStatus = isStatusGroup(group)
    // The column that holds the dragged card counts as near however far the board is scrolled, so
    // it keeps its issue data during the drag.
    const isNear = (index >= firstNear && index < afterNear) || (dragged !== null && issueIds.includes(dragged.id))
    const shared = {
      group,
      issueIds,
      issueMap: isNear ? issues : undefined,
      childProgressMap,
      projectMap,
      projectId,
      onCreateIssue,
      orderLabel,
      heights,
      isArchived: isStatus && Boolean(entryOf(group.status)?.archived_at),
    }
    // Pages are kept by status for status columns and by group id for others. A status column is
    // paginated even while it has no page; another group without a page shows the total count of
    // the group.
    const page = isStatus ? statusPagination.get(group.status) : pages.get(group.id)
    return isStatus || page ? (
      <ServerPaginatedBoardColumn key={group.id} {...shared} page={page} />
    ) : (
      <BoardColumn key={group.id} {...shared} totalCount={group.totalCount} />
    )
  }
  const overlay = (id: string) => (
    <DraggedCard issue={issues.get(id)} childProgressMap={childProgressMap} projectMap={projectMap} />
  )
  return (
    <IssueDragArea {...moves.handlers} overlay={overlay}>
      <BoardWorkflowProvider projectId={projectId} dragged={dragged}>
        <div
          {...panHandlers}
          ref={attachScroller}
          data-board-scroller=""
          data-tab-scroll-root={scrollKey}
          className="flex h-full scroll-px-3.5 gap-2 overflow-x-scroll overflow-y-hidden overscroll-x-contain p-2 pb-0"
        >
          {groups.slice(0, afterDrawn).map(column)}
          {groupBranches.hasMoreGroups && groups.length <= afterDrawn && (
            <InfiniteScrollSentinel
              loading={groupBranches.isLoadingMoreGroups}
              onVisible={groupBranches.loadMoreGroups}
              className="flex w-10 flex-none justify-center pt-3"
            />
          )}
          <div className="hidden w-(--issue-peek-width) flex-none in-data-peek-open:block" />
        </div>
      </BoardWorkflowProvider>
      {moves.handoffDialog}
    </IssueDragArea>
  )
}

/**
 * Stands in for the board when there are no groups. It offers a retry only if loading them has
 * failed.
 */
function NoColumns({ isError, retryGroups }: IssueViewProps['groupBranches']) {
  const { t } = useT('issues')
  return (
    <div className="flex h-full items-center justify-center text-body text-muted-foreground">
      {isError ? (
        <Button variant="outline" onClick={retryGroups}>
          {t(($) => $.table.load_more_failed_retry)}
        </Button>
      ) : (
        t(($) => $.board.empty_grouping)
      )}
    </div>
  )
}
