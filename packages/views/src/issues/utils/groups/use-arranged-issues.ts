import type { Issue } from '@quorvel/core/types/issue.ts'
import { useMemo } from 'react'
import type { BoardGroup, ColumnMap } from './board-group.ts'
import { buildColumns } from './build-groups.ts'
import { getIssueGroupId } from './group-ids.ts'

export interface ArrangedIssues {
  columns: ColumnMap
  /** By their ids. */
  issues: ReadonlyMap<string, Issue>
}

/** The issues of a view in its columns. While a change leaves every issue in its place, the columns stay the very same. */
export function useArrangedIssues(
  issues: readonly Issue[],
  groups: readonly BoardGroup[],
  grouping: string,
  optionIds?: ReadonlySet<string>,
): ArrangedIssues {
  const arrange = useMemo(() => createArranger(groups, grouping, optionIds), [groups, grouping, optionIds])
  return useMemo(() => arrange(issues), [arrange, issues])
}

function createArranger(groups: readonly BoardGroup[], grouping: string, optionIds?: ReadonlySet<string>) {
  const groupOf = (issue: Issue) => getIssueGroupId(issue, grouping, optionIds)
  const hasSamePlace = (issue: Issue, before: Issue) =>
    issue === before || (issue.id === before.id && groupOf(issue) === groupOf(before))
  let held: { issues: readonly Issue[]; columns: ColumnMap } | undefined
  return (issues: readonly Issue[]): ArrangedIssues => {
    const before = held
    const isInPlace =
      before?.issues.length === issues.length && issues.every((issue, at) => hasSamePlace(issue, before.issues[at]!))
    held = { issues, columns: isInPlace ? before.columns : buildColumns(issues, groups, grouping, optionIds) }
    const byId = new Map<string, Issue>()
    for (const issue of issues) byId.set(issue.id, issue)
    return { columns: held.columns, issues: byId }
  }
}
