import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { useShownIssue } from '@quorvel/core/issues/refs/use-shown-issue.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, type ReactNode } from 'react'
import { IssueContextMenuProvider } from '../menu/issue-context-menu-provider.tsx'
import type { IssueHighlightProps } from '../timeline/position/highlight-request.ts'
import { IssuePage } from './issue-page.tsx'
import { IssueDetailSkeleton, IssueLoadError, IssueNotFound } from './load-frames.tsx'
import { IssueWritesProvider } from './issue-writes-provider.tsx'

/** An inbox that shows the issue beside its list. */
export interface IssueInboxHost {
  /** The open notification. Undefined where the open row is no live notification, as among snoozed issues. */
  item: InboxItem | undefined
  /** Renders the inbox's bar, which floats above the comment box, around the issue's own actions. Guests have none. */
  bar: (issueActions: ReactNode) => ReactNode
}

export interface IssueDetailProps extends IssueHighlightProps {
  /** The issue's UUID. Each issue gets a page of its own: give it as the `key` as well. */
  issueId: string
  /** Narrower, and without a sidebar. */
  variant?: 'peek'
  defaultSidebarOpen?: boolean
  /** Where the person's division between content and sidebar is kept. */
  layoutId?: string
  leadingAction?: ReactNode
  trailingActions?: ReactNode
  /** After the person has deleted the issue from here. */
  onDelete?: (() => void) | undefined
  /** The host has just read the issue itself. */
  skipInitialRefetch?: boolean
  /** An agent's request to use a connected app. */
  highlightAppRequestId?: string | undefined
  /** False for a host that marks the issue's notifications as read itself. */
  readsInbox?: boolean
  inbox?: IssueInboxHost
  /** The name of a delivered file to open. */
  openDeliverable?: string | undefined
  /** Called once that file has been closed or could not be found. */
  onDeliverableLinkDone?: (() => void) | undefined
  /** False where the host brings a way back of its own. */
  showBackLink?: boolean
}

/** One issue and everything that happens on it. What a list has shown of it is there at once; its text follows. */
export function IssueDetail({ showBackLink, skipInitialRefetch = false, ...props }: IssueDetailProps) {
  const { issueId, inbox } = props
  const ws = useWorkspaceId()
  const read = useShownIssue(ws, issueId)
  useRefetchOnOpening(ws, issueId, skipInitialRefetch)
  const bar = { leading: props.leadingAction, trailing: props.trailingActions }
  const isPeek = props.variant === 'peek'
  const hasBackLink = showBackLink ?? !(isPeek || inbox)
  if (read.notFound) return <IssueNotFound {...bar} showBackLink={hasBackLink} />
  if (read.issue)
    return (
      <IssueWritesProvider>
        <IssueContextMenuProvider>
          <IssuePage {...props} {...read} issue={read.issue} />
        </IssueContextMenuProvider>
      </IssueWritesProvider>
    )
  if (read.loadFailed)
    return <IssueLoadError {...bar} showBackLink={hasBackLink} onRetry={read.retry} isRetrying={read.isRetrying} />
  const { issue_identifier: identifier, issue_title: title } = inbox?.item ?? {}
  return (
    <IssueDetailSkeleton
      {...bar}
      sidebar={!isPeek && props.defaultSidebarOpen !== false}
      {...(props.layoutId && { layoutId: props.layoutId })}
      {...(title && { inboxItem: { title, ...(identifier && { identifier }) } })}
    />
  )
}

const FRESH_MS = 30_000

/** Events keep an issue up to date. Whoever opens it later gets what they may have missed, too. */
function useRefetchOnOpening(ws: string, issueId: string, isSkipped: boolean): void {
  const cache = useQueryClient()
  const refetch = useEffectEvent(() => {
    if (!isSkipped) void cache.prefetchQuery({ ...issueDetailOptions(ws, issueId), staleTime: FRESH_MS })
  })
  useEffect(() => refetch(), [])
}
