import { statusColumnKeys, visibleStatusKeys } from '@quorvel/core/issue-statuses/status-columns.ts'
import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import type { IssueFilterFields } from '@quorvel/core/issues/filters/filter-fields.ts'
import { statusColumnFilter } from '@quorvel/core/issues/filters/status-columns.ts'
import { useSameList } from '@quorvel/core/issues/surface/branches/use-same-list.ts'
import { useColumnWorkflow, workflowColumns } from '@quorvel/core/issues/surface/workflow-columns.ts'
import { useMemo } from 'react'

interface StatusColumnsInput extends Pick<IssueFilterFields, 'statusFilters' | 'negatedFilters' | 'advancedFilter'> {
  wsId: string
  projectId: string | undefined
  catalog: IssueStatusCatalog
  hiddenStatusKeys: string[]
  /** Whether the page has issues with a status. False if that isn't known yet. */
  hasIssues: (status: string) => boolean
}

export interface StatusColumns {
  visibleStatuses: readonly string[]
  columnStatuses: readonly string[]
}

/** Returns the statuses that have a visible column or section, and all that could have one. */
export function useStatusColumns({
  wsId,
  projectId,
  catalog,
  statusFilters,
  negatedFilters,
  advancedFilter,
  hiddenStatusKeys,
  hasIssues,
}: StatusColumnsInput): StatusColumns {
  const chosen = useMemo(
    () => statusColumnFilter(statusFilters, negatedFilters.includes('status'), advancedFilter, hiddenStatusKeys),
    [statusFilters, negatedFilters, advancedFilter, hiddenStatusKeys],
  )
  const { statuses, negated, hiddenStatuses } = chosen
  const { workflow } = useColumnWorkflow(wsId, projectId, statuses.length > 0 && !negated)
  const { workflow: ofAll } = useColumnWorkflow(wsId, projectId, false)
  const keepVisible = useSameList<string>()
  const keepAll = useSameList<string>()
  return useMemo(() => {
    // Workflows can still give an archived status to issues, which must not vanish.
    const archived = catalog.statuses.flatMap(({ key, archived_at }) => (archived_at && hasIssues(key) ? [key] : []))
    const shownArchived = statuses.length > 0 ? [] : archived.filter((key) => !hiddenStatuses.includes(key))
    const visible = visibleStatusKeys(statuses, hiddenStatuses, catalog, negated)
    return {
      visibleStatuses: keepVisible(workflowColumns([...visible, ...shownArchived], workflow, hasIssues)),
      columnStatuses: keepAll(workflowColumns([...statusColumnKeys(catalog), ...archived], ofAll, hasIssues)),
    }
  }, [statuses, hiddenStatuses, negated, catalog, workflow, ofAll, hasIssues, keepVisible, keepAll])
}
