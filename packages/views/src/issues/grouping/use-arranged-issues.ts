import type { Issue } from '@quorvel/core/types/issue.ts'
import { useMemo } from 'react'
import type { BoardGroup, ColumnMap, IssueMap } from './board-group.ts'
import { buildColumns } from './build-groups.ts'
import { getIssueGroupId } from './group-ids.ts'
import { useHeldIssues } from './use-held-issues.ts'

export interface ArrangedIssues {
  columns: ColumnMap
  issues: IssueMap
}

/** Returns the issues of a view by column. The columns keep their identity if a change doesn't move any issue. */
export function useArrangedIssues(
  issues: readonly Issue[],
  groups: readonly BoardGroup[],
  grouping: string,
  optionIds?: ReadonlySet<string>,
): ArrangedIssues {
  const arrange = useMemo(() => createArranger(groups, grouping, optionIds), [groups, grouping, optionIds])
  const { issues: current, asGrouped } = useHeldIssues(issues)
  return useMemo(() => arrange(asGrouped, current), [arrange, asGrouped, current])
}

function createArranger(groups: readonly BoardGroup[], grouping: string, optionIds?: ReadonlySet<string>) {
  const groupOf = (issue: Issue) => getIssueGroupId(issue, grouping, optionIds)
  const hasSamePlace = (issue: Issue, before: Issue) =>
    issue === before || (issue.id === before.id && groupOf(issue) === groupOf(before))
  const arrange = (issues: readonly Issue[]) => {
    const places = new Map<string, number>()
    issues.forEach(({ id }, at) => places.set(id, at))
    return { places, columns: buildColumns(issues, groups, grouping, optionIds) }
  }
  let before: readonly Issue[] = []
  let held = arrange(before)
  return (issues: readonly Issue[], current: readonly Issue[]): ArrangedIssues => {
    const isInPlace = before.length === issues.length && issues.every((issue, at) => hasSamePlace(issue, before[at]!))
    if (!isInPlace) held = arrange(issues)
    before = issues
    const { places, columns } = held
    return { columns, issues: { get: (id) => current[places.get(id) ?? -1] } }
  }
}
