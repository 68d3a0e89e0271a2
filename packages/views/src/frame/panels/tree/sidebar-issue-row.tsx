/*
 * Draws one issue as a list item in the sidebar tree: a status mark, the linked title and, at the
 * end, either an agent badge or an unread dot. The row looks up the agent state and the unread
 * mark itself by workspace and issue id, while the caller hands in the address, the highlight and
 * the resolved look of the status. A row that is told to locate itself scrolls into view and then
 * clears the request in the shared sidebar store. The title is a separate component that changes
 * to a shimmer while an agent runs.
 */
import { unreadIssueHref, useIssueUnread } from '@quorvel/core/issues/queries/issue-unread-marks.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { ShimmerText } from '@quorvel/ui/components/shimmer-text.tsx'
import { memo, useEffect, useRef } from 'react'
import { IssueActionsContextMenu } from '../../../issues/menu/issue-context-menu-provider.tsx'
import { IssueAgentBadge } from '../../../issues/row-marks/issue-agent-badge.tsx'
import { IssueUnreadDot } from '../../../issues/row-marks/issue-unread-dot.tsx'
import { SidebarIssueStatus } from '../../../issues/row-marks/sidebar-issue-status.tsx'
import { useIssueAgentState } from '../../../issues/row-marks/use-issue-agent-state.ts'
import { PANEL_ROW_CLASS, panelRowAnchor, panelRowStateClass } from '../../../layout/list-column/panel-row.ts'
import { AppLink } from '../../../navigation/app-link.tsx'

interface SidebarIssueRowProps {
  wsId: string
  issue: Issue
  href: string
  active: boolean
  /** Whether the row must scroll into view, because the user has asked to see the issue in the sidebar. */
  locating: boolean
  statusColor: string | null
  statusIcon: string | null
  statusLabel: string
}

/** A row for an issue in the work panel. */
export const SidebarIssueRow = memo(function SidebarIssueRow({
  wsId,
  issue,
  href,
  active,
  locating,
  statusColor,
  statusIcon,
  statusLabel,
}: SidebarIssueRowProps) {
  // Agent state takes precedence over the unread mark: if both exist, the badge is shown, the dot
  // is left out and the title doesn't get the unread text colour. The link's address is still
  // built with `unread`, whatever the agents do.
  const agents = useIssueAgentState(wsId, issue.id)
  const unread = useIssueUnread(wsId, issue.id)
  const row = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!locating) return
    // With `nearest`, the list scrolls only as far as needed, and not at all if the row is already
    // in full view.
    row.current?.scrollIntoView({ block: 'nearest' })
    // Reset the request once it is served, so that `locating` can turn from false to true again
    // for the same issue. `getState` reaches the store without subscribing the row to it.
    useSidebarTreeStore.getState().requestLocate(null)
  }, [locating])
  return (
    <li>
      <IssueActionsContextMenu issue={issue}>
        <div
          ref={row}
          {...panelRowAnchor(active)}
          className={cn(PANEL_ROW_CLASS, panelRowStateClass(active), 'gap-2 pl-2')}
        >
          <SidebarIssueStatus
            issue={issue}
            color={statusColor}
            icon={statusIcon}
            label={statusLabel}
            className="size-3"
          />
          <AppLink
            href={unreadIssueHref(href, unread)}
            newTabTitle={issue.title}
            data-issue-id={issue.id}
            aria-current={active ? 'page' : undefined}
            className={cn(
              'flex min-w-0 flex-1 items-center gap-2 outline-none',
              'after:absolute after:inset-0 after:rounded-nav-item focus-visible:after:outline-2 focus-visible:after:-outline-offset-2 focus-visible:after:outline-ring',
              unread && !agents && 'text-foreground',
            )}
          >
            <IssueRowTitle title={issue.title} running={agents?.running ?? false} />
            {agents ? <IssueAgentBadge agents={agents} /> : unread && <IssueUnreadDot unread={unread} />}
          </AppLink>
        </div>
      </IssueActionsContextMenu>
    </li>
  )
})

/** The issue's title, with a shimmer effect while an agent works on the issue. */
export const IssueRowTitle = ({ title, running }: { title: string; running: boolean }) =>
  running ? (
    <ShimmerText className="block min-w-0 flex-1 text-ellipsis text-inherit">{title}</ShimmerText>
  ) : (
    <span dir="auto" className="min-w-0 flex-1 truncate text-left">
      {title}
    </span>
  )
