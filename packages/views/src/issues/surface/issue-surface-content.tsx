import { workspaceWakeupSummariesOptions } from '@quorvel/core/issue-wakeups/wakeup-summaries.ts'
import { useSameList } from '@quorvel/core/issues/surface/branches/use-same-list.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { IssueViewMode } from '@quorvel/core/issues/stores/view-state.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useQuery } from '@tanstack/react-query'
import { useCallback, useEffect, useMemo, useState, type ReactNode } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useWarmRoute } from '../../navigation/use-warm-route.ts'
import { useTopAfterChange } from '../../windowing/use-top-after-change.ts'
import { BatchActionToolbar } from '../batch/batch-action-toolbar.tsx'
import { IssueContextMenuProvider } from '../menu/issue-context-menu-provider.tsx'
import { IssueFactsProvider } from './facts/issue-facts-provider.tsx'
import { ColumnStatusesProvider } from './context/column-statuses.tsx'
import { IssueSurfaceSelectionProvider } from './context/selection.tsx'
import { IssueSurfaceActionsProvider } from './context/surface-actions.tsx'
import { useViewStore } from './context/view-store.tsx'
import type { IssueSurfaceController, IssueSurfaceControllerInput } from './controller/issue-surface-controller.ts'
import { useIssueSurfaceController } from './controller/use-issue-surface-controller.ts'
import { orderOf } from './controller/use-surface-view.ts'
import { IssueCursorProvider } from './cursor/issue-cursor-provider.tsx'
import { IssuePeekHost } from '../peek/issue-peek-host.tsx'
import { DefaultEmptyState } from './states/default-empty-state.tsx'
import { FilterDependencyErrorState } from './states/filter-dependency-error-state.tsx'
import { FilteredEmptyState } from './states/filtered-empty-state.tsx'
import { IssueSurfaceSkeleton } from './states/issue-surface-skeleton.tsx'
import { isOffered, issueViews } from './views/issue-views.tsx'

/** The arguments for the render props of a page, such as `renderHeader`. */
export interface IssuePageContext {
  controller: IssueSurfaceController
  /** The issues after `clientFilter` was applied. */
  issues: readonly Issue[]
  canCreate: boolean
}

export interface IssueSurfaceContentProps extends IssueSurfaceControllerInput {
  allowCreate?: boolean
  renderHeader?: (page: IssuePageContext) => ReactNode
  renderEmpty?: (page: IssuePageContext) => ReactNode
  renderLoading?: (page: IssuePageContext) => ReactNode
  /** An additional filter in the client. Must be a stable function, because a new one filters all issues again. */
  clientFilter?: (issue: Issue) => boolean
  /** Returns whether to show the empty state if `clientFilter` removes all issues. */
  showClientEmpty?: (page: IssuePageContext) => boolean
  /** When to show the toolbar for selected issues. "list" means only in the list and the table. */
  batchToolbar?: 'always' | 'list' | 'never'
  contentClassName?: string
}

const WAKEUPS_EVERY_MS = 10_000
const modesOfRows: readonly IssueViewMode[] = ['list', 'table']
const modesWithCursor: readonly IssueViewMode[] = [...modesOfRows, 'board']
const noIssues: readonly Issue[] = []

