import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useIsDragOver } from '@quorvel/ui/drag/drop-target.ts'
import { dropZone } from '@quorvel/ui/drag/marks.ts'
import { memo, type MouseEvent } from 'react'
import { flushSync } from 'react-dom'
import type { IssueMap } from '../grouping/board-group.ts'
import { statusGroupId } from '../grouping/group-ids.ts'
import type { IssueViewProps } from '../surface/views/issue-view-props.ts'
import { BranchLoadMore } from '../surface/paging/branch-load-more.tsx'
import { GroupHeader } from './group-header.tsx'
import { DraggableListRow, ListRow, rowParity, FastScrollRow } from './list-row.tsx'
import { ListRows } from './list-rows.tsx'

const ignore = () => {}

/** Used until the server has sent data for the status. */
export const EMPTY_STATUS_PAGE: BranchPagination = {
  total: 0,
  loaded: 0,
  hasMore: false,
  isLoading: false,
  isFetching: false,
  isError: false,
  loadMore: ignore,
  retry: ignore,
}

interface StatusAccordionItemProps extends Pick<
  IssueViewProps,
  'childProgressMap' | 'projectMap' | 'projectId' | 'onCreateIssue'
> {
  status: string
  issueIds: readonly string[]
  issueMap: IssueMap
  page: BranchPagination
  dragEnabled: boolean
  isArchived: boolean
  isExpanded: boolean
  /** Whether the rows are sorted by a field, so that others can't be dropped between them. */
  disableSorting: boolean
  /** How many rows the groups above show. */
  rowsAbove: number
  /** Null until the list is on the page. */
  scrollParent: HTMLElement | null
  /** While a row is dragged, groups can't be collapsed and don't shrink, so that nothing moves under the pointer. */
  isDragging: boolean
  onToggle: (status: string) => void
}

/** The issues of a status with their heading. */
export const StatusAccordionItem = memo(function StatusAccordionItem({
  status,
  issueIds,
  issueMap,
  childProgressMap,
  projectMap,
  projectId,
  page,
  dragEnabled,
  isArchived,
  isExpanded,
  disableSorting,
  rowsAbove,
  scrollParent,
  isDragging,
  onToggle,
  onCreateIssue,
}: StatusAccordionItemProps) {
  const groupId = statusGroupId(status)
  const isOver = useIsDragOver(groupId) && !isArchived
  const create = () => onCreateIssue?.({ status, ...(projectId && { project_id: projectId }) })
  /** Shows or hides the group's rows, and keeps its heading under the pointer. */
  const toggle = ({ currentTarget: heading }: MouseEvent<HTMLElement>) => {
    if (isDragging) return
    const { top } = heading.getBoundingClientRect()
    // Resets the browser's scroll anchoring, which could otherwise keep the next group in its place instead of this heading.
    scrollParent?.scrollBy(0, -1)
    flushSync(() => onToggle(status))
    scrollParent?.scrollBy(0, heading.getBoundingClientRect().top - top)
  }
  const row = (index: number, isFastScroll: boolean) => {
    const issue = issueMap.get(issueIds[index]!)
    if (!issue) return null
    if (isFastScroll) return <FastScrollRow key={issue.id} issue={issue} />
    const shared = {
      issue,
      parity: rowParity(index),
      childProgress: childProgressMap.get(issue.id),
      // A project's own page doesn't show the project on each row.
      project: issue.project_id === projectId ? undefined : projectMap.get(issue.project_id ?? ''),
    }
    return dragEnabled ? (
      <DraggableListRow key={issue.id} {...shared} disableSorting={disableSorting} />
    ) : (
      <ListRow key={issue.id} {...shared} />
    )
  }
  return (
    // Only the group and its rows can be the browser's scroll anchor. If it were the end of the rows, the next page would
    // be inserted above the visible part.
    <div {...(dragEnabled && dropZone(groupId))} className="[&>:not([data-group-rows])]:[overflow-anchor:none]">
      <GroupHeader
        status={status}
        issueIds={issueIds}
        total={page.total}
        isExpanded={isExpanded}
        isDropTarget={isOver && !isExpanded}
        onToggle={toggle}
        onCreate={onCreateIssue && !isArchived ? create : undefined}
      />
      {isExpanded && issueIds.length > 0 && (
        <ListRows groupId={groupId} ids={issueIds} above={rowsAbove} scroller={scrollParent} keepsRoom={isDragging}>
          {row}
        </ListRows>
      )}
      {isExpanded && <GroupEnd page={page} isEmpty={issueIds.length === 0} />}
    </div>
  )
})

/** Loads the next page before the next group becomes visible, because new rows would push that group away again. */
const READS_AHEAD = '100px 0px 1000px'

function GroupEnd({ page, isEmpty }: { page: BranchPagination; isEmpty: boolean }) {
  const { t } = useT('issues')
  // The group isn't empty if it still has rows to load.
  if (isEmpty && !page.isError && !page.hasMore)
    return <p className="flex h-9 items-center px-4 text-body text-faint-foreground">{t(($) => $.list.empty_status)}</p>
  return (
    <BranchLoadMore
      page={page}
      rootMargin={READS_AHEAD}
      errorLabel={isEmpty ? t(($) => $.detail.section_load_failed_retry) : undefined}
    />
  )
}
