import type { PullRequest } from '@quorvel/core/api/endpoints/source-control.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import type { SyntheticEvent } from 'react'
import { openExternal } from '../../platform/open-external.ts'
import { PullRequestStateIcon } from '../../pull-requests/pull-request-state-icon.tsx'
import { isKnownState } from '../../pull-requests/state-icons.ts'
import { RestCount } from './rest-count.tsx'

type ShownPullRequest = Pick<PullRequest, 'id' | 'number' | 'title' | 'state' | 'html_url' | 'repo_owner' | 'repo_name'>

interface IssuePullRequestChipsProps {
  /** Newest first. */
  pullRequests: readonly ShownPullRequest[]
  max: number
  /** The card or row around them is a link itself, and links can't hold links. */
  insideLink?: boolean
  className?: string
}

/** The newest pull requests of an issue on one line, and how many there are beside them. */
// placeholder: where the line is too narrow for all of them, fewer and a higher count
export function IssuePullRequestChips({
  pullRequests,
  max,
  insideLink = false,
  className,
}: IssuePullRequestChipsProps) {
  if (pullRequests.length === 0) return null
  const repositories = new Set(pullRequests.map(({ repo_owner, repo_name }) => `${repo_owner}/${repo_name}`))
  return (
    <span className={cn('inline-flex min-w-0 items-center gap-1.5', className)}>
      {pullRequests.slice(0, max).map((pr) => (
        <PullRequestChip key={pr.id} pr={pr} insideLink={insideLink} withRepository={repositories.size > 1} />
      ))}
      <RestCount count={pullRequests.length - max} />
    </span>
  )
}

const look =
  'inline-flex max-w-35 min-w-0 items-center gap-1 rounded-xs font-mono text-caption text-muted-foreground hover:text-foreground'

const keep = (event: SyntheticEvent) => event.stopPropagation()

interface PullRequestChipProps extends Pick<IssuePullRequestChipsProps, 'insideLink'> {
  pr: ShownPullRequest
  withRepository: boolean
}

function PullRequestChip({ pr, insideLink, withRepository }: PullRequestChipProps) {
  const { t } = useT('issues')
  const { number, title, state, html_url, repo_owner, repo_name } = pr
  const stateText = t(($) => $.detail[`pull_request_state_${isKnownState(state) ? state : 'open'}`])
  const shared = {
    className: look,
    title: `${repo_owner}/${repo_name}#${number} · ${stateText}${title && `\n${title}`}`,
  }
  const content = (
    <>
      <PullRequestStateIcon state={state} />
      <span className="sr-only">{stateText}</span>
      <span className="flex min-w-0">
        {withRepository && <span className="truncate">{repo_name}</span>}#{number}
      </span>
    </>
  )
  if (!insideLink)
    return (
      <a {...shared} href={html_url} target="_blank" rel="noreferrer noopener" onClick={keep} onAuxClick={keep}>
        {content}
      </a>
    )
  const open = (event: SyntheticEvent) => {
    event.preventDefault()
    event.stopPropagation()
    openExternal(html_url)
  }
  return (
    <span
      {...shared}
      role="link"
      tabIndex={0}
      data-no-drag=""
      onMouseDown={keep}
      onPointerDown={keep}
      onClick={open}
      onAuxClick={(event) => {
        if (event.button === 1) open(event)
      }}
      onKeyDown={(event) => {
        if (event.key === 'Enter') open(event)
      }}
    >
      {content}
    </span>
  )
}
