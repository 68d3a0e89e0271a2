/*
 * Builds the Work panel for guests: a header with a guest badge, a link to the issues that involve
 * them, their inbox and the projects shared with them. `GuestWorkPanel` reads the workspace and
 * the path once and passes both down, so that the parts mark the open page from the same path. The
 * inbox is a component of its own and mounts only when the workspace is known, which keeps its
 * hooks from running without an id. The projects section is mounted from the start and gets an
 * empty id until then.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { isPathWithin } from '@quorvel/core/paths/is-path-within.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { WORKSPACE_PAGES } from '@quorvel/core/paths/workspace-pages.ts'
import { projectListOptions, type ProjectList } from '@quorvel/core/projects/project-list.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { Badge } from '@quorvel/ui/components/badge.tsx'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { useQuery } from '@tanstack/react-query'
import { Eye } from 'lucide-react'
import { AutoArchivePromptDialog } from '../../../inbox/section/auto-archive-prompt-dialog.tsx'
import { InboxSection } from '../../../inbox/section/inbox-section.tsx'
import { useInboxSectionRows } from '../../../inbox/section/use-inbox-section-rows.ts'
import { PanelBody } from '../../../layout/list-column/panel-body.tsx'
import { PanelHeader } from '../../../layout/list-column/panel-header.tsx'
import { PanelCount, PanelLink, PanelList } from '../../../layout/list-column/panel-link.tsx'
import { PanelSection } from '../../../layout/list-column/panel-section.tsx'
import { ROUTE_ICON_COMPONENTS } from '../../../layout/route-icons.ts'
import { useNavigation } from '../../../navigation/navigation-context.tsx'
import { ProjectIcon } from '../../../projects/components/project-icon.tsx'
import { useInboxOpenKey } from './use-inbox-open-key.ts'

/**
 * Takes the icon from the page's own entry, so that the link and the page share one definition.
 * The name needs its capital letter, because JSX treats a lower-case tag as an HTML element.
 */
const InvolvedIcon = ROUTE_ICON_COMPONENTS[WORKSPACE_PAGES.myIssues.icon]

/** The Work panel for guests. It contains only the parts of the workspace that guests can see. */
export function GuestWorkPanel() {
  const { t } = useT('layout')
  // Can be missing. The title then falls back to the general name of the work space.
  const workspace = useCurrentWorkspace()
  const paths = useWorkspacePaths()
  const { pathname } = useNavigation()
  const involved = paths.myIssues()
  return (
    <>
      <PanelHeader title={workspace?.name ?? t(($) => $.spaces.work)}>
        <DeferredTooltip
          side="bottom"
          content={t(($) => $.panels.work.guest_badge_hint)}
          trigger={
            <Badge variant="secondary">
              <Eye size={12} />
              {t(($) => $.panels.work.guest_badge)}
            </Badge>
          }
        />
      </PanelHeader>
      <PanelBody>
        <PanelList>
          <PanelLink
            href={involved}
            label={t(($) => $.panels.work.involved)}
            active={isPathWithin(pathname, involved)}
            icon={<InvolvedIcon />}
          />
        </PanelList>
        {workspace && <GuestInbox wsId={workspace.id} pathname={pathname} />}
        <SharedProjects wsId={workspace?.id ?? ''} pathname={pathname} />
      </PanelBody>
    </>
  )
}

/**
 * The open key is used twice: the rows are worked out with it, and the dialog is active only while
 * it isn't null, that is, while an inbox item is open.
 */
function GuestInbox({ wsId, pathname }: { wsId: string; pathname: string }) {
  const openKey = useInboxOpenKey()
  return (
    <>
      <InboxSection wsId={wsId} rows={useInboxSectionRows(wsId, openKey)} pathname={pathname} />
      <AutoArchivePromptDialog wsId={wsId} active={openKey !== null} />
    </>
  )
}

/**
 * Only archived projects are dropped, so completed and cancelled ones stay in the list. The
 * function is constant, which lets React Query reuse its result between renders.
 */
const withoutArchived = ({ projects }: ProjectList) => projects.filter(({ archived_at }) => !archived_at)

/**
 * The heading is drawn even while the projects load or if there are none, because the list then
 * defaults to an empty array.
 */
function SharedProjects({ wsId, pathname }: { wsId: string; pathname: string }) {
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const { data: projects = [] } = useQuery({ ...projectListOptions(wsId), select: withoutArchived })
  return (
    <PanelSection label={t(($) => $.panels.work.shared_projects)}>
      <PanelList>
        {projects.map((project) => {
          // The trailing number is the count of issues that aren't done: with 12 issues, 5 of them
          // done, it is 7. Absent counts default to 0, so that the subtraction can't give NaN.
          const { id, title, issue_count: all = 0, done_count: done = 0 } = project
          const page = paths.projectDetail(id)
          return (
            <PanelLink
              key={id}
              href={page}
              label={title}
              active={isPathWithin(pathname, page)}
              icon={<ProjectIcon project={project} size="md" />}
              trailing={<PanelCount value={all - done} />}
            />
          )
        })}
      </PanelList>
    </PanelSection>
  )
}
