import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { dropZone } from '@quorvel/ui/drag/marks.ts'
import { memo, useMemo, type ReactNode } from 'react'
import { startsOf } from '../../../windowing/stack-items.ts'
import { useRestoredScrollRef } from '../../../platform/scroll-restoration.tsx'
import { isStatusGroup, type BoardGroup, type IssueMap } from '../../grouping/board-group.ts'
import { useScrollKey } from '../../surface/context/view-store.tsx'
import type { IssueViewProps } from '../../surface/views/issue-view-props.ts'
import { cardItems, CardStack } from '../../card/card-stack.tsx'
import { BranchLoadMore } from '../../surface/paging/branch-load-more.tsx'
import { ColumnDropState } from './column-drop-state.tsx'
import { ColumnHead } from './column-head.tsx'

export interface BoardColumnProps extends Pick<
  IssueViewProps,
  'childProgressMap' | 'projectMap' | 'projectId' | 'onCreateIssue'
> {
  group: BoardGroup
  issueIds: readonly string[]
  /**
   * Undefined while the column is far outside the visible part. It then doesn't render its cards and isn't
   * affected by changes of issues.
   */
  issueMap: IssueMap | undefined
  /** Undefined if only the number of loaded issues is known. */
  totalCount?: number
  footer?: ReactNode
  /** Whether some of its issues haven't been loaded yet. */
  hasMore?: boolean
  /** The translated name of the field that the cards are sorted by, such as "Priority". Undefined if people order the cards by hand. */
  orderLabel?: string
  isArchived?: boolean
  /** The measured heights of the cards by issue id. */
  heights: Map<string, number>
}

export const BoardColumn = memo(function BoardColumn({
  group,
  issueIds,
  issueMap,
  totalCount,
  footer,
  hasMore = false,
  orderLabel,
  isArchived = false,
  heights,
  projectId,
  onCreateIssue,
  ...maps
}: BoardColumnProps) {
  const { t } = useT('issues')
  const statusLabel = useStatusLabel(useWorkspaceId())
  const scrollKey = useScrollKey(`board:${group.id}`)
  const count = totalCount ?? issueIds.length
  return (
    <section
      aria-label={isStatusGroup(group) ? statusLabel(group.status) : group.title}
      data-qv="board-column"
      className={cn(
        'relative flex w-70 flex-none flex-col rounded-board-column bg-surface-sunken contain-strict',
        !issueMap && '[content-visibility:auto]',
      )}
    >
      <ColumnHead
        group={group}
        count={count}
        projectId={projectId}
        onCreateIssue={isArchived ? undefined : onCreateIssue}
      />
      <div
        {...dropZone(group.id)}
        ref={useRestoredScrollRef(scrollKey)}
        data-tab-scroll-root={scrollKey}
        // The scrollbar is in the margin next to the cards, so that all cards have the same width. The opaque background lets
        // the browser scroll without repainting.
        className="relative min-h-50 flex-1 scroll-pb-1.5 overflow-x-hidden overflow-y-scroll overscroll-y-contain bg-inherit pl-1.5 [overflow-anchor:none] [&::-webkit-scrollbar]:w-1.5"
      >
        {issueMap ? (
          <>
            {issueIds.length === 0 && !hasMore && (
              <p className="py-9 text-center text-caption text-muted-foreground">{t(($) => $.board.empty_column)}</p>
            )}
            <CardStack
              {...maps}
              {...{ issueIds, issueMap, projectId, heights }}
              disableSorting={orderLabel !== undefined}
            />
            {footer}
          </>
        ) : (
          // Reserves the height of the cards, so that the scroll position is kept.
          <div style={{ height: startsOf(cardItems(issueIds, heights)).at(-1) }} />
        )}
      </div>
      {issueMap && <ColumnDropState group={group} orderLabel={orderLabel} isArchived={isArchived} />}
    </section>
  )
})

interface ServerPaginatedBoardColumnProps extends Omit<BoardColumnProps, 'totalCount' | 'footer' | 'hasMore'> {
  page?: BranchPagination
}

/** A column whose issues are loaded in pages. */
export const ServerPaginatedBoardColumn = memo(function ServerPaginatedBoardColumn({
  page,
  ...column
}: ServerPaginatedBoardColumnProps) {
  const footer = useMemo(() => page && <BranchLoadMore page={page} />, [page])
  return (
    <BoardColumn
      {...column}
      totalCount={page?.total ?? column.group.totalCount}
      footer={footer}
      hasMore={page && (page.hasMore || page.isError)}
    />
  )
})
