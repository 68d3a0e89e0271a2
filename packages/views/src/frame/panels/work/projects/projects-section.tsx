/*
 * Renders the sidebar section that lists projects, grouped by folder, and lets the user drag them
 * into another order or folder. Projects, preferences and the open page or issue arrive as props,
 * while folders and the collapsed state come from hooks. They are combined into one list of rows,
 * which feeds both the drag wrapper and the rendered list. A drop goes the other way: it moves the
 * project through the folder hook and saves the order through the preferences, and new rows follow
 * from the changed data. Creating a project only opens a modal through a store.
 */
import { NO_PROJECT_SIDEBAR_SOURCE, projectSidebarSource } from '@quorvel/core/issues/keys.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import {
  type SidebarProjectPrefs,
  useUpdateSidebarProjectPrefs,
} from '@quorvel/core/issues/surface/sidebar/project-prefs.ts'
import { sidebarProjectRows } from '@quorvel/core/issues/surface/sidebar/project-rows.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { useQuery } from '@tanstack/react-query'
import { FolderKanban, Plus } from 'lucide-react'
import { memo, useEffect, useMemo } from 'react'
import { SectionNote } from '../../../../inbox/section/section-note.tsx'
import { PanelLink, PanelList } from '../../../../layout/list-column/panel-link.tsx'
import {
  PANEL_ROW_CLASS,
  panelRowStateClass,
  SECTION_SETTINGS_REVEAL_CLASS,
  TREE_ROW_BUTTON_CLASS,
} from '../../../../layout/list-column/panel-row.ts'
import { PanelSection } from '../../../../layout/list-column/panel-section.tsx'
import { useModalStore } from '../../../../modals/modal-store.ts'
import {
  getProjectFoldersExtension,
  ProjectFolderAddItems,
  useProjectFolders,
} from '../../../../projects/folders-extension.ts'
import { ProjectsSectionSettings } from '../../settings/projects-section-settings.tsx'
import { NoProjectTreeItem } from './no-project-tree-item.tsx'
import { ProjectFolderTreeItem } from './project-folder-tree-item.tsx'
import { ProjectTreeDrag } from './project-tree-drag.tsx'
import { ProjectTreeItem } from './project-tree-item.tsx'
import { folderExpandKey, type ProjectTreeDrop } from './project-tree.ts'

/**
 * Three props describe the open issue and can name different rows: `openIssueSource` passes the
 * issue's id to a row, `litSource` highlights it there, and `locatedSource` marks a row. Each is
 * compared with the source of a row, so null matches no row.
 */
interface ProjectsSectionProps {
  wsId: string
  userId: string | undefined
  /** The projects to list, in order. */
  projects: readonly Project[]
  /** The number of projects without archived ones. Undefined until they have loaded. */
  totalProjects: number | undefined
  prefs: SidebarProjectPrefs
  /** The project whose page is open, unless its pin is highlighted. */
  activeProjectId: string | null
  isProjectsPage: boolean
  /** The id of the open issue. */
  openIssueId: string | null
  openIssueSource: string | null
  /** The list in which the open issue is highlighted. */
  litSource: string | null
  /** The collapsed row that contains the open issue. */
  locatedSource: string | null
}

/**
 * Reads the store at the time of the click, so it needs no hook and can be shared by the
 * empty-list button, the header button and the menu item without subscribing them to the store.
 */
const createProject = () => useModalStore.getState().open('create-project')

