import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { IssueSortField, SortDirection } from '@quorvel/core/issues/stores/view-state.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { issuePullRequestSummariesOptions } from '@quorvel/core/source-control/issue-pull-requests.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useMemo, type MouseEvent } from 'react'
import { navigateWithIntent, resolveClickIntent } from '../../navigation/click-intent.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useViewStore, useViewStoreApi } from '../surface/context/view-store.tsx'
import type { TableViewProps } from '../surface/views/surface-view-props.ts'
import { usePageFacts } from '../surface/facts/use-issue-facts.ts'
import { isSystemColumn } from './columns/system-columns.ts'
import type { TableViewMeta } from './table-view-meta.ts'
import { useProperties } from './use-properties.ts'

interface TableViewMetaInput extends Pick<TableViewProps, 'childProgressMap' | 'onCreateIssue'> {
  projectMap: TableViewMeta['projectMap']
}

const noPullRequests: Record<string, PullRequest[]> = {}

export function useTableViewMeta({ projectMap, childProgressMap, onCreateIssue }: TableViewMetaInput): TableViewMeta {
  const ws = useWorkspaceId()
  const page = usePageFacts()
  const { properties, propertyById } = useProperties()
  const statusLabel = useStatusLabel(ws)
  const sortBy = useViewStore((state) => state.sortBy)
  const sortDirection = useViewStore((state) => state.sortDirection)
  const showsPullRequests = useViewStore(({ tableColumns }) => tableColumns.some(({ key }) => key === 'pull_requests'))
  const { data: pullRequests = noPullRequests } = useQuery({
    ...issuePullRequestSummariesOptions(ws),
    enabled: showsPullRequests,
  })

  const { t } = page
  const columnLabel = useCallback(
    (key: string) => {
      if (isSystemColumn(key)) return t(($) => $.table.columns[key])
      return propertyById.get(propertyIdFromViewKey(key) ?? '')?.name ?? t(($) => $.table.value_unavailable)
    },
    [t, propertyById],
  )

  const view = useViewStoreApi()
  const navigation = useNavigationActions()
  const actions = useMemo(() => {
    const { toggleTableColumn, reorderTableColumn, toggleTableParentCollapsed } = view.getState()
    return {
      toggleTableColumn,
      reorderTableColumn,
      toggleTableParentCollapsed,
      onSort(field: IssueSortField, direction: SortDirection) {
        view.getState().setSortBy(field)
        view.getState().setSortDirection(direction)
      },
    }
  }, [view])
  const { linkOf, change } = page.actions
  const openIssue = useCallback(
    (issue: Issue, event: MouseEvent) => {
      const { href, newTabTitle, onClick } = linkOf(issue)
      if (event.button === 0) onClick?.(event as MouseEvent<HTMLAnchorElement>)
      // The side peek has already handled this click. Middle clicks are always prevented by default.
      if (event.button === 0 && event.defaultPrevented) return
      navigateWithIntent(navigation, href, resolveClickIntent(event), newTabTitle)
    },
    [linkOf, navigation],
  )
  const createSubIssue = useMemo(
    () =>
      onCreateIssue &&
      ((parent: Issue) => onCreateIssue({ parent_issue_id: parent.id, project_id: parent.project_id ?? null })),
    [onCreateIssue],
  )

  return useMemo(
    () => ({
      ...actions,
      page,
      properties,
      propertyById,
      projectMap,
      childProgressMap,
      pullRequests,
      columnLabel,
      statusLabel,
      sortBy,
      sortDirection,
      updateIssue: change,
      openIssue,
      createSubIssue,
    }),
    [
      actions,
      page,
      properties,
      propertyById,
      projectMap,
      childProgressMap,
      pullRequests,
      columnLabel,
      statusLabel,
      sortBy,
      sortDirection,
      change,
      openIssue,
      createSubIssue,
    ],
  )
}
