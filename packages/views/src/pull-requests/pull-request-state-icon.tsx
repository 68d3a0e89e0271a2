import { cn } from '@quorvel/core/lib/cn.ts'
import {
  GitMerge,
  GitPullRequest,
  GitPullRequestArrow,
  GitPullRequestClosed,
  GitPullRequestDraft,
  type LucideIcon,
} from 'lucide-react'

const PULL_REQUEST_STATE_ICON: Record<string, { Icon: LucideIcon; className: string }> = {
  open: { Icon: GitPullRequestArrow, className: 'text-success' },
  draft: { Icon: GitPullRequestDraft, className: 'text-muted-foreground' },
  merged: { Icon: GitMerge, className: 'text-status-done' },
  closed: { Icon: GitPullRequestClosed, className: 'text-destructive' },
}

/** How far a pull request has come. */
export function PullRequestStateIcon({ state, className }: { state: string; className?: string }) {
  const known = Object.hasOwn(PULL_REQUEST_STATE_ICON, state) ? PULL_REQUEST_STATE_ICON[state] : undefined
  const { Icon, className: color } = known ?? { Icon: GitPullRequest, className: '' }
  return <Icon size={14} aria-hidden className={cn('flex-none', color, className)} />
}
