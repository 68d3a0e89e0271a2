import { projectSidebarSource } from '@quorvel/core/issues/keys.ts'
import { projectSidebarRequest } from '@quorvel/core/issues/surface/sidebar/row-requests.ts'
import type { SidebarIssueSettings } from '@quorvel/core/issues/surface/sidebar/settings.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { IssueStatus } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { DropdownMenuItem } from '@quorvel/ui/components/dropdown-menu.tsx'
import { FolderKanban, Plus } from 'lucide-react'
import { memo, useCallback, useRef } from 'react'
import { openCreateIssueWithPreference } from '../../../../issues/create/open-create-issue.ts'
import { ProjectIcon } from '../../../../projects/components/project-icon.tsx'
import { ProjectMenu } from '../../../../projects/components/project-menu.tsx'
import { PrivateProjectLock } from '../../tree/private-project-lock.tsx'
import { useRowContextMenu } from '../../tree/row-context-menu.tsx'
import { useTreeExpansion } from '../../tree/row-issues.tsx'
import { RowAddButton, RowTrailing } from '../../tree/row-trailing.tsx'
import { TreeRow } from '../../tree/tree-row.tsx'
import { ProjectTreeIssues, usePrefetchProjectIssues } from './project-tree-issues.tsx'
import { treeDragMarks } from './project-tree-drag.tsx'

interface ProjectTreeItemProps {
  wsId: string
  userId: string | undefined
  project: Project
  /** Whether the project's page is open. */
  active: boolean
  showCount: boolean
  minimalIcon: boolean
  issueSettings: SidebarIssueSettings
  /** The open issue, if it is highlighted in this project's list. */
  activeIssueId: string | null
  /** The open issue, if it belongs to this project. */
  openIssueId: string | null
  located: boolean
}

/** Memoised, because opening another issue changes at most two rows. */
export const ProjectTreeItem = memo(function ProjectTreeItem({
  wsId,
  userId,
  project,
  active,
  showCount,
  minimalIcon,
  issueSettings,
  activeIssueId,
  openIssueId,
  located,
}: ProjectTreeItemProps) {
  const { id, title } = project
  const { t } = useT('layout')
  const paths = useWorkspacePaths()
  const source = projectSidebarSource(id)
  const expansion = useTreeExpansion(source)
  const link = useRef<HTMLAnchorElement>(null)
  const menu = useRowContextMenu()
  const request = useCallback(
    (statuses: readonly IssueStatus[]) => projectSidebarRequest(id, issueSettings, statuses, userId),
    [id, issueSettings, userId],
  )
  const prefetch = usePrefetchProjectIssues(wsId, source, request)
  const createIssue = () => openCreateIssueWithPreference({ project_id: id })
  return (
    <li>
      <TreeRow
        {...treeDragMarks(id)}
        {...menu.rowProps}
        ref={link}
        href={paths.projectDetail(id)}
        label={title}
        icon={project.icon && !minimalIcon ? <ProjectIcon project={project} /> : <FolderKanban />}
        active={active}
        located={located}
        {...expansion}
        toggleLabel={t(($) => $.panels.work.project_issues, { name: title })}
        onPrefetch={prefetch}
        labelSuffix={project.visibility === 'private' && <PrivateProjectLock />}
        trailing={
          <RowTrailing count={showCount ? (project.issue_count ?? 0) - (project.done_count ?? 0) : 0}>
            <RowAddButton label={t(($) => $.panels.work.new_issue_in_project, { name: title })} onClick={createIssue} />
          </RowTrailing>
        }
      />
      {menu.render(
        <ProjectMenu
          project={project}
          triggerHidden
          leading={
            <DropdownMenuItem onClick={createIssue}>
              <Plus />
              {t(($) => $.panels.work.new_issue_here)}
            </DropdownMenuItem>
          }
        />,
      )}
      <ProjectTreeIssues
        expansion={expansion}
        control={link}
        wsId={wsId}
        source={source}
        request={request}
        activeIssueId={activeIssueId}
        openIssueId={openIssueId}
      />
    </li>
  )
})
