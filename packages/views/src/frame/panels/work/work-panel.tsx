import { inboxTabFromParam } from '@quorvel/core/inbox/inbox-tab.ts'
import { issueViewEverywhereOptions } from '@quorvel/core/issues/queries/issue-views.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions, type ProjectList } from '@quorvel/core/projects/project-list.ts'
import { useQuery } from '@tanstack/react-query'
import { CircleUserRound, Flag, FolderKanban, Layers, LayoutList } from 'lucide-react'
import { memo, useState } from 'react'
import { AutoArchivePromptDialog } from '../../../inbox/section/auto-archive-prompt-dialog.tsx'
import { InboxSection } from '../../../inbox/section/inbox-section.tsx'
import { useInboxSectionRows } from '../../../inbox/section/use-inbox-section-rows.ts'
import { useNavigation } from '../../../navigation/navigation-context.tsx'
import { PanelBody } from '../../../layout/list-column/panel-body.tsx'
import { PanelHeader } from '../../../layout/list-column/panel-header.tsx'
import { PanelLink, PanelList } from '../../../layout/list-column/panel-link.tsx'
import { PanelSection } from '../../../layout/list-column/panel-section.tsx'

// placeholder: pins, views that open in place, and the tree of projects and their issues
export function WorkPanel() {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const { pathname, searchParams } = useNavigation()
  const wsId = useWorkspaceId()
  const inboxKey =
    pathname === paths.inbox() && inboxTabFromParam(searchParams.get('view')) === 'inbox'
      ? searchParams.get('issue')
      : null
  // Each section is told only of a page that it lists, so that most moves draw none of them anew.
  const viewPage = [paths.myIssues(), paths.issues(), paths.views()].find((path) => path === pathname)
  return (
    <>
      <PanelHeader title={t(($) => $.spaces.work)} />
      <PanelBody>
        {wsId && <WorkInbox wsId={wsId} pathname={pathname} openKey={inboxKey} />}
        <ViewsSection pathname={viewPage} openView={viewPage === paths.issues() ? searchParams.get('view') : null} />
        <ProjectsSection pathname={pathname.startsWith(`${paths.projects()}/`) ? pathname : undefined} />
      </PanelBody>
    </>
  )
}

interface WorkInboxProps {
  wsId: string
  pathname: string
  openKey: string | null
}

function WorkInbox({ wsId, pathname, openKey }: WorkInboxProps) {
  return (
    <>
      <InboxSection wsId={wsId} rows={useInboxSectionRows(wsId, openKey)} pathname={pathname} />
      <AutoArchivePromptDialog wsId={wsId} active={openKey !== null} />
    </>
  )
}

const ViewsSection = memo(function ViewsSection({
  pathname,
  openView,
}: {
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

const currentProjects = ({ projects }: ProjectList) =>
  projects.filter(({ archived_at, status }) => !archived_at && status !== 'completed' && status !== 'cancelled')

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
