import { useShownIssue } from '@quorvel/core/issues/refs/use-shown-issue.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { ReactNode } from 'react'
import { IssueContextMenuProvider } from '../menu/issue-context-menu-provider.tsx'
import { IssuePage } from './issue-page.tsx'
import { IssueDetailSkeleton, IssueLoadError, IssueNotFound } from './load-frames.tsx'
import { IssueWritesProvider } from './issue-writes-provider.tsx'

export interface IssueDetailProps {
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
  onDelete?: () => void
  highlightCommentId?: string | undefined
  /** False where the host brings a way back of its own. */
  showBackLink?: boolean
}

/** One issue and everything that happens on it. What a list has shown of it is there at once; its text follows. */
export function IssueDetail({ showBackLink, ...props }: IssueDetailProps) {
  const read = useShownIssue(useWorkspaceId(), props.issueId)
  const bar = { leading: props.leadingAction, trailing: props.trailingActions }
  const isPeek = props.variant === 'peek'
  if (read.notFound) return <IssueNotFound {...bar} showBackLink={showBackLink ?? !isPeek} />
  if (read.issue)
    return (
      <IssueWritesProvider>
        <IssueContextMenuProvider>
          <IssuePage {...props} {...read} issue={read.issue} />
        </IssueContextMenuProvider>
      </IssueWritesProvider>
    )
  if (read.loadFailed)
    return (
      <IssueLoadError
        {...bar}
        showBackLink={showBackLink ?? !isPeek}
        onRetry={read.retry}
        isRetrying={read.isRetrying}
      />
    )
  return <IssueDetailSkeleton {...bar} sidebar={!isPeek} {...(props.layoutId && { layoutId: props.layoutId })} />
}
