/*
 * Renders the sidebar row of a built-in issue view and works out the request for the issues listed
 * under it. `useBuiltinRequest` waits for the issue statuses and, for the "working" view, for the
 * agents' tasks, then builds the parameters. These go to `ViewRow` for the expandable list and to
 * `useListedCount` for the number beside the label. The "working" view takes its number from the
 * tasks instead.
 */
import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { builtinViewItemId, type BuiltinViewKey } from '@quorvel/core/issue-views/builtin-views.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { combineFilterDependencies, filterDependencyState } from '@quorvel/core/issues/surface/filter-dependency.ts'
import { useSidebarProjectPrefs } from '@quorvel/core/issues/surface/sidebar/project-prefs.ts'
import { builtinSidebarRequest } from '@quorvel/core/issues/surface/sidebar/row-requests.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import {
  issueViewContainerKey,
  useActiveIssueViewStore,
  WORKSPACE_SCOPE,
} from '@quorvel/core/paths/active-issue-view.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { DropdownMenuItem, DropdownMenuSeparator } from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { EyeOff, Link } from 'lucide-react'
import { memo, useMemo } from 'react'
import { BUILTIN_VIEW_ICON, useBuiltinViewLabel } from '../../../../issues/saved-views/builtin-view-names.ts'
import { useBuiltinViewNavigation } from '../../../../issues/saved-views/use-builtin-view-navigation.ts'
import type { IssueViewActions } from '../../../../issues/saved-views/use-issue-view-actions.ts'
import { useListedCount } from './use-listed-count.ts'
import { ViewRow, type ViewRowRequest } from './view-row.tsx'

interface BuiltinViewRowProps {
  wsId: string
  builtin: BuiltinViewKey
  /** Whether the issues page is open. It can show several views. */
  isItsPage: boolean
  /** Whether the row is highlighted for the open issue, because no other row contains that issue. */
  isItsIssue: boolean
  activeIssueId: string | null
  actions: IssueViewActions
}

/** Memoised, because the section renders on every navigation. */
export const BuiltinViewRow = memo(function BuiltinViewRow({
  wsId,
  builtin,
  isItsPage,
  isItsIssue,
  activeIssueId,
  actions,
}: BuiltinViewRowProps) {
  const { t } = useT('layout')
  const labelOf = useBuiltinViewLabel()
  const { hrefFor, prepare } = useBuiltinViewNavigation()
  // Null means that no view is stored as active for the workspace's issues page.
  const active = useActiveIssueViewStore((views) => views.active[issueViewContainerKey(wsId, WORKSPACE_SCOPE)] ?? null)
  const showCount = useSidebarTreeStore((tree) => tree.viewsShowCount)
  const { request, workingCount } = useBuiltinRequest(wsId, builtin)
  // The "working" row is left out, because its number is already known from the tasks and a count
  // request would be wasted.
  const listedCount = useListedCount(wsId, request.params, showCount && builtin !== 'working')
  const Icon = BUILTIN_VIEW_ICON[builtin]
  const id = builtinViewItemId(builtin)
  const href = hrefFor(builtin)

  // The "all issues" view is represented by null in the store, not by its own key. With null
  // stored, only that row is open; with "working" stored, only the "working" row is. The page must
  // be open too, since the stored value remains after leaving it.
  const isOpen = isItsPage && active === (builtin === 'all_issues' ? null : builtin)
  return (
    <ViewRow
      id={id}
      wsId={wsId}
      source={id}
      href={href}
      label={labelOf(builtin)}
      icon={<Icon />}
      active={isOpen || isItsIssue}
      request={request}
      count={showCount && builtin === 'working' ? workingCount : listedCount}
      activeIssueId={activeIssueId}
      onNavigateInPlace={() => prepare(builtin)}
      menu={
        <>
          <DropdownMenuItem onClick={() => void actions.copyLink(href)}>
            <Link />
            {t(($) => $.panels.work.view_copy_link)}
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem onClick={() => actions.sidebar.unstar(id)}>
            <EyeOff />
            {t(($) => $.panels.work.view_remove)}
          </DropdownMenuItem>
        </>
      }
    />
  )
})

/**
 * Lists each issue once, even if several agents work on it. Two running tasks for issue A and a
 * task for B that isn't running give only A, so the count is 1. Tasks without an issue are
 * dropped.
 */
const workingIssueIds = (tasks: AgentTask[]) => [
  ...new Set(tasks.flatMap(({ status, issue_id }) => (status === 'running' && issue_id ? [issue_id] : []))),
]

function useBuiltinRequest(wsId: string, builtin: BuiltinViewKey): { request: ViewRowRequest; workingCount: number } {
  const { issueSettings } = useSidebarProjectPrefs(wsId)
  const catalog = useIssueStatuses(wsId)
  const isWorking = builtin === 'working'
  // Hooks can't be called conditionally, so the query is set up for each built-in view, but its
  // result only counts as a dependency for "working". `select` is a function outside the
  // component, so React Query needn't run it again on a render with unchanged data.
  const working = useQuery({ ...agentTaskSnapshotOptions(isWorking ? wsId : ''), select: workingIssueIds })
  const { statuses } = catalog
  const ids = working.data
  // Statuses are needed by each view and are passed as data only once the catalog reports that it
  // has loaded. Errors and retries of both sources are merged into one state for the row.
  const needs = combineFilterDependencies(
    filterDependencyState(true, [
      { data: catalog.isLoaded ? statuses : undefined, isError: catalog.isError, refetch: catalog.retry },
    ]),
    filterDependencyState(isWorking, [working]),
  )
  const isMissing = needs.unresolved
  // Stays undefined until the dependencies are resolved, so no list is requested with incomplete
  // filters. The memo keeps the object's identity, on which the memo in `useListedCount` depends.
  const params = useMemo(
    () => (isMissing ? undefined : builtinSidebarRequest(builtin, issueSettings, statuses, ids)),
    [isMissing, builtin, issueSettings, statuses, ids],
  )
  return { request: { params, isError: needs.error, retry: needs.retry }, workingCount: ids?.length ?? 0 }
}
