/*
 * Loads one project by its id and chooses between three screens: the loaded page, a skeleton while
 * the first request runs, and a failure notice. The loaded page holds what its parts share, namely
 * the current tab and whether the workflow sheet is open, and hands callbacks to the header, the
 * side panel and the tab body. Edits from the overview body and the properties panel go through
 * one update function. A choice in the breakdown travels up through the insights to a helper that
 * rewrites the filters of the project's issue list and then switches the tab.
 */
import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import { useRecordProjectVisit } from '@quorvel/core/chat/use-record-visit.ts'
import { getIssueSurfaceViewStore } from '@quorvel/core/collections/issues/surface-view-stores.ts'
import { emptyFilterFields } from '@quorvel/core/issues/filters/filter-fields.ts'
import { issueScopeKey } from '@quorvel/core/issues/surface/query-plan.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { issueViewContainerKey, useActiveIssueViewStore } from '@quorvel/core/paths/active-issue-view.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectDetailOptions } from '@quorvel/core/projects/project-list.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { useQuery } from '@tanstack/react-query'
import { FileQuestion, TriangleAlert } from 'lucide-react'
import { useMemo, useState, type ReactNode } from 'react'
import { UnsavedTextsOfRecord } from '../../editor/unsaved-text/unsaved-texts-of-record.tsx'
import { ProjectIssues } from '../../issues/screens/project-issues.tsx'
import { CollectionPageState } from '../../layout/collection-list/collection-page-state.tsx'
import { ObjectPageFrame } from '../../layout/object-page/object-page.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useRegisterCommandBarContext } from '../../search/command-bar-context.ts'
import { ProjectWorkflowSheet } from '../../workflows/project-workflow-sheet.tsx'
import { ArchivedProjectNotice } from '../components/archived-project-notice.tsx'
import type { ProjectPatch } from '../fields/project-badges.tsx'
import { useChangeProject } from '../fields/use-change-project.ts'
import { ProjectActivityPage } from './project-activity-feed.tsx'
import type { BreakdownFilter } from './project-breakdown.tsx'
import { PROJECT_DETAIL_LAYOUT_ID, ProjectDetailSkeleton } from './project-detail-skeleton.tsx'
import { ProjectHeader, ProjectTabs, type ProjectTab } from './project-header.tsx'
import { ProjectInsights } from './project-insights.tsx'
import { ProjectOverviewBody } from './project-overview-body.tsx'
import { ProjectPropertiesPanel } from './project-properties-panel.tsx'
import { useProjectTab } from './use-project-tab.ts'

export function ProjectDetailPage({ projectId }: { projectId: string }) {
  const ws = useWorkspaceId()
  const query = useQuery(projectDetailOptions(ws, projectId))
  const { data: project, error } = query
  // A 404 wins over cached data: the query may still hold the project from an earlier load, and
  // the page must then show the failure notice instead. An error such as a 500 does not have this
  // effect.
  const isGone = hasStatus(error, 404)
  // This hook and the next one stand above the returns, because React needs the same hooks in the
  // same order on every render. Both therefore also run while there is no project.
  useRecordProjectVisit(ws, project)
  // The memo hands over the same object until the project itself changes, so an ordinary render
  // does not look like a new context.
  useRegisterCommandBarContext(useMemo(() => (project ? { kind: 'project', project } : null), [project]))
  // Keep showing the loaded project if a later refetch fails.
  if (project && !isGone) return <LoadedPage key={project.id} project={project} />
  // A query without data goes back to pending when it is fetched again, so after a failed first
  // load the retry button brings the skeleton back until the answer arrives.
  if (query.isPending) return <ProjectDetailSkeleton />
  return (
    <PageFailure error={error} isGone={isGone} onRetry={() => void query.refetch()}>
      {isGone && <UnsavedTextsOfRecord id={projectId} />}
    </PageFailure>
  )
}

/**
 * Mounted with the project's id as its key, so moving to another project starts with a closed
 * workflow sheet instead of inheriting the state of the previous one.
 */
