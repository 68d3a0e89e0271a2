import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { useMemo } from 'react'
import { useViewStore } from '../surface/context/view-store.tsx'
import type { SwimLaneViewProps } from '../surface/views/surface-view-props.ts'
import { useGroupLabels } from '../grouping/group-labels.ts'
import { buildAssigneeLanes, buildParentLanes, buildProjectLanes } from './lanes/build-lanes.ts'
import { arrangeLanes } from './lanes/lane-cells.ts'
import { buildServerLanes } from './lanes/server-lanes.ts'

/** Returns the lanes of a page and the issues in each cell. */
export function useSwimLanes({
  issues,
  unfilteredIssues,
  visibleStatuses,
  projectMap,
  groupBranches,
}: SwimLaneViewProps) {
  const grouping = useViewStore((state) => state.swimlaneGrouping)
  const order = useViewStore((state) => state.swimlaneOrders[state.swimlaneGrouping])
  const sortBy = useViewStore((state) => state.sortBy)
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

  const cells = useMemo(
    () => arrangeLanes(grouping, lanes, visibleStatuses, issues),
    [grouping, lanes, visibleStatuses, issues],
  )
  return { lanes, cells, grouping, order, isManualOrder: sortBy === 'position' }
}
