import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useMemo } from 'react'
import { useViewStore } from '../../surface/context/view-store.tsx'
import { buildGroups } from '../../grouping/build-groups.ts'
import { useGroupLabels } from '../../grouping/group-labels.ts'
import { useArrangedIssues } from '../../grouping/use-arranged-issues.ts'
import { useBoardGrouping } from '../../grouping/use-board-grouping.ts'
import type { IssueViewProps } from '../../surface/views/issue-view-props.ts'
import { branchColumns, branchPages } from './branch-columns.ts'
import { useSameColumns, useSameGroups } from './use-same-columns.ts'

type BoardSource = Pick<IssueViewProps, 'issues' | 'visibleStatuses' | 'projectMap' | 'groupBranches'>

/** Returns the columns of a board with their loaded issues. */
export function useBoardGroups({ issues: ofPage, visibleStatuses, projectMap, groupBranches }: BoardSource) {
  const { enabled, descriptors, pagination } = groupBranches
  const issues = enabled ? groupBranches.issues : ofPage
  const chosen = useViewStore((state) => state.grouping)
  const { grouping, property: groupingProperty } = useBoardGrouping(chosen)
  const optionIds = useMemo(
    () => groupingProperty && new Set(groupingProperty.config.options.map(({ id }) => id)),
    [groupingProperty],
  )
  const labels = useGroupLabels()
  const { getActorName } = useActorName()

  // Only these two groupings need the issues to determine the columns, so all others don't depend on them.
  const namedIssues = !enabled && (grouping === 'assignee' || grouping === 'project') ? ofPage : null
  const built = useMemo(() => {
    const names = { getActorName, projectMap, labels }
    if (enabled && (grouping === 'assignee' || grouping === 'project'))
      return branchColumns(descriptors, grouping, names)
    return buildGroups(namedIssues ?? [], visibleStatuses, grouping, { ...names, groupingProperty })
  }, [enabled, descriptors, grouping, groupingProperty, namedIssues, visibleStatuses, getActorName, projectMap, labels])
  const groups = useSameGroups(built)
  const arranged = useArrangedIssues(issues, groups, grouping, optionIds)
  return {
    groups,
    columns: useSameColumns(arranged.columns),
    issues: arranged.issues,
    pages: useMemo(
      () => branchPages(enabled ? descriptors : [], pagination, optionIds),
      [enabled, descriptors, pagination, optionIds],
    ),
  }
}
