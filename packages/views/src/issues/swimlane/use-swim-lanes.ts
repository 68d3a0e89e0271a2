import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { statusColumnKeys } from '@quorvel/core/issue-statuses/status-columns.ts'
import type { IssueStatusCatalog } from '@quorvel/core/issue-statuses/status-catalog.ts'
import { useMemo } from 'react'
import { useViewStore } from '../surface/context/view-store.tsx'
import type { SwimLaneViewProps } from '../surface/views/surface-view-props.ts'
import { useGroupLabels } from '../grouping/group-labels.ts'
import { buildAssigneeLanes, buildParentLanes, buildProjectLanes } from './lanes/build-lanes.ts'
import { arrangeLanes } from './lanes/lane-cells.ts'
import { buildServerLanes } from './lanes/server-lanes.ts'
import { sortIssues } from '../grouping/sort-issues.ts'

/** Returns the lanes of a page and the issues in each cell. */
export function useSwimLanes(
  { issues, unfilteredIssues, visibleStatuses, projectMap, groupBranches }: SwimLaneViewProps,
  catalog: IssueStatusCatalog,
) {
  const grouping = useViewStore((state) => state.swimlaneGrouping)
  const order = useViewStore((state) => state.swimlaneOrders[state.swimlaneGrouping])
  const sortBy = useViewStore((state) => state.sortBy)
  const sortDirection = useViewStore((state) => state.sortDirection)
  const labels = useGroupLabels()
  const { getActorName } = useActorName()
  const { enabled, descriptors } = groupBranches

  const lanes = useMemo(() => {
    if (enabled)
      return buildServerLanes(descriptors, { grouping, visibleStatuses, projectMap, getActorName, order, labels })
    if (grouping === 'parent') return buildParentLanes(issues, unfilteredIssues, order, labels)
    if (grouping === 'project') return buildProjectLanes(issues, projectMap, order, labels)
    return buildAssigneeLanes(issues, getActorName, order, labels)
  }, [
    enabled,
    descriptors,
    grouping,
    visibleStatuses,
    projectMap,
    getActorName,
    order,
    labels,
    issues,
    unfilteredIssues,
  ])

  const sorted = useMemo(
    () => sortIssues(issues, sortBy, sortDirection, catalog.isLoaded ? statusColumnKeys(catalog, true) : undefined),
    [issues, sortBy, sortDirection, catalog],
  )
  const cells = useMemo(
    () => arrangeLanes(grouping, lanes, visibleStatuses, sorted),
    [grouping, lanes, visibleStatuses, sorted],
  )
  return { lanes, cells, grouping, order, isManualOrder: sortBy === 'position' }
}