/** The projects in their folders. Each row can be expanded to show the project's issues. */
export const ProjectsSection = memo(function ProjectsSection({
  wsId,
  userId,
  projects,
  totalProjects,
  prefs: { projectSettings, issueSettings, projectOrder },
  activeProjectId,
  isProjectsPage,
  openIssueId,
  openIssueSource,
  litSource,
  locatedSource,
}: ProjectsSectionProps) {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const collapsed = useSidebarTreeStore((tree) => tree.projectsCollapsed)
  const setCollapsed = useSidebarTreeStore((tree) => tree.setProjectsCollapsed)
  const updatePrefs = useUpdateSidebarProjectPrefs(wsId)
  const folders = useProjectFolders(wsId)
  const { showCount, minimalIcons } = projectSettings
  // Depends on the two folder fields and not on the `folders` object, so the rows are rebuilt only
  // if one of the inputs changes. The same array goes to `ProjectTreeDrag` and to the list below,
  // which keeps the dragged order and the visible order in step.
  const rows = useMemo(
    () => sidebarProjectRows(projects, folders.folders, folders.folderOf, projectSettings, projectOrder),
    [projects, folders.folders, folders.folderOf, projectSettings, projectOrder],
  )
  useExpandFolderOfLocated(folders.folderOf)

  // One drop can carry a folder change, a new order, or both, so the two parts are handled
  // independently.
  const drop = ({ file, order }: ProjectTreeDrop) => {
    if (file) folders.moveProject(file.projectId, file.folderId)
    // A drop that only files a project leaves the saved order and the ordering setting untouched.
    if (!order) return
    // Rows that are currently filtered out are appended in their previous order.
    const rest = projectOrder.filter((id) => !order.includes(id))
    // With a saved order of a, b, c, d and a drop order of c, a, the rest is b, d and c, a, b, d
    // is saved. Without the rest, b and d would lose their saved positions. Manual ordering is
    // sent in the same update, because a dragged order has no meaning under another ordering.
    updatePrefs({ projectOrder: [...order, ...rest], projectSettings: { ordering: 'manual' } })
  }
  // Builds the issue props for one row from its source. The comparisons are separate, so a row can
  // receive the open issue without highlighting it: if `openIssueSource` matches but `litSource`
  // doesn't, `openIssueId` is set and `activeIssueId` is null.
  const issuesOf = (source: string) => ({
    activeIssueId: litSource === source ? openIssueId : null,
    openIssueId: openIssueSource === source ? openIssueId : null,
    located: locatedSource === source,
  })
  // Used for projects at the top level and, passed as a prop, for those inside a folder, so both
  // get the same settings and highlighting. The key is set here because both callers render the
  // result in a list.
  const renderProject = (project: Project) => (
    <ProjectTreeItem
      key={project.id}
      {...{ wsId, userId, project, showCount, issueSettings }}
      minimalIcon={minimalIcons}
      active={project.id === activeProjectId}
      {...issuesOf(projectSidebarSource(project.id))}
    />
  )
  // Text for the row that is being dragged. Projects are tried first, then folders, and an id
  // found in neither gets the "no project" label. An empty title is still used, since `??` only
  // skips null and undefined.
  const titleOf = (id: string) =>
    projects.find((project) => project.id === id)?.title ??
    folders.folders.find((folder) => folder.id === id)?.name ??
    t(($) => $.panels.work.no_project)

  return (
    <PanelSection
      label={t(($) => $.nav.projects)}
      action={
        <>
          <ProjectsSectionSettings wsId={wsId} className={SECTION_SETTINGS_REVEAL_CLASS} />
          <NewProjectButton />
        </>
      }
      collapsed={collapsed}
      onCollapsedChange={setCollapsed}
    >
      <ProjectsLoadFailure wsId={wsId} />
      <ProjectTreeDrag rows={rows} canFile={folders.canFile} onDrop={drop} overlay={titleOf}>
        <PanelList>
          {rows.map((row) => {
            if (row.kind === 'project') return renderProject(row.project)
            if (row.kind === 'no_project')
              return (
                <NoProjectTreeItem
                  key={row.id}
                  {...{ wsId, userId, showCount, issueSettings }}
                  {...issuesOf(NO_PROJECT_SIDEBAR_SOURCE)}
                />
              )
            // The two earlier returns leave only folder rows here. `holdsOpenItem` is true if at
            // least one project in the folder has its page open, has the highlighted issue in its
            // list, or is the located row. An empty folder gives false.
            return (
              <ProjectFolderTreeItem
                key={row.id}
                folder={row.folder}
                folders={folders}
                projects={row.projects}
                holdsOpenItem={row.projects.some(
                  ({ id }) => id === activeProjectId || [litSource, locatedSource].includes(projectSidebarSource(id)),
                )}
                renderProject={renderProject}
              />
            )
          })}
        </PanelList>
      </ProjectTreeDrag>
      <PanelList className="mt-px">
        {totalProjects === 0 && (
          <li>
            <button
              type="button"
              className={cn(PANEL_ROW_CLASS, panelRowStateClass(false), '[&>svg]:size-4')}
              onClick={createProject}
            >
              <Plus />
              {t(($) => $.panels.work.new_project)}
            </button>
          </li>
        )}
        {Boolean(totalProjects) && (
          <PanelLink
            href={paths.projects()}
            label={t(($) => $.panels.work.all_projects, { count: totalProjects })}
            active={isProjectsPage}
            icon={<span className="size-4 flex-none" />}
            className="text-caption"
          />
        )}
      </PanelList>
    </PanelSection>
  )
})

