/*
 * Lists what keeps a failed pull request from passing, shortened to a few entries plus a count of
 * the rest. It accepts just the "failed" verdict, which carries both the conflict flag and the
 * names of the checks.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { PullRequestVerdict } from '@quorvel/core/source-control/pull-request-verdict.ts'
import { CircleX, TriangleAlert } from 'lucide-react'

const PROBLEM_LIMIT = 3

interface PullRequestProblemsProps {
  verdict: Extract<PullRequestVerdict, { kind: 'failed' }>
  /** Whether the server's data may be outdated. */
  stale: boolean
}

/** Lists the merge conflict and the failed checks of a pull request. */
export function PullRequestProblems({ verdict: { conflicting, names }, stale }: PullRequestProblemsProps) {
  const { t } = useT('issues')
  // The conflict comes first, so that the limit never cuts it off, however many checks have
  // failed.
  const problems = [
    ...(conflicting ? [{ isConflict: true, text: t(($) => $.detail.pull_request_merge_conflicting) }] : []),
    ...names.map((text) => ({ isConflict: false, text })),
  ]
  // Avoids an empty list when the verdict has neither a conflict nor names.
  if (problems.length === 0) return null
  // A conflict and four failed checks make five problems: the conflict and two checks are shown,
  // and `more` is 2. At zero or below, the last entry is left out.
  const more = problems.length - PROBLEM_LIMIT
  return (
    <ul className={cn('mt-0.5 text-caption text-muted-foreground', stale && 'opacity-60')}>
      {problems.slice(0, PROBLEM_LIMIT).map(({ isConflict, text }, at) => (
        <li key={at} className="flex items-center gap-1.5">
          {isConflict ? (
            <TriangleAlert size={12} aria-hidden className="flex-none text-warning" />
          ) : (
            <CircleX size={12} aria-hidden className="flex-none text-destructive" />
          )}
          <span className="truncate">{text}</span>
        </li>
      ))}
      {more > 0 && <li className="pl-4.5">{t(($) => $.detail.pull_request_checks_more, { count: more })}</li>}
    </ul>
  )
}
