import { issueTimelineOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import { isDuplicateIssue } from '@quorvel/core/issues/filters/relation-predicates.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { useIssue } from '@quorvel/core/issues/refs/use-issue.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useQuery } from '@tanstack/react-query'
import { Ellipsis, Link } from 'lucide-react'
import type { RefObject } from 'react'
import type { DocCollaborator } from '../../docs/live/collaborators.ts'
import { revealTextNode } from '../../editor/layout/windowed-layout.ts'
import { BreadcrumbHeader, type BreadcrumbSegment } from '../../layout/breadcrumb-header.tsx'
import { RightSidebarToggle } from '../../layout/right-sidebar/right-sidebar-toggle.tsx'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { IssueBarActions } from '../../inbox/bar/issue-bar-actions.tsx'
import { useCopyIssueLinks } from '../actions/use-copy-issue-links.ts'
import { IssueActionsDropdown } from '../menu/issue-actions-dropdown.tsx'
import { IssueAgentHeaderChip } from '../../runs/activity/issue-agent-header-chip.tsx'
import { IssuePresenceHeaderChip } from '../../runs/activity/issue-presence-header-chip.tsx'
import { latestSquadHandoffRound } from '../timeline/activity/format-activity.ts'
import type { IssueTimelineHandle } from '../timeline/issue-timeline.tsx'
import { useWindowTitleBar } from '../window-title-bar.tsx'
import { IssueSubscription } from './subscribers/issue-subscription.tsx'
import type { DescriptionPresence } from './issue-description.tsx'
import type { IssuePageProps } from './issue-page.tsx'
import { useMarkDuplicate } from './use-mark-duplicate.ts'
import { useShowInSidebar } from './use-show-in-sidebar.ts'
import type { UpdateIssueFields } from './use-update-issue-fields.ts'

interface IssueHeaderProps extends Pick<
  IssuePageProps,
  'issue' | 'variant' | 'leadingAction' | 'trailingActions' | 'onDelete' | 'inbox'
> {
  update: UpdateIssueFields
  timeline: RefObject<IssueTimelineHandle | null>
  /** Undefined if the description isn't edited live. */
  presence: DescriptionPresence | undefined
  /** Undefined if the page has no sidebar. */
  sidebar: { open: boolean; toggle: () => void; isSheet: boolean } | undefined
}

export function IssueHeader(props: IssueHeaderProps) {
  const { issue, variant, leadingAction, trailingActions, onDelete, inbox, update, timeline, presence, sidebar } = props
  const titleBar = useWindowTitleBar()
  const segments = useWayUp(issue)
  const isGuest = useIsGuest(useWorkspaceId())
  const markDuplicate = useMarkDuplicate(issue)
  const isPeek = variant === 'peek'
  // The inbox's bar has these buttons, and the open sidebar shows the same fields.
  const hasIssueActions = !isGuest && !inbox && sidebar && !sidebar.open && !sidebar.isSheet
  // Disabled, because the timeline already fetches these entries.
  const { data: handoffRound } = useQuery({ ...issueTimelineOptions(issue.id), select: latestHandoff, enabled: false })
  return (
    <BreadcrumbHeader
      segments={inbox ? [] : segments}
      leading={leadingAction && <div className="mr-2 flex-none empty:hidden">{leadingAction}</div>}
      className={cn('@container/issue-header', titleBar?.className)}
      leaf={
        <span className="flex min-w-0 items-baseline gap-2">
          <span translate="no" className="flex-none font-mono text-caption text-muted-foreground select-text">
            {issue.identifier}
          </span>
          {!isPeek && (
            <span dir="auto" className="issue-header-title truncate text-left font-medium">
              {issue.title}
            </span>
          )}
        </span>
      }
      actions={
        <div className={cn('-mr-1 flex items-center', titleBar?.controlsClassName)}>
          {presence && <IssuePresenceHeaderChip {...presence} onJump={(who) => jumpToCaret(timeline.current, who)} />}
          {!isPeek && (
            <IssueAgentHeaderChip
              key={issue.id}
              issueId={issue.id}
              handoffRound={handoffRound ?? undefined}
              onJumpToRun={(taskId) => timeline.current?.jumpTo(taskId)}
            />
          )}
          {hasIssueActions && (
            <IssueBarActions
              issue={issue}
              onUpdate={update}
              onMarkDuplicate={markDuplicate}
              isDuplicate={isDuplicateIssue(issue)}
              container="issue-header"
              side="bottom"
            />
          )}
          {!isPeek && !isGuest && <IssueSubscription issueId={issue.id} />}
          {!isPeek && <CopyLink issue={issue} />}
          <MoreActions issue={issue} onDelete={onDelete} archivedInboxItemId={inbox?.archivedItemId} />
          {trailingActions}
          {sidebar && <RightSidebarToggle open={sidebar.open} toggle={sidebar.toggle} />}
        </div>
      }
    />
  )
}

interface MoreActionsProps extends Pick<IssueHeaderProps, 'issue' | 'onDelete'> {
  archivedInboxItemId: string | undefined
}

function MoreActions({ issue, onDelete, archivedInboxItemId }: MoreActionsProps) {
  const { t } = useT('common')
  const paths = useWorkspacePaths()
  const showInSidebar = useShowInSidebar(issue)
  return (
    <IssueActionsDropdown
      issue={issue}
      deleteOptions={onDelete ? { onDeleted: onDelete } : { onDeletedFallbackPath: paths.issues() }}
      {...(archivedInboxItemId && { archivedInboxItemId })}
      {...(showInSidebar && { onShowInSidebar: showInSidebar })}
      trigger={
        <IconButton label={t(($) => $.more_actions)} tooltipSide="bottom">
          <Ellipsis size={16} />
        </IconButton>
      }
    />
  )
}

const latestHandoff = (entries: TimelineEntry[]) => latestSquadHandoffRound(entries) ?? null

/** Scrolls the page to a person's caret in the description. */
function jumpToCaret(timeline: IssueTimelineHandle | null, { kind, id }: DocCollaborator): void {
  const caret = timeline?.scroller?.querySelector(
    `.collaborator-caret[data-collaborator="${CSS.escape(`${kind}:${id}`)}"]`,
  )
  caret?.scrollIntoView({ block: 'center', behavior: revealTextNode(caret) })
}

/** Link to the parent issue, else to the project. */
function useWayUp(issue: Issue): BreadcrumbSegment[] {
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const parentId = issue.parent_issue_id ?? ''
  const parent = useIssue(ws, parentId)
  const { data: list } = useQuery(projectListOptions(issue.project_id ? ws : ''))
  if (parentId !== '')
    return parent ? [{ href: paths.issueDetail(issueRouteRef(parent)), label: parent.identifier }] : []
  const project = list?.projects.find(({ id }) => id === issue.project_id)
  if (!project) return []
  const label = (
    <span className="flex min-w-0 items-center gap-1.5">
      <ProjectIcon project={project} />
      <span className="truncate">{project.title}</span>
    </span>
  )
  return [{ href: paths.projectDetail(project.id), label, className: 'max-w-48' }]
}

function CopyLink({ issue }: { issue: Issue }) {
  const { t } = useT('issues')
  const { copyLink } = useCopyIssueLinks(issueRouteRef(issue))
  return (
    <IconButton label={t(($) => $.detail.copy_link)} tooltipSide="bottom" onClick={copyLink}>
      <Link />
    </IconButton>
  )
}
