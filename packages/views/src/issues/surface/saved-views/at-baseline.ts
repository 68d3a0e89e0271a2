import { hashQueryKey } from '@quorvel/core/cache/hash-query-key.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueViewState } from '@quorvel/core/issues/stores/view-state.ts'
import { issueTableFilters } from '@quorvel/core/issues/surface/table-query.ts'

/** Whether a page filters by nothing but what defines its view. Filters that ask the server for the same mean the same. */
export function isAtBaseline(state: IssueViewState, { raw }: IssueViewBaseline): boolean {
  const meaning = ({ agentRunningFilter, agentIdleFilter, unreadFilter, ...filters }: IssueViewBaseline['raw']) => [
    issueTableFilters({ ...filters, agentRunningFilter, agentIdleFilter, unreadFilter }, { kind: 'workspace' }, ''),
    agentRunningFilter,
    agentIdleFilter,
    unreadFilter,
  ]
  return state.dateFilter === null && hashQueryKey(meaning(state)) === hashQueryKey(meaning(raw))
}
