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

export interface IssueInboxHost {
  /** The open notification. Undefined for rows without one, such as snoozed issues. */
  item: InboxItem | undefined
  /** The id of the open notification if it is archived. */
  archivedItemId?: string | undefined
  /** Renders the inbox's bar with the given issue actions. It floats above the comment box. */
  bar: (issueActions: ReactNode) => ReactNode
}

export interface IssueDetailProps extends IssueHighlightProps {
  /** The issue's UUID. Must also be the `key`, because the page's state belongs to one issue. */
  issueId: string
  /** A narrower layout without a sidebar. */
  variant?: 'peek'
  defaultSidebarOpen?: boolean
  /** The storage key for the width of the sidebar. */
  layoutId?: string
  leadingAction?: ReactNode
  trailingActions?: ReactNode
  /** Called after the issue was deleted from this page. */
  onDelete?: (() => void) | undefined
  /** Set if the host has just fetched the issue, so that it isn't fetched again. */
  skipInitialRefetch?: boolean
  /** The id of an agent's request to use a connected app. The page scrolls to it and highlights it. */
  highlightAppRequestId?: string | undefined
  /** Whether the page marks the issue's notifications as read. The inbox does that itself. */
  readsInbox?: boolean
  inbox?: IssueInboxHost
  /** The name of a deliverable to open. */
  openDeliverable?: string | undefined
  /** Called once that file has been closed or couldn't be found. */
  onDeliverableLinkDone?: (() => void) | undefined
  /** Set to false if the host renders its own link back. */
  showBackLink?: boolean
}

/** The page of one issue. Fields that are cached from a list show immediately. */
export function IssueDetail({ showBackLink, skipInitialRefetch = false, ...props }: IssueDetailProps) {
  const { issueId, inbox } = props
  const ws = useWorkspaceId()
  const read = useShownIssue(ws, issueId)
  useRefetchOnOpening(ws, issueId, skipInitialRefetch)
  const bar = { leading: props.leadingAction, trailing: props.trailingActions }
  const isPeek = props.variant === 'peek'
  const hasBackLink = showBackLink ?? !(isPeek || inbox)
  if (read.notFound) return <IssueNotFound {...bar} issueId={issueId} showBackLink={hasBackLink} />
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

/** Refetches the issue when its page opens, in case realtime events were missed. */
function useRefetchOnOpening(ws: string, issueId: string, isSkipped: boolean): void {
  const cache = useQueryClient()
  const refetch = useEffectEvent(() => {
    if (!isSkipped) void cache.prefetchQuery({ ...issueDetailOptions(ws, issueId), staleTime: FRESH_MS })
  })
  useEffect(() => refetch(), [])
}
