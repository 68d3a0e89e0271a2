import { useT } from '@quorvel/core/lib/use-t.ts'
import { issuePullRequestsOptions } from '@quorvel/core/source-control/issue-pull-requests.ts'
import { useQuery } from '@tanstack/react-query'
import { PullRequestList } from '../../../../pull-requests/pull-request-list.tsx'
import { IssueSidebarCollapsible } from '../../issue-sidebar-frame.tsx'
import { IssueSidebarSectionHeader } from '../../issue-sidebar-section-header.tsx'
import { useSidebarRevealMotion } from '../use-sidebar-reveal-motion.ts'
import { AutoCompleteMenu } from './auto-complete-menu.tsx'
import { LinkPullRequestPopover } from './link-pull-request-popover.tsx'

interface PullRequestsSectionProps {
  issueId: string
  identifier: string
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Shows the section although it is empty, with the form for a new link open. */
  reveal?: boolean
  onRevealEnd?: () => void
}

/** The pull requests of an issue, linked by hand or by the server. */
export function PullRequestsSection({
  issueId,
  identifier,
  open,
  onOpenChange,
  reveal = false,
  onRevealEnd,
}: PullRequestsSectionProps) {
  const { t } = useT('issues')
  const { data, isError, errorUpdateCount } = useQuery(issuePullRequestsOptions(issueId))
  const autoComplete = data?.auto_complete
  const count = data?.pull_requests.length ?? 0
  // A retry clears the error. Without the count, the section would unmount meanwhile, and its list would start over on each mount.
  const hasFailed = isError || (!data && errorUpdateCount > 0)
  const hasContent = count > 0 || hasFailed
  // If the response has no `autoComplete`, the server doesn't support merge automation. It then can't link pull
  // requests manually either.
  const isRevealed = reveal && Boolean(autoComplete)
  const motion = useSidebarRevealMotion({ reveal: isRevealed, hasContent, onRevealEnd })
  if (!motion.shown) return null
  return (
    <section ref={motion.ref}>
      <IssueSidebarSectionHeader
        title={t(($) => $.detail.section_pull_requests)}
        open={open}
        onOpenChange={onOpenChange}
        count={count}
        collapsible={hasContent}
        actions={
          autoComplete && (
            <>
              <LinkPullRequestPopover
                issueId={issueId}
                identifier={identifier}
                defaultOpen={isRevealed}
                onLinked={() => onOpenChange(true)}
                onClosed={() => {
                  if (isRevealed) motion.end()
                }}
              />
              <AutoCompleteMenu
                issueId={issueId}
                disabled={autoComplete.issue_disabled}
                workspaceEnabled={autoComplete.workspace_enabled}
              />
            </>
          )
        }
      />
      <IssueSidebarCollapsible open={open && hasContent}>
        <PullRequestList issueId={issueId} identifier={identifier} />
      </IssueSidebarCollapsible>
    </section>
  )
}
