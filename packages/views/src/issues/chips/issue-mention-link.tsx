import { issueRouteRef } from '@quorvel/core/issues/refs/issue-ref.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { MouseEvent } from 'react'
import { yieldsToTextMenu } from '../../popups/point-menu.ts'
import { useOpenIssueContextMenu } from '../../context-menu/issue-context-menu.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { useFocusedIssue } from '../../search/use-focused-issue.tsx'
import { useCurrentIssueRenderContext } from '../peek/current-issue.tsx'
import { resolveIssueClick } from '../peek/issue-click.ts'
import { useIssuePeekActions } from '../peek/peek-contexts.ts'
import { CHIP_IN_LINK_CLASS, CHIP_LINK_CLASS } from './chip-class.ts'
import { CurrentIssueChipContent, IssueChip } from './issue-chip.tsx'
import { useChipIssue } from './use-chip-issue.ts'

export interface IssueMentionLinkProps {
  issueId: string
  /** The text of the mention, which is shown until the issue has loaded. */
  fallbackLabel?: string
}

/**
 * Whether a click on a mention opens the side peek. Only Shift+click does. The user's preference for clicks on cards and rows doesn't apply
 * here.
 */
const isPeekClick = (event: MouseEvent) => resolveIssueClick(event) === 'peek'

/** A mention of an issue in a text, which links to it. */
export function IssueMentionLink({ issueId, fallbackLabel }: IssueMentionLinkProps) {
  const paths = useWorkspacePaths()
  const issue = useChipIssue(issueId)
  const peek = useIssuePeekActions()
  const current = useCurrentIssueRenderContext()
  const openMenu = useOpenIssueContextMenu()
  const { focusProps, context } = useFocusedIssue(issue)
  return (
    <AppLink
      href={paths.issueDetail(issueRouteRef(issue ?? { id: issueId }))}
      newTabTitle={fallbackLabel}
      className={cn('issue-mention', CHIP_LINK_CLASS)}
      {...focusProps}
      onMouseDown={(event) => {
        if (peek && isPeekClick(event)) event.preventDefault()
      }}
      onClick={(event) => {
        if (!peek || !isPeekClick(event)) return
        event.preventDefault()
        peek.toggle(issueId)
      }}
      onContextMenu={(event) => {
        if (!issue || !openMenu) return
        event.stopPropagation()
        if (!yieldsToTextMenu(event.target)) openMenu(issue, event)
      }}
    >
      <IssueChip issueId={issueId} fallbackLabel={fallbackLabel} className={CHIP_IN_LINK_CLASS}>
        {current?.id === issueId ? <CurrentIssueChipContent identifier={current.identifier} /> : undefined}
      </IssueChip>
      {context}
    </AppLink>
  )
}
