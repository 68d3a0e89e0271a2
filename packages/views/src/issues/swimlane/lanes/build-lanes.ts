import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { actorRank, assigneesOf } from '../../grouping/build-groups.ts'
import type { GroupLabels } from '../../grouping/group-labels.ts'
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

// These functions create the lanes from the loaded issues, when the server doesn't group them. `order` contains the raw
// ids of the lanes that users have arranged.

const distinct = <T>(values: readonly (T | null | undefined)[]) => [...new Set(values)].filter((value) => value != null)

/** `known` is used to look up the parents. It can contain issues that are hidden by the page's filters. */
export function buildParentLanes(
  issues: readonly Issue[],
  known: readonly Issue[],
  order: readonly string[],
  labels: GroupLabels,
): SwimLane[] {
  const byId = new Map(known.map((issue) => [issue.id, issue]))
  const parentIds = distinct(issues.map(({ parent_issue_id: id }) => id || null))
  const parents = parentIds.flatMap((id) => byId.get(id) ?? [])
  return [
    noParentLane(labels),
    ...(parents.length < parentIds.length ? [otherParentsLane(labels.otherParents)] : []),
    ...inStoredOrder(
      parents.map((parent) => parentLane(parent.id, parent.title, parent)),
      order,
    ),
  ]
}

export function buildProjectLanes(
  issues: readonly Issue[],
  projects: ReadonlyMap<string, Project>,
  order: readonly string[],
  labels: GroupLabels,
): SwimLane[] {
  const lanes = distinct(issues.map(({ project_id: id }) => id))
    .map((id) => projectLane(id, projects.get(id)))
    .toSorted((one, other) => one.title.localeCompare(other.title))
  // The lane for issues without a project is always shown, so that users can drag a card there to remove its project.
  return [noProjectLane(labels), ...inStoredOrder(lanes, order)]
}

export function buildAssigneeLanes(
  issues: readonly Issue[],
  getActorName: (type: ActorType, id: string) => string,
  order: readonly string[],
  labels: GroupLabels,
): SwimLane[] {
  const lanes = distinct(assigneesOf(issues))
    .map((actor) => ({ rank: actorRank(actor), lane: assigneeLane(actor, getActorName(actor.type, actor.id)) }))
    .toSorted((one, other) => one.rank - other.rank || one.lane.title.localeCompare(other.lane.title))
    .map(({ lane }) => lane)
  return [noAssigneeLane(labels), ...inStoredOrder(lanes, order)]
}
