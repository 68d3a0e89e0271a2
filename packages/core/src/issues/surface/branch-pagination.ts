/** The loaded pages of one group in a list, for the components that render it. */
export interface BranchPagination {
  total: number
  loaded: number
  hasMore: boolean
  isLoading: boolean
  isFetching: boolean
  isError: boolean
  loadMore: () => void
  retry: () => void
}
