import type { SwimlaneGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import type { IssueTableGroupDescriptor } from '@quorvel/core/types/issue-table.ts'
import { assignableActor, type GroupNames } from '../../grouping/group-of.ts'
import { inStoredOrder } from './lane-order.ts'
import {
  assigneeLane,
  noAssigneeLane,
  noParentLane,
  noProjectLane,
  otherParentsLane,
  parentLane,
  projectLane,
} from './one-lane.ts'
import type { SwimLane } from './swim-lane.ts'

interface ServerLaneOptions extends Pick<GroupNames, 'getActorName' | 'projectMap' | 'labels'> {
  grouping: SwimlaneGrouping
  visibleStatuses: readonly string[]
  /** The raw ids of the lanes that users have arranged, in their order. */
  order: readonly string[]
}

/** Creates the lanes from the server's groups. Leaves out lanes that have no issues in a visible status. */
export function buildServerLanes(
  descriptors: readonly IssueTableGroupDescriptor[],
  { visibleStatuses, order, ...options }: ServerLaneOptions,
): SwimLane[] {
  const visible = new Set(visibleStatuses)
  const lanes = descriptors.flatMap((descriptor) => {
    const cells = (descriptor.secondary_groups ?? []).flatMap(({ key, count, value }) =>
      value.kind === 'status' ? [{ key, count, status: value.status }] : [],
    )
    const lane = cells.some(({ status, count }) => count > 0 && visible.has(status)) && laneOf(descriptor, options)
    if (!lane) return []
    return [
      { ...lane, total: descriptor.count, serverCellKeys: new Map(cells.map(({ status, key }) => [status, key])) },
    ]
  })
  const [pinned, others] = [lanes.filter(({ isPinned }) => isPinned), lanes.filter(({ isPinned }) => !isPinned)]
  return [...pinned, ...inStoredOrder(others, order)]
}

function laneOf(
  { value }: IssueTableGroupDescriptor,
  { grouping, projectMap, getActorName, labels }: Omit<ServerLaneOptions, 'visibleStatuses' | 'order'>,
): SwimLane | null {
  if (value.kind !== grouping) return null
  switch (value.kind) {
    case 'assignee': {
      const actor = assignableActor(value.actor)
      return actor ? assigneeLane(actor, getActorName(actor.type, actor.id)) : noAssigneeLane(labels)
    }
    case 'project':
      return value.project_id === null
        ? noProjectLane(labels)
        : projectLane(value.project_id, projectMap.get(value.project_id))
    default: {
      const { parent_id: id, value_state: state, parent } = value
      // The server puts the issues of all unavailable parents into a single group without an id.
      if (state === 'unavailable') return otherParentsLane(parent?.title ?? labels.otherParents, id ?? undefined)
      if (id === null) return noParentLane(labels)
      return parentLane(id, parent?.title ?? labels.noParent, parent ?? null)
    }
  }
}
