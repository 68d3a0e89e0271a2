/*
 * Renders a pull request as a compact link with its state icon, number and verdict. The verdict is
 * derived first and then turned into a pill, which stays in the text flow and is dimmed when the
 * data is stale.
 */
import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { derivePullRequestVerdict, isStalePullRequest } from '@quorvel/core/source-control/pull-request-verdict.ts'
import { PullRequestStateIcon } from './pull-request-state-icon.tsx'
import { getVerdictPill } from './verdict-pill-model.ts'
import { VerdictPill } from './verdict-pill.tsx'

/** One-line summary of a pull request. */
export function PullRequestInlineSummary({ pr }: { pr: PullRequest }) {
  const { t } = useT('issues')
  // Undefined for a verdict that the model doesn't know. The link then ends after the number.
  const pill = getVerdictPill(derivePullRequestVerdict(pr), t)
  return (
    <a
      href={pr.html_url}
      target="_blank"
      rel="noreferrer noopener"
      title={pr.title}
      className="inline-flex min-w-0 items-center gap-1 rounded-xs hover:underline"
    >
      <PullRequestStateIcon state={pr.state} />
      <span className="font-mono">#{pr.number}</span>
      {pill && <VerdictPill pill={pill} stale={isStalePullRequest(pr)} inline />}
    </a>
  )
}