/** Says that the projects could not be loaded. Otherwise renders nothing. */
function ProjectsLoadFailure({ wsId }: { wsId: string }) {
  const { t } = useT('layout')
  const { data, isError, isFetching, errorUpdateCount, refetch } = useQuery(projectListOptions(wsId))
  // When a query without data is fetched again, React Query resets its status to pending, so
  // `isError` turns false during the retry. The error count survives this and keeps the note on
  // screen with a busy button. During the first load the count is 0, so nothing flashes up.
  const isRetrying = isFetching && errorUpdateCount > 0
  // Projects from an earlier load take precedence: if only a later refetch fails, the list stays
  // and no note appears.
  if (data || !(isError || isRetrying)) return null
  return (
    <SectionNote
      retry={{ label: t(($) => $.panels.work.project_issues_retry), busy: isRetrying, run: () => void refetch() }}
    >
      {t(($) => $.panels.work.projects_error)}
    </SectionNote>
  )
}

/** If the user asks to see an issue in the sidebar, expands the folder that contains the issue's project. */
function useExpandFolderOfLocated(folderOf: ReadonlyMap<string, string>) {
  const source = useSidebarTreeStore((tree) => tree.locate?.source)
  // The map goes from project id to folder id, so its entries are searched for the project whose
  // source was asked for. The result is undefined if nothing is being located or the project is in
  // no folder.
  const folderId = [...folderOf].find(([projectId]) => projectSidebarSource(projectId) === source)?.[1]
  // Runs when the folder id changes and not on every render, so the user can collapse the folder
  // again afterwards. If the folders load after the request, the id changes from undefined to a
  // value and the folder expands then.
  useEffect(() => {
    if (folderId) useSidebarTreeStore.getState().setExpanded(folderExpandKey(folderId), true)
  }, [folderId])
}

function NewProjectButton() {
  const { t } = useT('layout')
  const label = t(($) => $.panels.work.new_project)
  // Without the folders extension there is only one thing to create, so the button opens the modal
  // directly. With it, the same icon opens a menu that also offers the extension's items.
  if (!getProjectFoldersExtension())
    return (
      <button type="button" aria-label={label} className={TREE_ROW_BUTTON_CLASS} onClick={createProject}>
        <Plus />
      </button>
    )
  return (
    <DropdownMenu>
      <DropdownMenuTrigger aria-label={label} className={TREE_ROW_BUTTON_CLASS}>
        <Plus />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-auto">
        <DropdownMenuItem onClick={createProject}>
          <FolderKanban />
          {label}
        </DropdownMenuItem>
        <ProjectFolderAddItems />
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
