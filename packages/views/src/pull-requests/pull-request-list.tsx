/*
 * Loads an issue's pull requests and shows them as rows, followed by a line about the merge
 * automation. The query's result decides between a loading text, a retry button, nothing at all
 * and the list. Settings that depend on the whole list are worked out once and passed to the rows.
 * A waiting automation is described in the row if it waits for the sole pull request, otherwise in
 * the line below.
 */
import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { issuePullRequestsOptions } from '@quorvel/core/source-control/issue-pull-requests.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { AutoCompleteLine } from './auto-complete-line.tsx'
import { PullRequestRow } from './pull-request-row.tsx'
import { repositoryOf } from './pull-request-texts.ts'

/** From this number on, only the first three are shown until the list is expanded. */
const PR_LIMIT_BEFORE_COLLAPSE = 4

/**
 * The width leaves out both side margins of 0.75rem, which would otherwise push the button beyond
 * its container.
 */
const rowButton =
  'mx-3 flex h-7 w-[calc(100%-1.5rem)] items-center rounded-sm px-2 text-left text-caption text-muted-foreground hover:bg-surface-hover hover:text-foreground'

interface PullRequestListProps {
  issueId: string
  identifier?: string
}

/** The pull requests of an issue, and what merging them will do to its status. */
export function PullRequestList({ issueId, identifier = '' }: PullRequestListProps) {
  const { t } = useT('issues')
  const [expanded, setExpanded] = useState(false)
  const { data, isError, refetch } = useQuery(issuePullRequestsOptions(issueId))
  // False unless the last request failed, so it can be rendered as it is or fall through to
  // another element.
  const retry = isError && (
    <button type="button" className={rowButton} onClick={() => void refetch()}>
      {t(($) => $.detail.section_load_failed_retry)}
    </button>
  )
  if (!data)
    return (
      retry || (
        <p className="px-5 py-1 text-caption text-muted-foreground">{t(($) => $.detail.pull_requests_loading)}</p>
      )
    )

  const { pull_requests: prs, auto_complete: autoComplete } = data
  const [only] = prs
  // The first pull request is missing only when the list is empty. `only` is truly the only one
  // where the length is checked too.
  if (!only) return retry || null
  const showRepo = new Set(prs.map(repositoryOf)).size > 1
  // When true, the row gets the target status and `AutoCompleteLine` is left out, so that the same
  // thing isn't said twice.
  const waitsForOnly =
    autoComplete?.state === 'waiting' && prs.length === 1 && autoComplete.pull_request_ids.includes(only.id)
  const actions = autoComplete ? { issueId, identifier, autoComplete } : undefined
  const row = (pr: PullRequest) => (
    <PullRequestRow
      key={pr.id}
      pr={pr}
      identifier={identifier}
      showRepo={showRepo}
      actions={actions}
      mergeTarget={waitsForOnly ? autoComplete.target_status : undefined}
    />
  )
  // Three pull requests are all shown. Of four, three are shown and one is hidden; of five, two
  // are hidden.
  const shownCount = prs.length < PR_LIMIT_BEFORE_COLLAPSE ? prs.length : PR_LIMIT_BEFORE_COLLAPSE - 1
  // Counted against the collapsed list even when it is expanded. Otherwise the button for
  // collapsing it again would disappear.
  const restCount = prs.length - shownCount
  return (
    <>
      {/* A failed refetch must not hide the pull requests that are already loaded. */}
      {retry}
      {prs.slice(0, expanded ? undefined : shownCount).map(row)}
      {restCount > 0 && (
        <button type="button" aria-expanded={expanded} className={rowButton} onClick={() => setExpanded(!expanded)}>
          {expanded
            ? t(($) => $.detail.pull_request_card_show_less)
            : t(($) => $.detail.pull_request_card_show_more, { count: restCount })}
        </button>
      )}
      {autoComplete && !waitsForOnly && <AutoCompleteLine issueId={issueId} prs={prs} autoComplete={autoComplete} />}
    </>
  )
}
