import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueViewState, IssueViewStore } from '@quorvel/core/issues/stores/view-state.ts'

/**
 * Restores the filters that define a built-in view after a user has changed them. Users can add filters of other
 * dimensions, which narrow the view. Another value in the same dimension would widen it, because the values of a
 * dimension are combined with "or".
 */
export function keepFixedFilters(store: IssueViewStore, { raw, agentRunning }: IssueViewBaseline): void {
  const { agentRunningFilter, agentIdleFilter, relationFilters, negatedFilters } = store.getState()
  const patch: Partial<IssueViewState> = {}
  if (agentRunning && (!agentRunningFilter || agentIdleFilter))
    Object.assign(patch, { agentRunningFilter: true, agentIdleFilter: false })
  const fixed = raw.relationFilters
  if (fixed.length > 0) {
    const isSame = relationFilters.length === fixed.length && fixed.every((held) => relationFilters.includes(held))
    if (!isSame) patch.relationFilters = [...fixed]
    if (negatedFilters.includes('relation'))
      patch.negatedFilters = negatedFilters.filter((dimension) => dimension !== 'relation')
  }
  // Skip empty updates. This function runs after each change of the store, so it would otherwise call itself forever.
  if (Object.keys(patch).length > 0) store.setState(patch)
}
