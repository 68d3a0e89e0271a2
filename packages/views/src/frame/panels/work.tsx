/*
 * Builds the work panel of the sidebar: a header above three sections for inbox notifications,
 * issue views and projects. `WorkPanel` reads the current address and splits it into small props,
 * and the sections are memoised, so a navigation that leaves a section's props equal doesn't
 * render it again from above. Each section loads its own list by workspace id, narrows it and
 * turns the rest into links. The collapsed state is local to each section and is lost when the
 * section unmounts.
 */
import { filterInboxItems } from '@quorvel/core/inbox/filters/filter-inbox-items.ts'
import { EMPTY_INBOX_FILTERS } from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { inboxListOptions } from '@quorvel/core/inbox/inbox-list.ts'
import { useInboxUnreadCount } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { issueViewEverywhereOptions } from '@quorvel/core/issues/queries/issue-views.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions, type ProjectList } from '@quorvel/core/projects/project-list.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQuery } from '@tanstack/react-query'
import { CircleUserRound, Flag, FolderKanban, Layers, LayoutList } from 'lucide-react'
import { memo, useState } from 'react'
import { WorkspaceStatusIcon } from '../../issues/glyphs/workspace-status-icon.tsx'
import { useNavigation } from '../../navigation/navigation-context.tsx'
import { PanelBody } from './panel-body.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'
import { PanelCount, PanelLink, PanelList } from './panel-link.tsx'
import { PanelSection } from './panel-section.tsx'

// placeholder: pins, the whole inbox with its actions, views that open in place, and the tree of projects and their issues
export function WorkPanel() {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const { pathname, searchParams } = useNavigation()
  // Each section is told only of a page that it lists, so that most moves draw none of them anew.
  const viewPage = [paths.myIssues(), paths.issues(), paths.views()].find((path) => path === pathname)
  // Going from one project to another, for example, changes only the prop of `ProjectsSection`:
  // the inbox keeps null, and the views keep undefined and null. The slash after the projects path
  // leaves out the projects page itself, which has no row in that section.
  return (
    <>
      <PanelHeader title={t(($) => $.spaces.work)} />
      <PanelBody>
        <InboxSection openKey={pathname === paths.inbox() ? searchParams.get('issue') : null} />
        <ViewsSection pathname={viewPage} openView={viewPage === paths.issues() ? searchParams.get('view') : null} />
        <ProjectsSection pathname={pathname.startsWith(`${paths.projects()}/`) ? pathname : undefined} />
      </PanelBody>
    </>
  )
}

/**
 * Kept outside the component so that the function is the same on each render. React Query then
 * reuses the selected rows until the data changes, instead of filtering again on each render.
 */
const toRows = (items: InboxItem[]): InboxItem[] =>
  filterInboxItems(
    items.filter(({ archived }) => !archived),
    EMPTY_INBOX_FILTERS,
  )

/**
 * Limits the rows that are drawn, not the unread count in the heading, which is read separately.
 * Of 12 rows, the first 8 are drawn; if one of the other 4 is open, no row here is highlighted.
 */
const SHOWN_NOTIFICATIONS = 8

/**
 * `openKey` is the key of the open notification, or null outside the inbox page and when the
 * address names none.
 */
const InboxSection = memo(function InboxSection({ openKey }: { openKey: string | null }) {
  const { t } = useT('layout')
  const workspaceId = useWorkspaceId()
  const paths = useWorkspacePaths()
  const [collapsed, setCollapsed] = useState(false)
  const unread = useInboxUnreadCount(workspaceId || undefined)
  const { data: rows = [] } = useQuery({ ...inboxListOptions(workspaceId), select: toRows })
  // Hides the whole section, heading included, while the first load is under way and when no rows
  // are left after filtering. The return has to stay below the hooks, because React needs the same
  // hooks in the same order on each render.
  if (rows.length === 0) return null
  return (
    <PanelSection
      label={t(($) => $.nav.inbox)}
      action={<PanelCount value={unread} />}
      collapsed={collapsed}
      onCollapsedChange={setCollapsed}
    >
      <PanelList data-sidebar-list="inbox">
        {rows.slice(0, SHOWN_NOTIFICATIONS).map((item) => {
          // One key serves three purposes: it identifies the row for React, goes into the `issue`
          // parameter and is compared with `openKey`. It is encoded for the address only, since
          // reading the parameter decodes it again and the comparison needs the plain key.
          const key = inboxRowKey(item)
          return (
            <PanelLink
              key={key}
              href={`${paths.inbox()}?issue=${encodeURIComponent(key)}`}
              label={item.issue_title || item.title || ''}
              active={openKey === key}
              icon={<WorkspaceStatusIcon status={item.issue_status ?? 'todo'} className="size-3.5" />}
              className={item.read ? undefined : 'font-medium text-foreground'}
              trailing={!item.read && <span className="size-1.5 flex-none rounded-full bg-brand" />}
            />
          )
        })}
      </PanelList>
    </PanelSection>
  )
})

