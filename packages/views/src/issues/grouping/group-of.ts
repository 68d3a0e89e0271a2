import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { ISSUE_PROPERTY_ACTOR_KINDS, type ActorRef, type ActorType } from '@quorvel/core/types/actor.ts'
import type { IssueTableGroupDescriptor, IssueTableGroupValue } from '@quorvel/core/types/issue-table.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { BoardGroup, PropertyGroup } from './board-group.ts'
import { propertyGroupId } from './group-ids.ts'
import type { GroupLabels } from './group-labels.ts'
import { assigneeColumn, projectColumn, statusColumn } from './one-group.ts'

/** The lookups that are needed to name a group. */
export interface GroupNames {
  getActorName: (type: ActorType, id: string) => string
  projectMap: ReadonlyMap<string, Project>
  properties?: readonly Property[]
  labels: GroupLabels
}

/** Returns the actor if issues can be assigned to it, otherwise null. The server can also group by other kinds of actors. */
export const assignableActor = (actor: ActorRef | null | undefined): ActorRef | null =>
  actor && ISSUE_PROPERTY_ACTOR_KINDS.some((kind) => kind === actor.type) ? actor : null

/** Converts a group of the server. Returns null for groups by parent issue, which only swimlanes support. */
export function groupOf({ value, count }: IssueTableGroupDescriptor, names: GroupNames): BoardGroup | null {
  const { labels, projectMap, getActorName } = names
  switch (value.kind) {
    case 'status':
      return { ...statusColumn(value.status), totalCount: count }
    case 'assignee': {
      const actor = assignableActor(value.actor)
      const title = actor ? getActorName(actor.type, actor.id) : labels.noAssignee
      return { ...assigneeColumn(actor, title), totalCount: count }
    }
    case 'project':
      return projectColumn(value.project_id, projectMap, labels, count)
    case 'property':
      return { ...propertyGroup(value, names), totalCount: count }
    default:
      return null
  }
}

function propertyGroup(
  { property_id: propertyId, value_state: state, value }: Extract<IssueTableGroupValue, { kind: 'property' }>,
  { properties = [], labels }: GroupNames,
): PropertyGroup {
  const optionId = state === 'value' && typeof value === 'string' ? value : null
  const option = properties.find(({ id }) => id === propertyId)?.config.options.find(({ id }) => id === optionId)
  const title = () => {
    if (state === 'unset') return labels.noValue
    if (state === 'unavailable') return labels.unavailable
    if (typeof value === 'boolean') return value ? labels.yes : labels.no
    if (option) return option.name
    return typeof value === 'string' || typeof value === 'number' ? `${value}` : labels.noValue
  }
  return {
    id: propertyGroupId(propertyId, optionId),
    title: title(),
    propertyId,
    propertyOptionId: optionId,
    ...(option && { propertyOptionColor: option.color }),
  }
}
