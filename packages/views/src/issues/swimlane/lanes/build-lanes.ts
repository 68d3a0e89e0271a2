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

// Lanes as this page knows them, from the issues that it has loaded. `order` is people's own order, as a list of raw ids.

const distinct = <T>(values: readonly (T | null | undefined)[]) => [...new Set(values)].filter((value) => value != null)

/** Parents are looked up in `known`, which may hold more than what is shown. */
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
  // Always there, so that a card's project can be taken away by dragging it.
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
