import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueViewState, IssueViewStore } from '@quorvel/core/issues/stores/view-state.ts'

/**
 * Puts back what defines a built-in view. Other filters only narrow it; more values in one of these would widen it, since the values of
 * one dimension are alternatives.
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
  // Writing nothing ends what the write itself sets off.
  if (Object.keys(patch).length > 0) store.setState(patch)
}