function LoadedPage({ project }: { project: Project }) {
  const { t } = useT('projects')
  const readOnly = useIsGuest(useWorkspaceId())
  const change = useChangeProject()
  const [tab, setTab] = useProjectTab(project.id)
  const [isWorkflowOpen, setWorkflowOpen] = useState(false)
  const showIssues = useShowIssues(project.id, setTab)
  // Binds the project, so the fields below pass only what changed, for example `{ icon }`.
  const onUpdate = (patch: ProjectPatch) => change(project, patch)
  // Functions instead of elements, so only the body of the current tab is created. The `Record`
  // type makes the compiler demand an entry for each value of `ProjectTab`.
  const bodies: Record<ProjectTab, () => ReactNode> = {
    overview: () => <ProjectOverviewBody project={project} onUpdate={onUpdate} readOnly={readOnly} />,
    // Issues can be created here only if the project is not archived and the viewer is not a
    // guest.
    issues: () => (
      <ProjectIssues
        projectId={project.id}
        title={t(($) => $.detail.all_issues)}
        allowCreate={!project.archived_at && !readOnly}
      />
    ),
    activity: () => <ProjectActivityPage projectId={project.id} />,
  }
  // The header and the panel can both open the workflow sheet. They set the same state, and the
  // sheet stands outside the frame, so it does not depend on which tab is shown.
  return (
    <>
      <ObjectPageFrame
        type="project"
        layoutId={PROJECT_DETAIL_LAYOUT_ID}
        header={(panelToggle) => (
          <>
            <ProjectHeader
              project={project}
              readOnly={readOnly}
              onOpenWorkflow={() => setWorkflowOpen(true)}
              tabs={<ProjectTabs tab={tab} onTabChange={setTab} issueCount={project.issue_count ?? 0} />}
              trailing={panelToggle}
            />
            {project.archived_at && <ArchivedProjectNotice project={project} readOnly={readOnly} />}
          </>
        )}
        panel={
          <>
            <ProjectPropertiesPanel
              project={project}
              readOnly={readOnly}
              onUpdate={onUpdate}
              onOpenWorkflow={() => setWorkflowOpen(true)}
            />
            <ProjectInsights
              project={project}
              readOnly={readOnly}
              onFilter={showIssues}
              onShowActivity={() => setTab('activity')}
            />
          </>
        }
      >
        {bodies[tab]()}
      </ObjectPageFrame>
      <ProjectWorkflowSheet open={isWorkflowOpen} onOpenChange={setWorkflowOpen} project={project} />
    </>
  )
}

/** Returns a function that opens the issues tab, filtered to one row of the breakdown. */
function useShowIssues(projectId: string, setTab: (tab: ProjectTab) => void): (filter: BreakdownFilter) => void {
  const container = issueViewContainerKey(useWorkspaceId(), { scope_type: 'project', scope_id: projectId })
  return (filter) => {
    // Close the open saved view, because it would apply its own filters.
    useActiveIssueViewStore.getState().setActive(container, null)
    // The stores are read through `getState` at the time of the click, so this hook does not
    // subscribe the page to filter changes.
    const store = getIssueSurfaceViewStore(issueScopeKey({ type: 'project', projectId }))
    // Cleared by its own call in addition to the filter reset. A date range left from earlier use
    // would hide issues that belong to the chosen row.
    store.getState().setDateFilter(null)
    // Starts from empty fields and adds at most one filter, since spreading `false` adds nothing.
    // A filter of kind `label` with id `bug` gives the empty fields with `labelFilters: ['bug']`,
    // and filters set before are dropped.
    store.getState().resetFiltersTo({
      ...emptyFilterFields(),
      ...(filter.kind === 'assignee' && { assigneeFilters: [{ type: filter.type, id: filter.id }] }),
      ...(filter.kind === 'unassigned' && { includeNoAssignee: true }),
      ...(filter.kind === 'label' && { labelFilters: [filter.id] }),
    })
    // Comes last, so the filters are already in the store when the issues tab renders.
    setTab('issues')
  }
}

/**
 * `isGone` selects the icon, the texts and the button. `error` is turned into text only when the
 * project is not gone, while `children` are shown in both cases.
 */
interface PageFailureProps {
  error: Error | null
  isGone: boolean
  onRetry: () => void
  children: ReactNode
}

/**
 * Loading a deleted project again would not help, so that case offers a link to the project list.
 * Other failures offer a retry.
 */
function PageFailure({ error, isGone, onRetry, children }: PageFailureProps) {
  const { t } = useT('projects')
  const paths = useWorkspacePaths()
  const failureText = useFailureText()
  return (
    <CollectionPageState
      role="alert"
      className="h-full justify-center-safe overflow-y-auto"
      icon={isGone ? FileQuestion : TriangleAlert}
      tone={isGone ? undefined : 'destructive'}
      title={isGone ? t(($) => $.detail.not_found) : t(($) => $.detail.load_failed)}
      description={isGone ? t(($) => $.detail.not_found_description) : failureText(error)}
      actions={
        isGone ? (
          <Button variant="outline" size="sm" nativeButton={false} render={<AppLink href={paths.projects()} />}>
            {t(($) => $.detail.back_to_list)}
          </Button>
        ) : (
          <Button variant="outline" size="sm" onClick={onRetry}>
            {t(($) => $.page.retry)}
          </Button>
        )
      }
    >
      {children}
    </CollectionPageState>
  )
}
