/*
 * Renders one linked pull request as a link, with a tooltip for the full details and, if `actions`
 * is set, a menu on top. The verdict is derived once and feeds both the pill and the list of
 * problems, while staleness dims these two and adds the age of the data. The menu is a sibling of
 * the link, not a child, because a button inside a link is invalid HTML and its clicks would
 * bubble to the link.
 */
import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useTimeAgo } from '@quorvel/core/lib/use-time-ago.ts'
import { derivePullRequestVerdict, isStalePullRequest } from '@quorvel/core/source-control/pull-request-verdict.ts'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Clock } from 'lucide-react'
import { PullRequestProblems } from './pull-request-problems.tsx'
import { PullRequestRowMenu, type PullRequestRowActions } from './pull-request-row-menu.tsx'
import { PullRequestStateIcon } from './pull-request-state-icon.tsx'
import {
  formatPullRequestDiffCount,
  prLabel,
  repositoryOf,
  shouldShowPullRequestStats,
  stripIssueKeyFromTitle,
} from './pull-request-texts.ts'
import { STATUS_SLOT, TargetSentence } from './target-sentence.tsx'
import { getVerdictPill } from './verdict-pill-model.ts'
import { VerdictPill } from './verdict-pill.tsx'

interface PullRequestRowProps {
  pr: PullRequest
  /** The issue's identifier. */
  identifier: string
  /** Set when the issue's pull requests come from several repositories. */
  showRepo: boolean
  /**
   * Without it, the row has no menu, and the title doesn't reserve space for one on its right.
   */
  actions?: PullRequestRowActions | undefined
  /** The status that the issue moves to when this pull request is merged. */
  mergeTarget?: string | undefined
}

/** A linked pull request with its title, size, verdict and problems. */
export function PullRequestRow({ pr, identifier, showRepo, actions, mergeTarget }: PullRequestRowProps) {
  const { t } = useT('issues')
  const timeAgo = useTimeAgo()
  // A verdict of the kind "failed" also opens the list of problems below the pill. For the other
  // kinds, the pill alone has to say it.
  const verdict = derivePullRequestVerdict(pr)
  const pill = getVerdictPill(verdict, t)
  // Derived separately from the verdict: the row still shows the last known verdict, but marks it
  // as possibly outdated.
  const stale = isStalePullRequest(pr)
  const { snapshot_fetched_at: fetchedAt } = pr
  // Undefined for fresh data, so that the pill keeps its own tooltip. Stale data replaces that
  // tooltip with the age of the snapshot, or with a general text when the time of the fetch is
  // unknown. In the latter case the clock is left out as well, and the pill's tooltip is what
  // explains the dimming.
  const staleTitle = !stale
    ? undefined
    : fetchedAt
      ? t(($) => $.detail.pull_request_snapshot_stale, { time: timeAgo(fetchedAt) })
      : t(($) => $.detail.pull_request_snapshot_stale_unknown)
  // Stays null for open and draft pull requests, and for unknown states. The row then leaves out
  // the time together with the dot before it, as it does when the server sends no date.
  const endedAt = pr.state === 'merged' ? pr.merged_at : pr.state === 'closed' ? pr.closed_at : null
  // The outer element is the positioning parent and the hover group of the menu. The menu is
  // hidden by opacity alone and therefore stays reachable by keyboard. It appears on hover, on
  // visible focus within the row, while its popup is open, and permanently on touch devices.
  return (
    <div className="group/pull-request relative mx-3 rounded-sm hover:bg-surface-hover">
      <TooltipHint side="left" label={<PullRequestTooltip pr={pr} />}>
        <a
          href={pr.html_url}
          target="_blank"
          rel="noreferrer noopener"
          className="flex gap-2 rounded-sm px-2 py-1.5 text-caption text-muted-foreground -outline-offset-2"
        >
          <span className="mt-0.5 flex size-4 flex-none items-center justify-center">
            <PullRequestStateIcon state={pr.state} />
          </span>
          <span className="min-w-0 flex-1">
            <span className={cn('block truncate text-label font-normal text-foreground', actions && 'pr-6')}>
              {stripIssueKeyFromTitle(pr.title, identifier)}
            </span>
            <span className="mt-0.5 flex h-5 items-center gap-1 whitespace-nowrap">
              <span className="flex min-w-0 font-mono">
                {showRepo && <span className="truncate">{pr.repo_name}</span>}
                <span className="flex-none">{prLabel(pr)}</span>
              </span>
              {shouldShowPullRequestStats(pr) && (
                <>
                  <span aria-hidden>·</span>
                  <span className="text-success tabular-nums">+{formatPullRequestDiffCount(pr.additions)}</span>
                  <span className="text-destructive tabular-nums">−{formatPullRequestDiffCount(pr.deletions)}</span>
                </>
              )}
              {endedAt && (
                <>
                  <span aria-hidden>·</span>
                  <span className="truncate">{timeAgo(endedAt)}</span>
                </>
              )}
              {stale && fetchedAt && (
                <>
                  <span aria-hidden>·</span>
                  <span title={staleTitle} className="flex min-w-0 items-center gap-1">
                    <Clock size={12} aria-hidden className="flex-none" />
                    <span className="truncate">{timeAgo(fetchedAt)}</span>
                  </span>
                </>
              )}
              {pill && <VerdictPill pill={pill} stale={stale} {...(staleTitle && { title: staleTitle })} />}
            </span>
            {verdict.kind === 'failed' && <PullRequestProblems verdict={verdict} stale={stale} />}
            {mergeTarget && (
              <span className="mt-0.5 block truncate">
                <TargetSentence
                  sentence={t(($) => $.pr_automation.on_merge_to, { status: STATUS_SLOT })}
                  target={mergeTarget}
                />
              </span>
            )}
          </span>
        </a>
      </TooltipHint>
      {actions && (
        <div className="absolute top-1 right-1 opacity-0 group-hover/pull-request:opacity-100 group-has-focus-visible/pull-request:opacity-100 has-data-popup-open:opacity-100 pointer-coarse:opacity-100">
          <PullRequestRowMenu pr={pr} actions={actions} />
        </div>
      )}
    </div>
  )
}

/** The details that don't fit into the row. */
function PullRequestTooltip({ pr }: { pr: PullRequest }) {
  // Shows the title in full, including the issue's identifier that the row strips, and the
  // repository with its owner.
  const { t } = useT('issues')
  const locale = useLocale()
  // The row shortens 37600 to "37.6k", whereas this gives all digits, grouped as the locale does
  // it: "37,600" in English.
  const exact = (count: number) => count.toLocaleString(locale)
  const { title, author_login, additions, deletions, changed_files } = pr
  return (
    <span className="flex flex-col">
      <span>{title}</span>
      <span className="opacity-70">
        {repositoryOf(pr)}
        {prLabel(pr)}
        {author_login && ` · @${author_login}`}
      </span>
      {shouldShowPullRequestStats(pr) && (
        <span className="opacity-70">
          +{exact(additions)} −{exact(deletions)} ·{' '}
          {t(($) => $.detail.pull_request_card_files_count, { count: changed_files })}
        </span>
      )}
    </span>
  )
}
