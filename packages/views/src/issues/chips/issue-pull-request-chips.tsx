/*
 * Shows an issue's pull requests as chips on one line and replaces those that don't fit with a
 * count. A single pull request is rendered directly, while several go through a measuring step: a
 * hidden copy of the candidate chips gives their natural widths, and the number that fits decides
 * how many real chips are rendered. Both copies share their classes and content, so a change to
 * one chip's look must reach the other, or the measured widths no longer match.
 */
import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useSingleRowFit } from '@quorvel/ui/hooks/use-single-row-fit.ts'
import { stopPropagation } from '@quorvel/ui/lib/event-handlers.ts'
import type { ReactNode } from 'react'
import { PullRequestStateIcon } from '../../pull-requests/pull-request-state-icon.tsx'
import { isKnownState } from '../../pull-requests/state-icons.ts'
import { NestedChipLink } from './nested-chip-link.tsx'
import { RestCount } from './rest-count.tsx'

type ShownPullRequest = Pick<PullRequest, 'id' | 'number' | 'title' | 'state' | 'html_url' | 'repo_owner' | 'repo_name'>

interface IssuePullRequestChipsProps {
  /** All pull requests, newest first. */
  pullRequests: readonly ShownPullRequest[]
  /**
   * The upper limit for visible chips, even if there is room for more.
   */
  max: number
  /** Set when the surrounding card or row is a link. */
  insideLink?: boolean
  className?: string
}

/**
 * In pixels, and equal to the `gap-1` of both rows below. The two must change together.
 */
const CHIP_GAP = 4
/**
 * Pixels kept free for a count such as "+3".
 */
const OVERFLOW_RESERVE = 24

/** One line with as many of an issue's newest pull requests as fit, and a count of the others. */
export function IssuePullRequestChips({ className, ...props }: IssuePullRequestChipsProps) {
  const { pullRequests, insideLink = false } = props
  const [first, ...others] = pullRequests
  if (!first) return null
  // A single chip is always shown, so skip the measuring.
  if (others.length > 0) return <FittedChips {...props} className={className} />
  return (
    <span className={cn('inline-flex min-w-0', className)}>
      <PullRequestChip pr={first} insideLink={insideLink} withRepository={false} />
    </span>
  )
}

function FittedChips({ pullRequests, max, insideLink = false, className }: IssuePullRequestChipsProps) {
  const candidates = pullRequests.slice(0, max)
  // With five pull requests and a `max` of 3, two are hidden in any case, so room for the count is
  // always reserved. With two, the room is needed only if they don't fit, which is what
  // `reserveOnOverflow` expresses.
  const hasMore = pullRequests.length > candidates.length
  const { containerRef, measureRef, fitCount } = useSingleRowFit<HTMLSpanElement, HTMLSpanElement>({
    count: candidates.length,
    gap: CHIP_GAP,
    reserve: OVERFLOW_RESERVE,
    reserveOnOverflow: !hasMore,
  })
  // Looks at all pull requests, not only the visible ones, so the names don't come and go as the
  // width changes. The owner is part of the key, so `a/app` and `b/app` count as two repositories.
  const withRepository = new Set(pullRequests.map((pr) => `${pr.repo_owner}/${pr.repo_name}`)).size > 1
  // At least one chip stays even if none fits; it can shrink and truncate its repository name.
  const visible = candidates.slice(0, Math.max(1, fitCount))
  // `pr-7` adds 28 pixels, the gap of 4 plus the reserve of 24, so that the natural width of the
  // group includes the count when one is certain to follow.
  return (
    // The hidden row shares the grid cell, so that the group is as wide as all candidates together.
    <span
      ref={containerRef}
      className={cn('inline-grid max-w-full min-w-0 grid-cols-[minmax(0,max-content)]', className)}
    >
      <span className="flex min-w-0 items-center gap-1">
        {visible.map((pr) => (
          <PullRequestChip key={pr.id} pr={pr} insideLink={insideLink} withRepository={withRepository} />
        ))}
        <RestCount count={pullRequests.length - visible.length} />
      </span>
      <span aria-hidden className="pointer-events-none invisible h-0 min-w-0 overflow-hidden">
        <span ref={measureRef} className={cn('flex w-max gap-1', hasMore && 'pr-7')}>
          {candidates.map((pr) => (
            <span key={pr.id} className={cn(chipClass, 'flex-none')}>
              <ChipContent pr={pr} withRepository={withRepository} />
            </span>
          ))}
        </span>
      </span>
    </span>
  )
}

const chipClass =
  'inline-flex max-w-35 min-w-0 items-center gap-1 rounded-xs font-mono text-caption text-muted-foreground hover:text-foreground'

interface ChipProps {
  pr: ShownPullRequest
  withRepository: boolean
}

/**
 * `children` go between the icon and the number. The visible chip puts its screen reader text
 * there, which takes no space in the row, so the measured copy can do without it.
 */
const ChipContent = ({ pr, withRepository, children }: ChipProps & { children?: ReactNode }) => (
  <>
    <PullRequestStateIcon state={pr.state} />
    {children}
    <span className="flex min-w-0">
      {withRepository && <span className="truncate">{pr.repo_name}</span>}
      <span className="flex-none">#{pr.number}</span>
    </span>
  </>
)

function PullRequestChip({ pr, withRepository, insideLink }: ChipProps & { insideLink: boolean }) {
  const { t } = useT('issues')
  const { number, title, state, html_url, repo_owner, repo_name } = pr
  // A state that isn't known gets the text for open, because there is no translation key for it.
  const stateText = t(($) => $.detail[`pull_request_state_${isKnownState(state) ? state : 'open'}`])
  // The tooltip has the repository, number and state on its first line and the title on a second
  // one. An empty title adds no line break.
  const shared = {
    className: chipClass,
    title: `${repo_owner}/${repo_name}#${number} · ${stateText}${title && `\n${title}`}`,
  }
  const content = (
    <ChipContent pr={pr} withRepository={withRepository}>
      <span className="sr-only">{stateText}</span>
    </ChipContent>
  )
  // Inside a link the chip can't be an `a` element. Otherwise the browser opens the real link
  // itself, and the handlers only keep the click from reaching the surrounding card.
  if (insideLink)
    return (
      <NestedChipLink {...shared} href={html_url}>
        {content}
      </NestedChipLink>
    )
  return (
    <a
      {...shared}
      href={html_url}
      target="_blank"
      rel="noreferrer noopener"
      onClick={stopPropagation}
      onAuxClick={stopPropagation}
    >
      {content}
    </a>
  )
}
