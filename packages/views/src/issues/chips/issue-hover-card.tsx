import { issueDetailOptions } from '@quorvel/core/issues/refs/issue-detail.ts'
import { visibleRecord } from '@quorvel/core/issues/refs/use-issue-read-state.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { HoverCard, HoverCardContent, HoverCardTrigger } from '@quorvel/ui/components/hover-card.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { IssueHoverCardDetails } from './issue-hover-card-details.tsx'

interface IssueHoverCardBodyProps {
  issueId: string
  /** The text of the mention, which is shown until the issue has loaded. */
  fallbackLabel?: string
}

export interface IssueHoverCardProps extends IssueHoverCardBodyProps {
  /** The mention that opens the card. */
  children: ReactNode
  /** How long the pointer must rest on the mention before the card opens, in milliseconds. */
  delay?: number
}

/** Adds a hover card to a mention of an issue. Nothing is loaded before the card opens, because a text can contain hundreds of mentions. */
export const IssueHoverCard = ({ issueId, fallbackLabel, delay, children }: IssueHoverCardProps) => (
  <HoverCard>
    <HoverCardTrigger delay={delay} render={<span />}>
      {children}
    </HoverCardTrigger>
    <HoverCardContent align="start" className="w-85 max-w-[calc(100vw-1rem)]">
      <IssueHoverCardBody issueId={issueId} fallbackLabel={fallbackLabel} />
    </HoverCardContent>
  </HoverCard>
)

export function IssueHoverCardBody({ issueId, fallbackLabel }: IssueHoverCardBodyProps) {
  const { t } = useT('issues')
  const read = useQuery(issueDetailOptions(useWorkspaceId(), issueId))
  const issue = visibleRecord(read)
  if (issue) return <IssueHoverCardDetails issue={issue} />
  if (read.isPending) {
    return (
      <div className="flex flex-col gap-2.5">
        <Skeleton className="h-3.5 w-32" />
        <Skeleton className="h-4 w-full" />
        <Skeleton className="h-3.5 w-3/4" />
        <Skeleton className="h-3.5 w-40" />
      </div>
    )
  }
  return (
    <>
      {fallbackLabel && <p className="truncate text-muted-foreground">{fallbackLabel}</p>}
      <p>{t(($) => $.detail.not_found)}</p>
    </>
  )
}
