/*
 * Maps pull request states to icons and colours, with a guard for states that arrive as plain
 * strings.
 */
import { GitMerge, GitPullRequestArrow, GitPullRequestClosed, GitPullRequestDraft, type LucideIcon } from 'lucide-react'

export const PULL_REQUEST_STATE_ICON = {
  open: { Icon: GitPullRequestArrow, className: 'text-success' },
  draft: { Icon: GitPullRequestDraft, className: 'text-muted-foreground' },
  merged: { Icon: GitMerge, className: 'text-status-done' },
  closed: { Icon: GitPullRequestClosed, className: 'text-destructive' },
} as const satisfies Record<string, { Icon: LucideIcon; className: string }>

/**
 * Checks own keys only. With `in`, an inherited name such as "toString" would pass as a state.
 */
export const isKnownState = (state: string): state is keyof typeof PULL_REQUEST_STATE_ICON =>
  Object.hasOwn(PULL_REQUEST_STATE_ICON, state)
