import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { PullRequestStateIcon } from './pull-request-state-icon.tsx'

/** A pull request where there is room for one line. */
// placeholder: the verdict on its checks and whether it can be merged
export const PullRequestInlineSummary = ({ pr }: { pr: PullRequest }) => (
  <a
    href={pr.html_url}
    target="_blank"
    rel="noreferrer noopener"
    title={pr.title}
    className="inline-flex min-w-0 items-center gap-1 rounded-xs hover:underline"
  >
    <PullRequestStateIcon state={pr.state} />
    <span className="font-mono">#{pr.number}</span>
  </a>
)
