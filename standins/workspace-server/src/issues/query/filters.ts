/*
 * Turns the scope, filters and search of an issue query into one SQL condition with its bound
 * values. `compile` starts with the workspace, the projects that the caller can see and the scope,
 * then adds a condition for each filter that is filled in and joins them with AND. Named filters
 * are looked up in `dimensions`, and the leaves of the nested `advanced` tree use the same table.
 * Nothing here runs a query.
 */
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { IssueTableFilters, IssueTableQuery, IssueTableScope } from '@quorvel/core/types/issue-table.ts'
import { sightOfCall } from '../../engine/people.ts'
import { refuse } from '../../engine/refusal.ts'
import { all, any, type Condition, not, oneOf, sql } from './condition.ts'
import {
  assignedTo,
  createdBy,
  dimensions,
  inWorkspace,
  involves,
  isIdle,
  isRunning,
  none,
  type Viewpoint,
} from './dimensions.ts'
import { propertyCondition, type PropertyMember } from './property.ts'
import { searchCondition } from './search.ts'

interface AdvancedCondition {
  field: string
  negate?: boolean
  values: PropertyMember[]
}
interface AdvancedGroup {
  match: string
  children: (AdvancedGroup | AdvancedCondition)[]
}

/**
 * An actor as one text, such as "member:7", the form in which actor filters are passed to their
 * dimension.
 */
const key = ({ type, id }: ActorRef) => `${type}:${id}`

/** Returns the selected values of a filter, including "no assignee" and "no project". */
export function chosenIn(filters: IssueTableFilters, dimension: string): string[] {
  if (dimension === 'assignees')
    return [...(filters.assignees ?? []).map((actor) => key(actor)), ...(filters.include_no_assignee ? [none] : [])]
  if (dimension === 'creators') return (filters.creators ?? []).map((actor) => key(actor))
  if (dimension === 'project_ids')
    return [...(filters.project_ids ?? []), ...(filters.include_no_project ? [none] : [])]
  // The cast only satisfies the type checker, as any other dimension name ends up here. A missing
  // filter gives an empty list, which `compile` treats as no filter.
  return (filters[dimension as 'statuses'] ?? []).map(String)
}

function scopeCondition(scope: IssueTableScope, from: Viewpoint): Condition {
  const { issue, call } = from
  const { userId } = call
  // An empty or missing list of types adds no condition, so it means no limit on the type.
  const ofTypes = (types: string[] = []) => (types.length > 0 ? [oneOf(`${issue}.assignee_type`, types)] : [])
  switch (scope.kind) {
    case 'workspace':
      return all(ofTypes(scope.assignee_types))
    case 'project':
      return all([sql(`${issue}.project_id = ?`, scope.project_id), ...ofTypes(scope.assignee_types)])
    case 'assignee':
      return assignedTo(issue, scope.actor.type, scope.actor.id)
    case 'creator':
      return scope.actor.type === 'member'
        ? createdBy(issue, scope.actor.id)
        : sql(`${issue}.creator_type = ? AND ${issue}.creator_id = ?`, scope.actor.type, scope.actor.id)
    case 'my': {
      const mine = {
        assigned: assignedTo(issue, 'member', userId),
        created: createdBy(issue, userId),
        involved: involves(from, userId),
      }
      // 'any' joins the three conditions with OR. Every other relation is the name of one of them.
      return scope.relation === 'any' ? any(Object.values(mine)) : mine[scope.relation]
    }
    default:
      return refuse(400, 'A list of issues has no such scope.', { code: 'invalid_query' })
  }
}

/** Returns undefined for an empty condition, so that it is removed from its group. An empty group is removed as well. */
function advancedCondition(node: AdvancedGroup | AdvancedCondition, from: Viewpoint): Condition | undefined {
  if ('children' in node) {
    // `flatMap` drops the children that returned undefined. If they counted as true instead, one
    // empty condition in an 'any' group would match every issue.
    const members = node.children.flatMap((child) => advancedCondition(child, from) ?? [])
    if (members.length === 0) return undefined
    return node.match === 'any' ? any(members) : all(members)
  }
  const { field, values, negate } = node
  if (values.length === 0) return undefined
  // The field "property:abc" is a lookup of the property "abc". Any other field must be a name in
  // `dimensions`, and an unknown one gives undefined, so it is dropped like an empty condition.
  const condition = field.startsWith('property:')
    ? propertyCondition(from.issue, field.slice('property:'.length), values)
    : dimensions[field]?.(
        values.filter((value) => typeof value === 'string'),
        from,
      )
  return condition && negate ? not(condition) : condition
}

/**
 * A column name can't be a bound value, so `compile` writes it into the SQL as text. Only names
 * from this list get that far.
 */
const dates = ['created_at', 'updated_at', 'start_date', 'due_date']

export interface CompileOptions {
  /** Ignores the filter of this field, so that its menu can show the other values. */
  without?: string
}

/** Returns the condition for all filters of a query, limited to issues that the caller can see. */
export function compile(
  { scope, filters, search }: Omit<IssueTableQuery, 'sort'>,
  from: Viewpoint,
  { without }: CompileOptions = {},
): Condition {
  const { issue, call } = from
  const conditions = [inWorkspace(from), visible(from), scopeCondition(scope, from)]

  for (const [name, dimension] of Object.entries(dimensions)) {
    // Only the plain filter is ignored for `without`. A condition on the same field inside
    // `advanced` still applies.
    const values = name === without ? [] : chosenIn(filters, name)
    const condition = values.length > 0 ? dimension(values, from) : undefined
    if (condition) conditions.push(filters.negate?.includes(name) ? not(condition) : condition)
  }
  for (const [id, members] of Object.entries(filters.properties ?? {}))
    if (members.length > 0 && without !== `property:${id}`)
      conditions.push(propertyCondition(issue, id, members as PropertyMember[]))
  const advanced = filters.advanced && advancedCondition(filters.advanced as AdvancedGroup, from)
  if (advanced) conditions.push(advanced)
  const { field = '', start, end } = filters.date ?? {}
  // The start is included and the end is not, so 1 May to 1 June covers just May. Either end can
  // be missing.
  if (dates.includes(field)) {
    if (start) conditions.push(sql(`${issue}.${field} >= ?`, start))
    if (end) conditions.push(sql(`${issue}.${field} < ?`, end))
  }
  // An empty list still adds a condition here, unlike in the filters above, where empty means no
  // filter.
  for (const ids of [filters.working_issue_ids, filters.unread_issue_ids])
    if (ids) conditions.push(oneOf(`${issue}.id`, ids))
  if (filters.working_only) conditions.push(isRunning(issue))
  if (filters.idle_only) conditions.push(isIdle(issue))
  if (!filters.include_sub_issues) conditions.push(sql(`${issue}.parent_issue_id IS NULL`))
  if (search?.trim()) conditions.push(searchCondition(call, issue, search))
  return all(conditions)
}

/** Excludes issues in projects that the caller can't see. */
export function visible({ call, issue }: Viewpoint): Condition {
  const sight = sightOfCall(call)
  // An allow list in `only` takes precedence and is used even if it is empty. Otherwise `hidden`
  // lists the projects to leave out.
  if (sight.only) return oneOf(`${issue}.project_id`, [...sight.only])
  if (sight.hidden.size === 0) return sql('TRUE')
  return not(oneOf(`${issue}.project_id`, [...sight.hidden]))
}