/**
 * Lists two fixed links, then the saved views of the workspace, then the link to the page of
 * views. Saved views share the path of "All issues" and differ only in the `view` parameter, so
 * "All issues" is highlighted only without that parameter. With `?view=7`, the view whose id is 7
 * is highlighted instead. Views with another scope than the workspace get no row.
 */
const ViewsSection = memo(function ViewsSection({
  pathname,
  openView,
}: {
  /**
   * Undefined unless the page of one of the three fixed links is open.
   */
  pathname?: string
  openView: string | null
}) {
  const { t } = useT('layout')
  const { t: issues } = useT('issues')
  const workspaceId = useWorkspaceId()
  const paths = useWorkspacePaths()
  const [collapsed, setCollapsed] = useState(false)
  const { data: views = [] } = useQuery(issueViewEverywhereOptions(workspaceId))
  return (
    <PanelSection label={t(($) => $.panels.work.views)} collapsed={collapsed} onCollapsedChange={setCollapsed}>
      <PanelList>
        <PanelLink
          href={paths.myIssues()}
          label={issues(($) => $.views.builtin.my_issues)}
          active={pathname === paths.myIssues()}
          icon={<CircleUserRound />}
        />
        <PanelLink
          href={paths.issues()}
          label={issues(($) => $.views.builtin.all_issues)}
          active={pathname === paths.issues() && !openView}
          icon={<Layers />}
        />
        {views
          .filter(({ scope_type }) => scope_type === 'workspace')
          .map(({ id, name }) => (
            <PanelLink
              key={id}
              href={`${paths.issues()}?view=${encodeURIComponent(id)}`}
              label={name}
              active={openView === id}
              icon={<Flag />}
            />
          ))}
        <PanelLink
          href={paths.views()}
          label={t(($) => $.nav.views)}
          active={pathname === paths.views()}
          icon={<LayoutList />}
        />
      </PanelList>
    </PanelSection>
  )
})

/**
 * Drops archived, completed and cancelled projects and keeps those with another status. Like
 * `toRows`, it is a constant function, so that its result can be reused between renders.
 */
const currentProjects = ({ projects }: ProjectList) =>
  projects.filter(({ archived_at, status }) => !archived_at && status !== 'completed' && status !== 'cancelled')

/**
 * The path is compared exactly, so a project's row is highlighted on the project's own page but
 * not on a page below it. If the open project was dropped by `currentProjects`, no row is
 * highlighted. Unlike the inbox, the section keeps its heading when the list is empty.
 */
const ProjectsSection = memo(function ProjectsSection({ pathname }: { pathname?: string }) {
  const { t } = useT('layout')
  const workspaceId = useWorkspaceId()
  const paths = useWorkspacePaths()
  const [collapsed, setCollapsed] = useState(false)
  const { data: projects = [] } = useQuery({ ...projectListOptions(workspaceId), select: currentProjects })
  return (
    <PanelSection label={t(($) => $.nav.projects)} collapsed={collapsed} onCollapsedChange={setCollapsed}>
      <PanelList>
        {projects.map(({ id, title, icon }) => (
          <PanelLink
            key={id}
            href={paths.projectDetail(id)}
            label={title}
            active={pathname === paths.projectDetail(id)}
            icon={icon ? <span className="w-4 flex-none text-center">{icon}</span> : <FolderKanban />}
          />
        ))}
      </PanelList>
    </PanelSection>
  )
})
