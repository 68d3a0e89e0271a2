/*
 * Draws the icon for a pull request's state, falling back to a plain, uncoloured one for states
 * that the table doesn't have.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { GitPullRequest } from 'lucide-react'
import { isKnownState, PULL_REQUEST_STATE_ICON } from './state-icons.ts'

export function PullRequestStateIcon({ state, className }: { state: string; className?: string }) {
  const { Icon, className: color } = isKnownState(state)
    ? PULL_REQUEST_STATE_ICON[state]
    : { Icon: GitPullRequest, className: '' }
  return <Icon size={14} aria-hidden className={cn('flex-none', color, className)} />
}
