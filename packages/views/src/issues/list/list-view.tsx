import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useCallback, useMemo, useState, type CSSProperties } from 'react'
import { useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { usePublishedColumns } from '../peek/use-published-columns.ts'
import { useScrollKey, useViewStore } from '../surface/context/view-store.tsx'
import type { ColumnMap } from '../grouping/board-group.ts'
import { statusColumn } from '../grouping/one-group.ts'
import { useArrangedIssues } from '../grouping/use-arranged-issues.ts'
import { dropColumnOf } from '../drag/group-moves.ts'
import type { DragHandlers } from '../drag/drag-kit.ts'
import type { IssueViewProps } from '../surface/views/issue-view-props.ts'
import { IssueDragArea } from '../drag/issue-drag-area.tsx'
import { useCardDrag } from '../drag/use-card-drag.tsx'
import { DraggedRow } from './dragged-row.tsx'
import { revealRow } from './reveal-row.ts'
import { EMPTY_STATUS_PAGE, StatusAccordionItem } from './status-accordion-item.tsx'

const noIssues: readonly string[] = []

/** The opaque background lets the browser scroll without repainting. */
const scrollerClass =
  '@container relative h-full scroll-pt-12.5 scroll-pb-16 overscroll-contain overflow-y-scroll bg-page-canvas pb-16'

/** Shows issues as rows, grouped by status. */
export function ListView({
  issues: loaded,
  visibleStatuses,
  childProgressMap,
  projectMap,
  projectId,
  statusPagination,
  onMoveIssue,
  onCreateIssue,
}: IssueViewProps) {
  const { entryOf } = useIssueStatuses(useWorkspaceId())
  const collapsed = useViewStore((state) => state.listCollapsedStatuses)
  const toggleCollapsed = useViewStore((state) => state.toggleListCollapsed)
  const isManualOrder = useViewStore((state) => state.sortBy === 'position')

  const groups = useMemo(() => visibleStatuses.map(statusColumn), [visibleStatuses])
  const cached = useArrangedIssues(loaded, groups, 'status')
  const rules = useMemo(() => {
    const byId = new Map(groups.map((group) => [group.id, dropColumnOf(group)]))
    return { isManualOrder, columnOf: (id: string) => byId.get(id) }
  }, [groups, isManualOrder])
  const { columns, issues, handlers, handoffDialog } = useCardDrag({ ...cached, rules, onMoveIssue })

  const expanded = useMemo(() => groups.filter(({ status }) => !collapsed.includes(status)), [groups, collapsed])
  const published = useMemo(() => [expanded.flatMap(({ id }) => columns[id] ?? noIssues)], [expanded, columns])
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const reveal = useCallback(
    (issueId: string) => {
      const group = expanded.find(({ id }) => columns[id]?.includes(issueId))
      if (scroller && group) revealRow(scroller, group.id, columns[group.id]!, issueId)
    },
    [scroller, expanded, columns],
  )
  usePublishedColumns(published, reveal)

  const scrollKey = useScrollKey('list')
  const restore = useRestoredScrollRef(scrollKey)
  const attachScroller = useCallback(
    (element: HTMLElement | null) => {
      setScroller(element)
      restore(element)
    },
    [restore],
  )

  const [isDragging, setDragging] = useState(false)
  const dragHandlers: DragHandlers = {
    ...handlers,
    onStart(id) {
      setDragging(true)
      handlers.onStart(id)
    },
    onEnd(id, over) {
      setDragging(false)
      return handlers.onEnd(id, over)
    },
    onCancel(id) {
      setDragging(false)
      handlers.onCancel(id)
    },
  }

  const idLength = useMemo(() => longestIdentifier(loaded), [loaded])
  const rowsAbove = countRowsAbove(expanded, columns)
  const list = (
    <div
      ref={attachScroller}
      data-tab-scroll-root={scrollKey}
      style={{ '--identifier-length': idLength } as CSSProperties}
      className={scrollerClass}
    >
      {groups.map(({ id, status }) => (
        <StatusAccordionItem
          key={id}
          status={status}
          issueIds={columns[id] ?? noIssues}
          issueMap={issues}
          childProgressMap={childProgressMap}
          projectMap={projectMap}
          page={statusPagination.get(status) ?? EMPTY_STATUS_PAGE}
          projectId={projectId}
          onCreateIssue={onCreateIssue}
          dragEnabled={onMoveIssue !== undefined}
          isArchived={Boolean(entryOf(status)?.archived_at)}
          isExpanded={rowsAbove.has(id)}
          disableSorting={!isManualOrder}
          rowsAbove={rowsAbove.get(id) ?? 0}
          scrollParent={scroller}
          isDragging={isDragging}
          onToggle={toggleCollapsed}
        />
      ))}
    </div>
  )
  if (!onMoveIssue) return list
  return (
    <IssueDragArea
      {...dragHandlers}
      overlay={(id) => {
        const issue = issues.get(id)
        return issue && <DraggedRow issue={issue} />
      }}
    >
      {list}
      {handoffDialog}
    </IssueDragArea>
  )
}

/** Returns the longest identifier, which determines the width of that column. All titles are then aligned. */
const longestIdentifier = (issues: IssueViewProps['issues']) =>
  issues.reduce((longest, { identifier }) => Math.max(longest, identifier.length), 0)

function countRowsAbove(expanded: readonly { id: string }[], columns: ColumnMap): ReadonlyMap<string, number> {
  let rows = 0
  const above = new Map<string, number>()
  for (const { id } of expanded) {
    above.set(id, rows)
    rows += columns[id]?.length ?? 0
  }
  return above
}
