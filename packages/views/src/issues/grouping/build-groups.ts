import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { actorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import type { ActorRef, ActorType } from '@quorvel/core/types/actor.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { BoardGroup, ColumnMap, PropertyGroup } from './board-group.ts'
import { getIssueGroupId, propertyGroupId } from './group-ids.ts'
import type { GroupNames } from './group-of.ts'
import { assigneeColumn, projectColumn, statusColumn, withNoProjectColumn } from './one-group.ts'

const ACTOR_RANK: Partial<Record<ActorType, number>> = { member: 0, agent: 1, squad: 2 }

/** Returns the sort rank of an assignee: people come first, then agents, then squads. */
export const actorRank = (actor: ActorRef | null, unassigned = 3) =>
  actor === null ? unassigned : (ACTOR_RANK[actor.type] ?? 99)

interface GroupOptions extends Pick<GroupNames, 'getActorName' | 'projectMap' | 'labels'> {
  /** The property by whose options the board is grouped. */
  groupingProperty?: Property | null
}

/**
 * Returns the columns of a board. Each status or option has a column even if it contains no issues. People and projects only have one if a
 * loaded issue refers to them.
 */
export function buildGroups(
  issues: readonly Issue[],
  visibleStatuses: readonly string[],
  grouping: string,
  { groupingProperty, getActorName, projectMap, labels }: GroupOptions,
): readonly BoardGroup[] {
  if (grouping === 'status') return visibleStatuses.map(statusColumn)
  if (groupingProperty) return propertyColumns(groupingProperty, labels.noValue)
  if (grouping === 'project') {
    const ids = [...new Set(issues.map(({ project_id }) => project_id ?? null))]
    const columns = ids
      .map((id) => projectColumn(id, projectMap, labels))
      .toSorted((a, b) => Number(a.projectId !== null) - Number(b.projectId !== null) || a.title.localeCompare(b.title))
    return withNoProjectColumn(columns, projectMap, labels)
  }
  return assigneesOf(issues)
    .map((actor) => ({
      rank: actorRank(actor),
      group: assigneeColumn(actor, actor ? getActorName(actor.type, actor.id) : labels.noAssignee),
    }))
    .toSorted((a, b) => a.rank - b.rank || a.group.title.localeCompare(b.group.title))
    .map(({ group }) => group)
}

/** Returns the assignees of the issues without duplicates, in order of their first issue. Null stands for unassigned issues. */
export function assigneesOf(issues: readonly Issue[]): (ActorRef | null)[] {
  const actors = new Map<string, ActorRef | null>()
  for (const { assignee_type: type, assignee_id: id } of issues) {
    const key = type && id ? actorValue({ type, id }) : ''
    if (!actors.has(key)) actors.set(key, type && id ? { type, id } : null)
  }
  return [...actors.values()]
}

const propertyColumns = ({ id, config }: Property, noValue: string): PropertyGroup[] => [
  ...config.options.map((option) => ({
    id: propertyGroupId(id, option.id),
    title: option.name,
    propertyId: id,
    propertyOptionId: option.id,
    propertyOptionColor: option.color,
  })),
  { id: propertyGroupId(id, null), title: noValue, propertyId: id, propertyOptionId: null },
]

/** Distributes the issues to the columns and keeps their order. Issues whose column isn't shown are omitted. */
export function buildColumns(
  issues: readonly Issue[],
  groups: readonly BoardGroup[],
  grouping: string,
  knownOptionIds?: ReadonlySet<string>,
): ColumnMap {
  const columns = Object.fromEntries(groups.map(({ id }) => [id, [] as string[]]))
  for (const issue of issues) columns[getIssueGroupId(issue, grouping, knownOptionIds)]?.push(issue.id)
  return columns
}
