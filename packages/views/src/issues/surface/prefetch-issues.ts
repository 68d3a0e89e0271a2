import { getIssueSurfaceViewStore } from '@quorvel/core/collections/issues/surface-view-stores.ts'
import { buildIssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import { visibleStatusKeys } from '@quorvel/core/issue-statuses/status-columns.ts'
import { issueStatusListOptions } from '@quorvel/core/issue-statuses/status-list.ts'
import { statusColumnFilter } from '@quorvel/core/issues/filters/status-columns.ts'
import { branchPageOptions } from '@quorvel/core/issues/surface/branches/branch-pages.ts'
import { statusBranchPlan } from '@quorvel/core/issues/surface/branches/use-issue-status-branches.ts'
import { issueScopeKey, type IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import { issueStatusCountsOptions } from '@quorvel/core/issues/surface/table-options.ts'
import { issueTableQuery } from '@quorvel/core/issues/surface/table-query.ts'
import { todayDateOnly } from '@quorvel/core/lib/dates.ts'
import { getCurrentWsId } from '@quorvel/core/platform/workspace-identity.ts'
import type { QueryClient } from '@tanstack/react-query'
import { loadsByStatus, queryViewOf } from './controller/use-surface-view.ts'
import { issueViews } from './views/issue-views.tsx'

/**
 * Loads what a page of issues shows first with its stored view settings: the code of the view, the statuses, and the
 * first issues of each status. Loads no issues if the page doesn't load them by status, or needs other data to filter
 * them.
 */
export async function prefetchIssues(cache: QueryClient, ws: string, scope: IssueSurfaceScope): Promise<void> {
  const catalogOptions = issueStatusListOptions(ws)
  const catalog = cache.prefetchQuery(catalogOptions)
  const view = queryViewOf(getIssueSurfaceViewStore(issueScopeKey(scope)).getState())
  void issueViews[view.viewMode]?.preload()
  if (!loadsByStatus(view) || view.agentRunningFilter || view.unreadFilter) return catalog

  const query = issueTableQuery({ scope, view, today: todayDateOnly() })
  const { statuses, hiddenStatuses, negated } = statusColumnFilter(
    view.statusFilters,
    view.negatedFilters.includes('status'),
    view.advancedFilter,
    view.hiddenStatuses,
  )
  const prefetchRows = async () => {
    const known = buildIssueStatusCatalog(cache.getQueryData(catalogOptions.queryKey)?.statuses)
    const plan = statusBranchPlan(ws, query, visibleStatusKeys(statuses, hiddenStatuses, known, negated))
    await Promise.all(plan.branches.map((branch) => prefetchRowPage(cache, branchPageOptions(plan, branch, null))))
  }
  // Issues with a built-in status are loaded at once, the others when the workspace's own statuses are known.
  await Promise.all([
    cache.prefetchQuery(issueStatusCountsOptions(ws, query)),
    prefetchRows(),
    // The window may show another workspace by the time the statuses have loaded.
    catalog.then(() => (getCurrentWsId() === ws ? prefetchRows() : undefined)),
  ])
}

/** Prefetches a page of rows. Removes a failed request from the cache, because the issue page would show its error until the user retries. */
async function prefetchRowPage(cache: QueryClient, options: ReturnType<typeof branchPageOptions>): Promise<void> {
  await cache.prefetchQuery(options)
  const entry = cache.getQueryCache().find({ queryKey: options.queryKey, exact: true })
  if (entry?.state.status === 'error' && !entry.isActive()) cache.getQueryCache().remove(entry)
}
