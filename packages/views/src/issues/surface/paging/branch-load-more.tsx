import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import { ListLoadMoreFooter, type ListLoadMoreFooterProps } from './list-load-more-footer.tsx'

interface BranchLoadMoreProps extends Pick<ListLoadMoreFooterProps, 'errorLabel' | 'rootMargin'> {
  page: BranchPagination
}

/** Loads the next page of a column, cell or section when it becomes visible. */
export const BranchLoadMore = ({ page, ...props }: BranchLoadMoreProps) => (
  <ListLoadMoreFooter
    // The key remounts the footer after each page. If it is still visible, it then loads the next page at once.
    key={page.loaded}
    hasMore={page.hasMore}
    isLoading={page.isLoading || page.isFetching}
    total={page.total}
    onLoadMore={page.loadMore}
    isError={page.isError}
    onRetry={page.retry}
    {...props}
  />
)
