import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { NO_PROJECT_SIDEBAR_SOURCE, projectSidebarSource } from '@quorvel/core/issues/keys.ts'
import { isIssueUuid } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { useSidebarProjectPrefs } from '@quorvel/core/issues/surface/sidebar/project-prefs.ts'
import { sidebarProjects } from '@quorvel/core/issues/surface/sidebar/sidebar-projects.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useState, type MouseEvent } from 'react'
import { AutoArchivePromptDialog } from '../../../inbox/section/auto-archive-prompt-dialog.tsx'
import { InboxSection } from '../../../inbox/section/inbox-section.tsx'
import { useInboxSectionRows } from '../../../inbox/section/use-inbox-section-rows.ts'
import { IssueContextMenuProvider } from '../../../issues/menu/issue-context-menu-provider.tsx'
import { useIssueViewActions } from '../../../issues/saved-views/use-issue-view-actions.ts'
import { PanelBody } from '../../../layout/list-column/panel-body.tsx'
import { PanelHeader } from '../../../layout/list-column/panel-header.tsx'
import { useNavigation, useNavigationActions } from '../../../navigation/navigation-context.tsx'
import { useHeldUntilArrival } from '../../../navigation/use-held-until-arrival.ts'
import { useKeptActiveItem } from '../tree/kept-items.ts'
import { clickedIssueOf, PINS_LIST, PROJECTS_LIST, type ClickedIssue } from './clicked-issue.ts'
import { findLitRow, homeSourceOf } from './lit-row.ts'
import { PinnedSection } from './pins/pinned-section.tsx'
import { usePanelPins } from './pins/use-panel-pins.ts'
import { ProjectsSection } from './projects/projects-section.tsx'
import { useInboxOpenKey } from './use-inbox-open-key.ts'
import { useIssueInTree } from './use-issue-in-tree.ts'
import { segmentUnder, useOpenIssue } from './use-open-issue.ts'
import { ViewsSection } from './views/views-section.tsx'

/** The Work panel with the pins, the inbox, the views and the projects. At most one row is highlighted. */
export function WorkPanel() {
  const { t } = useT('layout')
  const wsId = useWorkspaceId()
  const { openInNewTab } = useNavigationActions()
  const [clicked, setClicked] = useState<ClickedIssue | null>(null)
  const rememberClickedIssue = (event: MouseEvent) => {
    const issue = clickedIssueOf(event, openInNewTab !== undefined)
    if (issue === undefined) return
    useSidebarTreeStore.getState().requestLocate(null)
    setClicked(issue)
  }
  return (
    <>
      <PanelHeader title={t(($) => $.spaces.work)} />
      <IssueContextMenuProvider variant="sidebar">
        <PanelBody onClickCapture={rememberClickedIssue} onAuxClickCapture={rememberClickedIssue}>
          {wsId && <WorkSections wsId={wsId} clicked={clicked} setClicked={setClicked} />}
        </PanelBody>
      </IssueContextMenuProvider>
    </>
  )
}

interface WorkSectionsProps {
  wsId: string
  /**
   * The issue that was last clicked in the panel. If several lists contain it, only the list that was clicked
   * highlights it.
   */
  clicked: ClickedIssue | null
  setClicked: (clicked: ClickedIssue) => void
}

