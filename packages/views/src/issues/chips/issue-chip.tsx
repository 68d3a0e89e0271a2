import { issueStatusCategory } from '@quorvel/core/issues/status-category.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ReactNode } from 'react'
import { WorkspaceStatusIcon } from '../glyphs/workspace-status-icon.tsx'
import { CHIP_CLASS } from './chip-class.ts'
import { useChipIssue } from './use-chip-issue.ts'

export interface IssueChipProps {
  issueId: string
  /** Shown while the issue is loading, or if it doesn't exist any more. */
  fallbackLabel?: string
  /** Shown instead of the issue's identifier and title. */
  children?: ReactNode
  className?: string
}

/** An issue that is mentioned in a text. */
export function IssueChip({ issueId, fallbackLabel, children, className }: IssueChipProps) {
  const issue = useChipIssue(issueId)
  return (
    <span className={cn('issue-mention', CHIP_CLASS, className)}>
      {children ??
        (issue ? (
          <>
            <WorkspaceStatusIcon status={issue.status} category={issueStatusCategory(issue)} className="size-3.5" />
            <span translate="no" className="flex-none font-mono font-medium text-muted-foreground">
              {issue.identifier}
            </span>{' '}
            <span className="truncate leading-4">{issue.title}</span>
          </>
        ) : (
          <span className="truncate leading-4 text-muted-foreground">{fallbackLabel || issueId.slice(0, 8)}</span>
        ))}
    </span>
  )
}

/** The content of the chip if an issue's text mentions the issue itself. */
export function CurrentIssueChipContent({ identifier }: { identifier: string }) {
  const { t } = useT('issues')
  return (
    <span className="truncate leading-4">
      {t(($) => $.detail.current_issue)} <span className="text-muted-foreground">·</span>{' '}
      <span translate="no" className="font-mono">
        {identifier}
      </span>
    </span>
  )
}
