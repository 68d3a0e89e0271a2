import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useIsDragOver } from '@quorvel/ui/drag/drop-target.ts'
import { dropZone } from '@quorvel/ui/drag/marks.ts'
import { memo } from 'react'
import type { IssueMap } from '../grouping/board-group.ts'
import { statusGroupId } from '../grouping/group-ids.ts'
import type { IssueViewProps } from '../surface/views/issue-view-props.ts'
import { ListLoadMoreFooter } from '../surface/paging/list-load-more-footer.tsx'
import { GroupHeader } from './group-header.tsx'
import { DraggableListRow, ListRow, rowParity, FastScrollRow } from './list-row.tsx'
import { WindowedRows } from './windowed-rows.tsx'

const ignore = () => {}

/** Of a status that the server has told nothing about. */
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
  /** The rows are sorted by some field, so that others can't be put between them. */
  disableSorting: boolean
  /** How many rows the groups above show. */
  rowsAbove: number
  /** Null until the list is on the page. */
  scrollParent: HTMLElement | null
  /** Some row is on its way: until it lies there, nothing folds, and no group takes its room away from under the pointer. */
  isDragging: boolean
  onToggle: (status: string) => void
}

/** The issues of one status under its heading. */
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
  const toggle = () => {
    if (!isDragging) onToggle(status)
  }
  const row = (index: number, isFastScroll: boolean) => {
    const issue = issueMap.get(issueIds[index]!)
    if (!issue) return null
    if (isFastScroll) return <FastScrollRow key={issue.id} issue={issue} />
    const shared = {
      issue,
      parity: rowParity(index),
      childProgress: childProgressMap.get(issue.id),
      // A project's own page doesn't repeat it on every row.
      project: issue.project_id === projectId ? undefined : projectMap.get(issue.project_id ?? ''),
    }
    return dragEnabled ? (
      <DraggableListRow key={issue.id} {...shared} disableSorting={disableSorting} />
    ) : (
      <ListRow key={issue.id} {...shared} />
    )
  }
  return (
    // The browser keeps the group in its place when others change. Within it that is up to the rows.
    <div {...(dragEnabled && dropZone(groupId))} className="[&>*]:[overflow-anchor:none]">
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
        <WindowedRows groupId={groupId} ids={issueIds} above={rowsAbove} scroller={scrollParent} keepsRoom={isDragging}>
          {row}
        </WindowedRows>
      )}
      {isExpanded && <GroupEnd page={page} isEmpty={issueIds.length === 0} />}
    </div>
  )
})

/** So far below that the next page is there before rows of the next group are drawn, which it would only push away again. */
const READS_AHEAD = '100px 0px 1000px'

function GroupEnd({ page, isEmpty }: { page: BranchPagination; isEmpty: boolean }) {
  const { t } = useT('issues')
  const { hasMore, isLoading, isFetching, isError, total, loaded, loadMore, retry } = page
  // Where rows that are not loaded yet are still to come, the group is not empty.
  if (isEmpty && !isError && !hasMore)
    return <p className="flex h-9 items-center px-4 text-body text-faint-foreground">{t(($) => $.list.empty_status)}</p>
  return (
    <ListLoadMoreFooter
      key={loaded}
      rootMargin={READS_AHEAD}
      hasMore={hasMore}
      isLoading={isLoading || isFetching}
      total={total}
      onLoadMore={loadMore}
      isError={isError}
      onRetry={retry}
      errorLabel={isEmpty ? t(($) => $.detail.section_load_failed_retry) : undefined}
    />
  )
}
