/*
 * Draws issues as a grid of lanes and status columns inside one scroll area, through a virtual
 * list of lanes. The cells from useSwimLanes go through useCardDrag, and what comes back is drawn,
 * counted and published, so all three agree. Lanes and cards share one DragArea: each handler
 * first tries to read the id as a lane's and otherwise passes it to the card handlers. Measured
 * heights and drawn counts are kept by view store outside the component, so a page that is opened
 * again starts from the heights it had.
 */
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { dropZone } from '@quorvel/ui/drag/marks.ts'
import { useCallback, useMemo, useRef, useState } from 'react'
import { Virtuoso, type VirtuosoHandle } from 'react-virtuoso'
import { useRestoredScrollRef } from '../../../platform/scroll-restoration.tsx'
import { usePublishedColumns } from '../../peek/use-published-columns.ts'
import { useViewStore, useViewStoreApi } from '../../surface/context/view-store.tsx'
import type { SwimLaneViewProps } from '../../surface/views/surface-view-props.ts'
import { cellTotal, laneDropRules } from '../../utils/lanes/lane-cells.ts'
import { cellId, parseCellId, parseLaneId } from '../../utils/lanes/lane-ids.ts'
import { moveLane } from '../../utils/lanes/lane-order.ts'
import type { SwimLane } from '../../utils/lanes/swim-lane.ts'
import type { DragHandlers } from '../../utils/view/drag-kit.ts'
import { BoardCardContent } from '../card/board-card-content.tsx'
import { DragArea } from '../drag/drag-area.tsx'
import { useCardDrag } from '../drag/use-card-drag.ts'
import { ListLoadMoreFooter } from '../paging/list-load-more-footer.tsx'
import { DraggableSwimLane } from './draggable-swim-lane.tsx'
import { LaneStatusRow } from './lane-status-row.tsx'
import { heightsAsLeft, LANE_ESTIMATED_HEIGHT, lanesAsLeft } from './lanes-as-left.ts'
import { useSwimLanes } from './use-swim-lanes.ts'

/** Where lanes land. */
const LANES = 'lanes'

/** Drawn before anything has been measured, so that the page never shows an empty grid. */
const FIRST_LANES = 4

