import type { IssueFacts } from '../surface/facts/page-facts.ts'
import { CustomStatusChip, isCustomStatus } from '../chips/custom-status-chip.tsx'
import { IssuePullRequestChips } from '../chips/issue-pull-request-chips.tsx'
import { propertiesOf, PropertyChips } from '../chips/property-chips.tsx'
import { SubIssueProgress } from '../chips/sub-issue-progress.tsx'
import { IssueBlockedMarker } from '../relations/issue-blocked-marker.tsx'
import { IssueDuplicateOfMarker } from '../relations/issue-duplicate-of-marker.tsx'
import type { ListRowProps } from './list-row.tsx'
import { RowLabels } from './row-labels.tsx'

const MAX_PULL_REQUESTS = 2
const MAX_PROPERTIES = 3

/** The props of a row's cells. */
export interface RowCellProps extends Omit<ListRowProps, 'parity'> {
  facts: IssueFacts
  /** True until the first paint or the current scrolling has ended. The row then has no pickers or hover cards. */
  controlsDeferred: boolean
}

/** The title with labels, progress and pull requests. */
export function RowDetails({ issue, facts: { page, pullRequests }, childProgress, controlsDeferred }: RowCellProps) {
  const { shows, statuses, properties } = page
  const progress = shows.childProgress && childProgress
  const hasChips = (shows.labels && Boolean(issue.labels?.length)) || propertiesOf(issue, properties).length > 0
  return (
    <span className="ml-5.5 flex min-w-0 flex-1 items-center gap-2">
      <span dir="auto" className="truncate text-left text-body">
        {issue.title}
      </span>
      {isCustomStatus(statuses, issue.status) && <CustomStatusChip status={issue.status} />}
      <IssueBlockedMarker issue={issue} />
      <IssueDuplicateOfMarker issue={issue} insideLink />
      {(progress || pullRequests.length > 0 || hasChips) && (
        <span className="ml-auto flex max-w-1/2 flex-none items-center justify-end gap-1.5 pl-1">
          {progress && <SubIssueProgress {...progress} />}
          <IssuePullRequestChips
            pullRequests={pullRequests}
            max={MAX_PULL_REQUESTS}
            insideLink
            className="max-w-[40cqi]"
          />
          <span className="flex min-w-0 items-center gap-1.5 empty:hidden max-md:hidden @max-2xl:hidden">
            {shows.labels && <RowLabels issue={issue} isEditable={!controlsDeferred && page.actions.change !== null} />}
            <PropertyChips issue={issue} properties={properties} max={MAX_PROPERTIES} />
          </span>
        </span>
      )}
    </span>
  )
}