export function IssueSurfaceContent({
  allowCreate = true,
  renderHeader,
  renderEmpty,
  renderLoading,
  clientFilter,
  showClientEmpty,
  contentClassName,
  batchToolbar = 'list',
  modes: allModes,
  ...input
}: IssueSurfaceContentProps) {
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const isGuest = useIsGuest(ws)
  const canCreate = allowCreate && !isGuest
  const modes = useMemo(() => allModes.filter(isOffered), [allModes])
  const controller = useIssueSurfaceController({ ...input, modes })
  const { viewMode: mode, actions, openCreateIssue, filterDependencyError: failure } = controller
  const View = issueViews[mode]!
  // Loads the view's code while the issues are loading.
  useEffect(() => void View.preload(), [View])
  useQuery({
    ...workspaceWakeupSummariesOptions(ws),
    enabled: !controller.isLoading, // the issues come first
    refetchInterval: WAKEUPS_EVERY_MS,
    // The rows subscribe to this query themselves, so the page doesn't need to rerender.
    notifyOnChangeProps: [],
  })

  const [tableIssues, setTableIssues] = useState(noIssues)
  const keepTableIssues = useSameList<Issue>()
  const onLoadedIssuesChange = useCallback(
    (loaded: readonly Issue[]) => setTableIssues(keepTableIssues(loaded)),
    [keepTableIssues],
  )
  if (mode !== 'table' && tableIssues.length > 0) setTableIssues(noIssues)

  const filtered = useCallback(
    (issues: readonly Issue[]) => (clientFilter ? issues.filter(clientFilter) : issues),
    [clientFilter],
  )
  const issues = useMemo(() => filtered(controller.issues), [filtered, controller.issues])
  const unfilteredIssues = useMemo(() => filtered(controller.swimlaneIssues), [filtered, controller.swimlaneIssues])
  const first = issues[0] ?? tableIssues[0]
  useWarmRoute('issue', first && paths.issueDetail(first.identifier))

  const lists = useTopAfterChange(useViewStore(useShallow(orderOf)), input.search ?? controller.tableSearch)

  const page: IssuePageContext = { controller, issues, canCreate }
  const isClientEmpty = clientFilter !== undefined && issues.length === 0 && (showClientEmpty?.(page) ?? true)
  const isEmpty = controller.isEmpty || isClientEmpty
  const hasBatchToolbar = batchToolbar === 'always' || (batchToolbar === 'list' && modesOfRows.includes(mode))
  const body = () => {
    if (failure) return <FilterDependencyErrorState kind={failure.kind} onRetry={failure.retry} />
    if (controller.isLoading) return renderLoading?.(page) ?? <IssueSurfaceSkeleton mode={mode} />
    if (isEmpty) {
      if (controller.hasActiveFilters) return <FilteredEmptyState />
      return renderEmpty?.(page) ?? <DefaultEmptyState {...page} />
    }
    return (
      <IssueCursorProvider
        issues={mode === 'table' ? tableIssues : issues}
        enabled={modesWithCursor.includes(mode)}
        selectable={hasBatchToolbar && mode !== 'board'}
      >
        <IssueFactsProvider>
          <View
            issues={mode === 'gantt' ? controller.filteredGanttIssues : issues}
            unfilteredIssues={unfilteredIssues}
            activeFilters={controller.activeFilters}
            visibleStatuses={controller.visibleStatuses}
            childProgressMap={controller.childProgressMap}
            projectMap={controller.projectMap}
            projectId={controller.projectId}
            onMoveIssue={controller.moveIssue}
            // The table can create issues even if the page's own "create" button is disabled.
            onCreateIssue={canCreate || (mode === 'table' && !isGuest) ? openCreateIssue : undefined}
            statusPagination={controller.statusPagination}
            groupBranches={controller.groupBranches}
            serverQuery={controller.tableQuerySpec}
            search={controller.tableSearch}
            onSearchChange={controller.setTableSearch}
            onLoadedIssuesChange={onLoadedIssuesChange}
            exportIssues={controller.exportTableIssues}
            resolveExportLookups={controller.resolveTableExportLookups}
          />
        </IssueFactsProvider>
      </IssueCursorProvider>
    )
  }

  return (
    <IssueSurfaceActionsProvider actions={actions}>
      <IssueSurfaceSelectionProvider selection={controller.selection}>
        <ColumnStatusesProvider statuses={controller.columnStatuses}>
          <IssueContextMenuProvider>
            {renderHeader?.(page)}
            <IssuePeekHost>
              <div ref={lists} className={cn('flex min-h-0 flex-1 flex-col', contentClassName)}>
                {body()}
              </div>
              {hasBatchToolbar && !isEmpty && <BatchActionToolbar issues={mode === 'table' ? tableIssues : issues} />}
            </IssuePeekHost>
          </IssueContextMenuProvider>
        </ColumnStatusesProvider>
      </IssueSurfaceSelectionProvider>
    </IssueSurfaceActionsProvider>
  )
}