/** Issues as a grid: a column for each status, a lane for each parent, project or assignee. */
export function SwimLaneView(props: SwimLaneViewProps) {
  const { issues: loaded, visibleStatuses, childProgressMap, projectMap, onMoveIssue, groupBranches } = props
  const paths = useWorkspacePaths()
  const catalog = useIssueStatuses(useWorkspaceId())
  const { lanes, cells, grouping, order, isManualOrder } = useSwimLanes(props, catalog)
  // Folded lanes are stored for each grouping apart, so another grouping brings back its own.
  const collapsed = useViewStore((state) => state.collapsedSwimlanes[state.swimlaneGrouping])
  const toggleCollapsed = useViewStore((state) => state.toggleSwimlaneCollapsed)
  const setOrder = useViewStore((state) => state.setSwimlaneOrder)

  const issueMap = useMemo(() => new Map(loaded.map((issue) => [issue.id, issue])), [loaded])
  // What useCardDrag needs to judge a drop. It is rebuilt only when the lanes, the kind of order
  // or the catalog change.
  const policy = useMemo(
    () => ({
      ...laneDropRules(lanes),
      isManualOrder,
      // A status that the catalog does not know gives undefined here and so counts as not
      // archived.
      isArchived: (status: string) => Boolean(catalog.entryOf(status)?.archived_at),
    }),
    [lanes, isManualOrder, catalog],
  )
  // From here on, columns and issues take the place of cells and issueMap. Code that draws or
  // looks up a card has to read these two, or it would differ from what the drag works with.
  const { columns, issues, handlers } = useCardDrag({ columns: cells, issues: issueMap, policy, onMoveIssue })

  // The number for each column, summed over all lanes, folded ones included. Cell totals of 3, 0
  // and 5 in three lanes give 8; without lanes the sum starts and stays at 0.
  const counts = useMemo(() => {
    const countOf = (status: string) =>
      lanes.reduce((sum, lane) => sum + cellTotal(lane, status, columns, groupBranches.pagination), 0)
    return new Map(visibleStatuses.map((status) => [status, countOf(status)]))
  }, [lanes, columns, visibleStatuses, groupBranches.pagination])

  const list = useRef<VirtuosoHandle>(null)
  // Cell by cell, as one reads: the next issue stands below, the next column beside it or at the start of the next lane.
  const shown = useMemo(
    () =>
      lanes
        .filter(({ key }) => !collapsed.includes(key))
        .flatMap(({ key }) => visibleStatuses.map((status) => columns[cellId(key, status)] ?? [])),
    [lanes, collapsed, visibleStatuses, columns],
  )
  // Brings the lane of an issue into view. The list scrolls by lane, so the issue's cell is looked
  // up first and the lane's key is read from the cell's id. The index is counted in lanes, folded
  // ones included, because that is the list's data; a place in shown would point elsewhere.
  const reveal = useCallback(
    (issueId: string) => {
      const cell = Object.keys(columns).find((id) => columns[id]!.includes(issueId))
      const laneKey = cell && parseCellId(cell)?.laneKey
      list.current?.scrollToIndex(lanes.findIndex(({ key }) => key === laneKey))
    },
    [columns, lanes],
  )
  usePublishedColumns(shown, reveal)

  // The same object for the same store at each render, so measure can write into it without
  // causing a render and does not change because of it.
  const asLeft = lanesAsLeft(useViewStoreApi())
  // Taken once, at the first render, since measure goes on changing the map behind it. If only the
  // first and third of three lanes are known, with 300 and 120, this gives [300, 240, 120]. If
  // none is known it is undefined, and the list gets the single default of 240 instead.
  const [firstHeights] = useState(() => heightsAsLeft(asLeft, lanes))
  const measure = useCallback(
    (item: HTMLElement) => {
      // Virtuoso puts the index in the item's data attribute. The height is stored by the lane's
      // key, so it stays with the lane when the order changes. An index that has no lane stores
      // nothing, but the list still gets its height.
      const lane = lanes[Number(item.dataset['itemIndex'])]
      if (lane) asLeft.heights.set(lane.key, item.offsetHeight)
      return item.offsetHeight
    },
    [lanes, asLeft],
  )
  // State and not a ref, because the list is only rendered once its scroll parent exists, and
  // setting this brings about that second render.
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const restore = useRestoredScrollRef('swimlane')
  // Kept the same between renders as long as restore is. React calls a new ref function with null
  // for the old one and then with the element, which would run restore again each time.
  const attachScroller = useCallback(
    (element: HTMLElement | null) => {
      setScroller(element)
      restore(element)
    },
    [restore],
  )

  // Over the ground around the lanes the target is the last lane, so with A, B and C it is C; over
  // a lane it is that lane. The order is stored only if there is a target and moveLane returns a
  // new order.
  const dropLane = (rawId: string, over: string | null) => {
    const target = over === LANES ? lanes.at(-1)?.rawId : parseLaneId(over ?? '')?.rawId
    const next = target === undefined ? null : moveLane(lanes, order, rawId, target)
    if (next) setOrder(next)
    return 'glide' as const
  }
  // parseLaneId has to give null or undefined for a card's id, as ?? goes on to the card handlers
  // only then. For a lane it stops there, so useCardDrag never hears of a lane's drag.
  const dragHandlers: DragHandlers = {
    onStart: (id) => parseLaneId(id) ?? handlers.onStart(id),
    onOver: (id, over) => parseLaneId(id) ?? handlers.onOver(id, over),
    onEnd(id, over) {
      const lane = parseLaneId(id)
      return lane ? dropLane(lane.rawId, over) : handlers.onEnd(id, over)
    },
    onCancel: (id) => parseLaneId(id) ?? handlers.onCancel(id),
  }
  // What is drawn for the thing being dragged: only the title for a lane, the full content for a
  // card. The card's width is set to that of LaneCardFace. An id that is neither a lane's nor a
  // known issue's draws nothing.
  const overlay = (id: string) => {
    const lane = parseLaneId(id)
    if (lane) return <LaneCopy lane={lanes.find(({ rawId }) => rawId === lane.rawId)} />
    const issue = issues.get(id)
    return (
      issue && (
        <div className="w-67">
          <BoardCardContent
            issue={issue}
            childProgress={childProgressMap.get(id)}
            project={projectMap.get(issue.project_id ?? '')}
          />
        </div>
      )
    )
  }

  return (
    <DragArea {...dragHandlers} overlay={overlay}>
      <div ref={attachScroller} data-tab-scroll-root="swimlane" className="h-full overflow-auto overscroll-none">
        <div className="w-max min-w-full">
          <LaneStatusRow statuses={visibleStatuses} counts={counts} statusCatalog={catalog} />
          <div {...dropZone(LANES, { kind: 'lane' })} className="pb-4">
            {scroller && (
              <Virtuoso
                ref={list}
                customScrollParent={scroller}
                data={lanes}
                initialItemCount={Math.min(lanes.length, FIRST_LANES)}
                computeItemKey={(_index, { key }) => key}
                // The list takes only one of both.
                defaultItemHeight={firstHeights ? undefined : LANE_ESTIMATED_HEIGHT}
                heightEstimates={firstHeights}
                itemSize={measure}
                increaseViewportBy={400}
                itemContent={(_index, lane) => (
                  <DraggableSwimLane
                    lane={lane}
                    grouping={grouping}
                    isCollapsed={collapsed.includes(lane.key)}
                    onToggleCollapse={toggleCollapsed}
                    localCells={columns}
                    sortedStatuses={visibleStatuses}
                    issueMap={issues}
                    childProgressMap={props.childProgressMap}
                    projectMap={props.projectMap}
                    paths={paths}
                    projectId={props.projectId}
                    onCreateIssue={props.onCreateIssue}
                    groupPagination={groupBranches.pagination}
                    statusCatalog={catalog}
                    drawnCounts={asLeft.drawnCounts}
                  />
                )}
              />
            )}
            <ListLoadMoreFooter
              hasMore={groupBranches.hasMoreGroups}
              isLoading={groupBranches.isLoadingMoreGroups}
              total={0}
              onLoadMore={groupBranches.loadMoreGroups}
              isError={groupBranches.isError}
              onRetry={groupBranches.retryGroups}
            />
          </div>
        </div>
      </div>
    </DragArea>
  )
}

/**
 * One row of fixed height, however high the lane itself is. It stays empty if the lane is no
 * longer in the list.
 */
const LaneCopy = ({ lane }: { lane: SwimLane | undefined }) => (
  <p className="flex h-10 max-w-120 items-center rounded-board-card border border-surface-border bg-surface px-3 text-label">
    <span className="truncate">{lane?.title}</span>
  </p>
)
