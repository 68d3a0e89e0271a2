/** The pages of one branch of a list, as the screens that draw it see them. */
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