function WorkSections({ wsId, clicked, setClicked }: WorkSectionsProps) {
  const paths = useWorkspacePaths()
  const { pathname } = useNavigation()
  const userId = useAuthStore(({ user }) => user?.id)
  const inboxKey = useInboxOpenKey()

  const segment = segmentUnder(paths.issues(), pathname)
  const issue = useOpenIssue(wsId, segment)
  const { issueId: idInTree, sources: shownIn } = useIssueInTree(wsId, segment)
  const issueId = issue?.id ?? idInTree ?? (segment && isIssueUuid(segment) ? segment : null)

  const isOpenIssue = (one: ClickedIssue | null) =>
    one !== null && issueId !== null && (one.segment === issueId || one.segment === issue?.identifier)
  const { value: settled } = useHeldUntilArrival(issueId, clicked, clicked !== null && !isOpenIssue(clicked))
  const clickedHere = isOpenIssue(settled) ? settled : null
  useLocateRequests(issueId, setClicked)

  const isPinCurrent = !clickedHere || clickedHere.list === PINS_LIST
  const pins = usePanelPins(wsId, userId, pathname, isPinCurrent ? issueId : null)
  const plainRowsLit = !pins.isActivePinnedRoute

  const views = useIssueViewActions()
  const { prefs, shown, openProjectId, total } = useShownProjects(wsId, userId, pathname)
  const expanded = useSidebarTreeStore((tree) => tree.expanded)
  const isCollapsed = useSidebarTreeStore((tree) => tree.projectsCollapsed)

  const projectId = issue && (issue.project_id ?? null)
  const hasNoProjectRow = !isCollapsed && prefs.projectSettings.showNoProject
  const projectSources = shown.map(({ id }) => projectSidebarSource(id))
  const { litSource, locatedSource, issueInAllIssues } = findLitRow({
    plainRowsLit,
    issueId,
    projectId,
    clickedList: clickedHere?.list ?? null,
    homeSource: homeSourceOf(projectId, {
      projectSources: isCollapsed ? [] : projectSources,
      noProject: hasNoProjectRow,
    }),
    expanded,
    shownIn,
    listOrder: [
      ...views.sidebar.items.map(({ id }) => id),
      ...projectSources,
      ...(hasNoProjectRow ? [NO_PROJECT_SIDEBAR_SOURCE] : []),
    ],
  })
  return (
    <>
      <PinnedSection pins={pins} wsId={wsId} />
      <InboxSection wsId={wsId} rows={useInboxSectionRows(wsId, inboxKey)} pathname={pathname} />
      <AutoArchivePromptDialog wsId={wsId} active={inboxKey !== null} />
      <ViewsSection
        {...{ wsId, pathname, plainRowsLit, issueInAllIssues, litSource }}
        activeIssueId={issueId}
        actions={views}
      />
      <ProjectsSection
        {...{ wsId, userId, prefs, litSource, locatedSource }}
        projects={shown}
        totalProjects={total}
        activeProjectId={plainRowsLit ? openProjectId : null}
        isProjectsPage={pathname === paths.projects()}
        openIssueId={issueId}
        openIssueSource={
          issue ? (issue.project_id ? projectSidebarSource(issue.project_id) : NO_PROJECT_SIDEBAR_SOURCE) : null
        }
      />
    </>
  )
}

/**
 * When the user asks to see an issue in the panel, expands the rows that contain it. The issue's row then scrolls into
 * view by itself.
 */
function useLocateRequests(issueId: string | null, setClicked: (clicked: ClickedIssue) => void) {
  const locate = useSidebarTreeStore((tree) => tree.locate)
  useEffect(() => {
    if (!locate || locate.issueId !== issueId) return
    const { setProjectsCollapsed, setExpanded } = useSidebarTreeStore.getState()
    setProjectsCollapsed(false)
    setExpanded(locate.source, true)
    setClicked({ segment: locate.issueId, list: locate.source })
  }, [locate, issueId, setClicked])
}

const noProjects: Project[] = []

/** Returns the projects to list. The open project keeps its position if an edit removes it from the list. */
function useShownProjects(wsId: string, userId: string | undefined, pathname: string) {
  const paths = useWorkspacePaths()
  const { data } = useQuery(projectListOptions(wsId))
  const prefs = useSidebarProjectPrefs(wsId)
  // Wait for the user's settings. Without them, the list would briefly show hidden projects.
  const arrived = prefs.isLoading ? undefined : data?.projects
  const projects = arrived ?? noProjects
  const { projectSettings, projectOrder } = prefs
  const listed = useMemo(
    () => sidebarProjects(projects, projectSettings, projectOrder, userId),
    [projects, projectSettings, projectOrder, userId],
  )
  const segment = segmentUnder(paths.projects(), pathname)
  const open = projects.find(({ id }) => id === segment)
  return {
    prefs,
    shown: useKeptActiveItem(PROJECTS_LIST, listed, open?.id ?? null, open),
    openProjectId: open?.id ?? null,
    total: useMemo(() => arrived?.filter(({ archived_at }) => !archived_at).length, [arrived]),
  }
}
