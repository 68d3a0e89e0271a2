/*
 * Draws one board column: a head with the count, a scrolling drop zone for the cards, and a drop
 * state. BoardColumn turns ids into issues and hands ColumnCards the issues, the footer, the floor
 * that holds the scroller open, and the ref that enters a long list in `lists`. A column that
 * isn't near keeps its section, head and drop zone but mounts no cards. ServerPaginatedBoardColumn
 * wraps it and derives total, footer and hasMore from a page.
 */
import { useSameList } from '@quorvel/core/issues/surface/branches/use-same-list.ts'
import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { dropZone } from '@quorvel/ui/drag/marks.ts'
import { memo, useCallback, useMemo, useRef, useState, type ReactNode } from 'react'
import type { VirtuosoHandle } from 'react-virtuoso'
import { useRestoredScrollRef } from '../../../../platform/scroll-restoration.tsx'
import type { BoardGroup } from '../../../utils/groups/board-group.ts'
import type { IssueViewProps } from '../../../utils/view/issue-view-props.ts'
import { ListLoadMoreFooter } from '../../paging/list-load-more-footer.tsx'
import { SLIM_SCROLL_BARS } from '../slim-scroll-bars.ts'
import { BOARD_CARD_ESTIMATED_HEIGHT, ColumnCards } from './column-cards.tsx'
import { ColumnDropState } from './column-drop-state.tsx'
import { ColumnHead } from './column-head.tsx'

export interface BoardColumnProps extends Pick<
  IssueViewProps,
  'childProgressMap' | 'projectMap' | 'projectId' | 'onCreateIssue'
> {
  group: BoardGroup
  issueIds: readonly string[]
  issueMap: ReadonlyMap<string, Issue>
  /** Absent where only the loaded issues are known. */
  totalCount?: number
  footer?: ReactNode
  /** Some of its issues have not been read yet. */
  hasMore?: boolean
  /** By what the cards are sorted, where people can't arrange them. */
  orderLabel?: string
  isArchived?: boolean
  /** Near enough to what can be seen to draw its cards. */
  isNear?: boolean
  /** The long columns that have their cards, by group. */
  lists: Map<string, VirtuosoHandle>
}

const none: readonly Issue[] = []

export const BoardColumn = memo(function BoardColumn({
  group,
  issueIds,
  issueMap,
  totalCount,
  footer,
  hasMore = false,
  orderLabel,
  isArchived = false,
  isNear = true,
  lists,
  projectId,
  onCreateIssue,
  ...maps
}: BoardColumnProps) {
  const { t } = useT('issues')
  const keep = useSameList<Issue>()
  // An id that the map lacks falls out here but still counts below: a, b, c without b give two
  // cards and, when no total is given, a count of 3.
  const issues = isNear ? keep(issueIds.flatMap((id) => issueMap.get(id) ?? [])) : none
  const count = totalCount ?? issueIds.length
  const floor = useRef<HTMLSpanElement>(null)
  // Taken once at mount: React sees the same height on later renders, so it doesn't write over
  // what ColumnCards does to the floor's style. Twelve ids give 12 × 110 = 1320 px.
  const [firstHeight] = useState(issueIds.length * BOARD_CARD_ESTIMATED_HEIGHT)
  // Its identity has to last, since a changed ref callback is called with null and then with the
  // handle again, which would take the list out of `lists` and put it back.
  const list = useCallback(
    (handle: VirtuosoHandle | null) => {
      // Null comes when the long list unmounts, for instance when the column is no longer near,
      // and the entry goes with it.
      if (handle) lists.set(group.id, handle)
      else lists.delete(group.id)
    },
    [lists, group.id],
  )
  // The section stays while the column is far, because nearColumns measures the first
  // `board-column` to find the pitch. Under strict containment the cards can't size it. The floor
  // is an absolute strip one pixel wide: it only lends the scroller height, so that a scroll
  // position has somewhere to be before there are cards.
  return (
    <section
      data-qv="board-column"
      className="relative flex w-70 flex-none flex-col rounded-board-column bg-surface-sunken contain-strict [content-visibility:auto]"
    >
      <ColumnHead
        group={group}
        count={count}
        projectId={projectId}
        onCreateIssue={isArchived ? undefined : onCreateIssue}
      />
      <div
        {...dropZone(group.id)}
        ref={useRestoredScrollRef(`board:${group.id}`)}
        data-tab-scroll-root={`board:${group.id}`}
        className={cn(
          SLIM_SCROLL_BARS,
          'relative min-h-50 flex-1 overflow-x-hidden overflow-y-scroll overscroll-y-contain pl-1.5',
        )}
      >
        <span ref={floor} aria-hidden className="absolute top-0 w-px" style={{ height: firstHeight }} />
        {isNear && (
          <>
            {issueIds.length === 0 && !hasMore && (
              <p className="py-9 text-center text-caption text-muted-foreground">{t(($) => $.board.empty_column)}</p>
            )}
            <ColumnCards
              {...maps}
              issues={issues}
              projectId={projectId}
              disableSorting={orderLabel !== undefined}
              footer={footer}
              list={list}
              floor={floor}
            />
          </>
        )}
      </div>
      {isNear && <ColumnDropState group={group} orderLabel={orderLabel} isArchived={isArchived} />}
    </section>
  )
})

interface ServerPaginatedBoardColumnProps extends Omit<BoardColumnProps, 'totalCount' | 'footer' | 'hasMore'> {
  /**
   * Without it there is no footer, the count falls back to the group's own total, and hasMore to
   * false.
   */
  page?: BranchPagination
}

/** A column whose issues the server hands out in pages. */
export const ServerPaginatedBoardColumn = memo(function ServerPaginatedBoardColumn({
  page,
  ...column
}: ServerPaginatedBoardColumnProps) {
  // ColumnCards is memoized, and a new footer element on each render would make it render again.
  const footer = useMemo(
    () =>
      page && (
        <ListLoadMoreFooter
          // A page can end in view: the next one is asked for at once, since nobody could scroll the end in again.
          key={page.loaded}
          hasMore={page.hasMore}
          isLoading={page.isLoading || page.isFetching}
          total={page.total}
          onLoadMore={page.loadMore}
          isError={page.isError}
          onRetry={page.retry}
        />
      ),
    [page],
  )
  // A failed page counts as more to come; otherwise a column without ids would call itself empty
  // although reading it failed.
  return (
    <BoardColumn
      {...column}
      totalCount={page?.total ?? column.group.totalCount}
      footer={footer}
      hasMore={page && (page.hasMore || page.isError)}
    />
  )
})
