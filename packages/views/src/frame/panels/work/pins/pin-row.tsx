/*
 * Draws one pinned issue or project as a sortable row. `PinRow` picks the variant by the pin's
 * type and gives it the action that removes the pin. The variant loads the record, shows a
 * skeleton while it is pending and draws nothing if there is no visible record. Both variants pass
 * their query to `useUnpinGone` before these early returns, so that a pin whose record is gone can
 * be removed although its row isn't drawn.
 */
import { hasStatus } from '@quorvel/core/api/api-error.ts'
import { useIssueStatuses } from '@quorvel/core/issue-statuses/use-issue-statuses.ts'
import { useStatusLabel } from '@quorvel/core/issue-statuses/use-status-label.ts'
import { unreadIssueHref, useIssueUnread } from '@quorvel/core/issues/queries/issue-unread-marks.ts'
import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { visibleRecord } from '@quorvel/core/issues/refs/use-issue-read-state.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { getCurrentWsId } from '@quorvel/core/platform/workspace-identity.ts'
import { useDeletePin } from '@quorvel/core/pins/pin-data.ts'
import { projectDetailOptions } from '@quorvel/core/projects/project-list.ts'
import type { Pin } from '@quorvel/core/types/workspace.ts'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery, type UseQueryResult } from '@tanstack/react-query'
import { Archive, Folder } from 'lucide-react'
import { memo, useEffect, useRef } from 'react'
import { IssueAgentBadge } from '../../../../issues/row-marks/issue-agent-badge.tsx'
import { IssueUnreadDot } from '../../../../issues/row-marks/issue-unread-dot.tsx'
import { SidebarIssueStatus } from '../../../../issues/row-marks/sidebar-issue-status.tsx'
import { useIssueAgentState } from '../../../../issues/row-marks/use-issue-agent-state.ts'
import { ProjectIcon } from '../../../../projects/components/project-icon.tsx'
import { PrivateProjectLock } from '../../tree/private-project-lock.tsx'
import { SortablePinItem } from './sortable-pin-item.tsx'

interface PinRowProps {
  pin: Pin
  wsId: string
  active: boolean
}

/** Memoised, because the section renders on every navigation. */
export const PinRow = memo(function PinRow(props: PinRowProps) {
  // Type and id together identify the pin to remove. Each type other than `issue` is drawn as a
  // project.
  const { item_type, item_id } = props.pin
  const { mutate: unpin } = useDeletePin()
  const onUnpin = () => unpin({ itemType: item_type, itemId: item_id })
  return item_type === 'issue' ? <IssuePin {...props} onUnpin={onUnpin} /> : <ProjectPin {...props} onUnpin={onUnpin} />
})

interface PinProps extends PinRowProps {
  onUnpin: () => void
}

/**
 * Removes the pin if its issue or project no longer exists. Other errors only hide the row, because they can be
 * temporary.
 */
function useUnpinGone(
  wsId: string,
  { error, refetch }: Pick<UseQueryResult, 'error' | 'refetch'>,
  onUnpin: () => void,
) {
  // Lets the effect call the newest functions without having them as dependencies. `onUnpin` is a
  // new function on each render of `PinRow`, so as a dependency it would make the effect run again
  // each time.
  const latest = useLatest({ refetch, onUnpin })
  // Limits the row to one confirmation while it is mounted. The second request can itself change
  // `error` and so run the effect again, which without this flag could start another request.
  const hasAsked = useRef(false)
  const isMissing = hasStatus(error, 404)
  useEffect(() => {
    // The flag is set only after these checks, so an error seen while the window is in another
    // workspace doesn't use up the one attempt.
    if (!isMissing || hasAsked.current || getCurrentWsId() !== wsId) return
    hasAsked.current = true
    // Confirm the error with a second request, because the first can have gone to the workspace that the window has
    // just left.
    void latest.current.refetch().then((again) => {
      // The workspace is checked again, because the user can have switched while the request was
      // under way. The pin stays unless the second answer is a 404 too. By default, `refetch`
      // resolves even if the request fails and carries the failure in `error`, so it is read here
      // and not caught.
      if (hasStatus(again.error, 404) && getCurrentWsId() === wsId) latest.current.onUnpin()
    })
  }, [isMissing, wsId, latest])
}

function IssuePin({ pin, wsId, active, onUnpin }: PinProps) {
  const paths = useWorkspacePaths()
  const statuses = useIssueStatuses(wsId)
  const statusLabel = useStatusLabel(wsId)
  const read = useQuery(issueDetailOptions(wsId, pin.item_id))
  const agents = useIssueAgentState(wsId, pin.item_id)
  const unread = useIssueUnread(wsId, pin.item_id)
  useUnpinGone(wsId, read, onUnpin)
  // Pending means that there is no data and no error yet. A later refetch in the background
  // therefore leaves the row in place and doesn't bring back the skeleton.
  if (read.isPending) return <PinSkeleton />
  const issue = visibleRecord(read)
  // This hides the row but keeps the pin, so the row can come back after a later successful load.
  if (!issue) return null
  // An agent's badge replaces the unread dot, and `unread` is then false as well, so that the row
  // doesn't show both states. The address still gets the unread mark.
  return (
    <SortablePinItem
      pin={pin}
      href={unreadIssueHref(paths.issueDetail(issueRouteRef(issue)), unread)}
      label={issue.title}
      issue={issue}
      active={active}
      running={agents?.running ?? false}
      unread={unread !== undefined && !agents}
      iconNode={
        <SidebarIssueStatus
          issue={issue}
          color={statuses.colorOf(issue.status)}
          icon={statuses.iconOf(issue.status)}
          label={statusLabel(issue.status)}
          className="size-3.5"
        />
      }
      trailing={agents ? <IssueAgentBadge agents={agents} /> : unread && <IssueUnreadDot unread={unread} />}
      onUnpin={onUnpin}
    />
  )
}

function ProjectPin({ pin, wsId, active, onUnpin }: PinProps) {
  const { t } = useT('projects')
  const paths = useWorkspacePaths()
  const read = useQuery(projectDetailOptions(wsId, pin.item_id))
  useUnpinGone(wsId, read, onUnpin)
  if (read.isPending) return <PinSkeleton />
  const project = visibleRecord(read)
  if (!project) return null
  // An archived project keeps its pin and gets an archive icon at the end of the row, and a
  // private one gets a lock after its title. The folder icon stands in for a project without an
  // icon of its own.
  return (
    <SortablePinItem
      pin={pin}
      href={paths.projectDetail(project.id)}
      label={project.title}
      active={active}
      iconNode={project.icon ? <ProjectIcon project={project} /> : <Folder size={16} className="flex-none" />}
      labelSuffix={project.visibility === 'private' && <PrivateProjectLock />}
      trailing={
        project.archived_at && (
          <Archive role="img" aria-label={t(($) => $.archive.badge)} size={12} className="flex-none" />
        )
      }
      onUnpin={onUnpin}
    />
  )
}

/** Placeholder for a pin that is loading. It is as high as a row, so that the layout doesn't jump. */
const PinSkeleton = () => (
  <li className="flex h-8 items-center gap-2.5 px-3">
    <Skeleton className="size-4" />
    <Skeleton className="h-3 w-28" />
  </li>
)
