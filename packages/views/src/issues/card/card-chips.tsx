import { CustomStatusChip, isCustomStatus } from '../chips/custom-status-chip.tsx'
import { IssuePullRequestChips } from '../chips/issue-pull-request-chips.tsx'
import { LabelChips } from '../chips/label-chips.tsx'
import { IssueProjectChip } from '../chips/issue-project-chip.tsx'
import { propertiesOf, PropertyChips } from '../chips/property-chips.tsx'
import type { CardRowProps } from './card-face.tsx'

const MAX_LABELS = 2
const MAX_PULL_REQUESTS = 2

export function CardChips({ issue, facts: { page, pullRequests }, project }: CardRowProps) {
  const { shows, statuses, properties } = page
  const hasStatus = isCustomStatus(statuses, issue.status)
  const shownProject = shows.project ? project : undefined
  const labels = (shows.labels && issue.labels) || []
  const hasProperties = propertiesOf(issue, properties).length > 0
  if (!hasStatus && !shownProject && labels.length + pullRequests.length === 0 && !hasProperties) return null
  return (
    <div className="flex flex-wrap items-center gap-1">
      {hasStatus && <CustomStatusChip status={issue.status} />}
      {shownProject && <IssueProjectChip project={shownProject} className="mr-1" />}
      <LabelChips labels={labels} max={MAX_LABELS} />
      <IssuePullRequestChips pullRequests={pullRequests} max={MAX_PULL_REQUESTS} insideLink className="ml-0.5" />
      {hasProperties && <PropertyChips issue={issue} properties={properties} />}
    </div>
  )
}
