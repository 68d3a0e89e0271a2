import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import { useSubIssueDisplayStore } from '@quorvel/core/issues/stores/sub-issue-display-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { Fragment, useMemo } from 'react'
import { useWakeupText } from '../../../issue-wakeups/use-wakeup-text.ts'
import { useActivityByIssue } from '../../../runs/use-activity-by-issue.ts'
import { groupSubIssuesByStage } from './group-by-stage.ts'
import { SubIssueRow } from './sub-issue-row.tsx'

interface SubIssueListProps {
  issues: readonly Issue[]
  /** The progress of each sub-issue's own sub-issues. */
  progress: ReadonlyMap<string, ChildProgress> | undefined
  properties: readonly Property[]
}

export function SubIssueList({ issues, progress, properties }: SubIssueListProps) {
  const { t } = useT('issues')
  const { rowProperties, rowPropertyIds } = useSubIssueDisplayStore()
  const shown = useMemo(() => properties.filter(({ id }) => rowPropertyIds.includes(id)), [properties, rowPropertyIds])
  const activity = useActivityByIssue()
  const wakeupText = useWakeupText()
  const groups = groupSubIssuesByStage(issues)
  const hasStages = groups.some(({ stage }) => stage !== null)
  return (
    <div className="@container [&>:not(:last-child)]:border-b overflow-hidden rounded-card border border-surface-border bg-surface">
      {groups.map(({ stage, items }) => (
        <Fragment key={stage}>
          {hasStages && (
            <h3 className="flex h-7 items-center bg-surface-sunken px-3 text-caption font-medium text-muted-foreground">
              {stage === null ? t(($) => $.stage.none) : t(($) => $.stage.value, { n: stage })}
            </h3>
          )}
          {items.map((child) => (
            <SubIssueRow
              key={child.id}
              child={child}
              childProgress={progress?.get(child.id)}
              rowProps={rowProperties}
              customProperties={shown}
              activity={activity.get(child.id)}
              wakeupText={wakeupText}
            />
          ))}
        </Fragment>
      ))}
    </div>
  )
}
