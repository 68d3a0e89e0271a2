import type { Call } from '../../engine/call.ts'
import { refuse } from '../../engine/refusal.ts'
import { agents } from '../../families/agents.ts'
import { projects } from '../../families/projects.ts'
import { squads } from '../../families/squads.ts'
import { catalogOf, categories } from '../../families/statuses.ts'
import { membershipOf, users } from '../../engine/people.ts'
import { canSee, sightOfCall } from '../../engine/people.ts'
import { identifierOf, issues } from '../issue.ts'
import { properties } from '../properties.ts'
import { type Condition, sql } from './condition.ts'
import type { Viewpoint } from './dimensions.ts'
import { pathOf } from './property.ts'

export interface GroupSpec {
  kind: 'none' | 'status' | 'assignee' | 'project' | 'property' | 'compound'
  property_id?: string
  primary?: 'assignee' | 'project' | 'parent'
  secondary?: 'status' | 'status_category'
}

export interface GroupDescriptor {
  key: string
  count: number
  value: Record<string, unknown>
  secondary_groups?: GroupDescriptor[]
}

interface Count {
  lane: string | null
  cell: string | null
  count: number
}

/** One way of grouping: what issues are counted by, and what a group's value says to the client. */
interface Grouping {
  by: (issue: string) => string
  /** All groups in their order. Those of `always` appear without issues, too. */
  describe: (call: Call, value: string | null) => { value: Record<string, unknown>; name: string } | undefined
  always?: (call: Call) => string[]
  empty: string
  prefix: string
}

const nameOfActor = (call: Call, actor: string) => {
  const [type = '', id = ''] = actor.split(':')
  const { store, workspace } = call
  if (type === 'member') return membershipOf(store, workspace.id, id) ? (users.find(store, id)?.name ?? '') : ''
  return (type === 'squad' ? squads : agents).find(store, id)?.name ?? ''
}

function groupingOf(call: Call, kind: string, propertyId = ''): Grouping {
  if (kind === 'status')
    return {
      by: (issue) => `${issue}.status`,
      describe: (_, status) => ({ value: { kind: 'status', status }, name: '' }),
      always: () =>
        catalogOf(call.store, call.workspace.id)
          .filter(({ archived_at }) => !archived_at)
          .map(({ key }) => key),
      empty: '',
      prefix: 'status:',
    }
  if (kind === 'status_category')
    return {
      by: (issue) => `${issue}.status_category`,
      describe: (_, status) => ({ value: { kind: 'status', status }, name: '' }),
      always: () => categories,
      empty: '',
      prefix: 'status:',
    }
  if (kind === 'assignee')
    return {
      by: (issue) => `${issue}.assignee_type || ':' || ${issue}.assignee_id`,
      describe(_, actor) {
        const [type, id] = actor?.split(':') ?? []
        return { value: { kind, actor: actor ? { type, id } : null }, name: actor ? nameOfActor(call, actor) : '' }
      },
      empty: 'unassigned',
      prefix: 'assignee:',
    }
  if (kind === 'project')
    return {
      by: (issue) => `${issue}.project_id`,
      describe: (_, id) => ({
        value: { kind, project_id: id },
        name: id ? (projects.find(call.store, id)?.title ?? '') : '',
      }),
      empty: 'none',
      prefix: 'project:',
    }
  if (kind === 'parent')
    return {
      by: (issue) => `${issue}.parent_issue_id`,
      describe(_, id) {
        if (!id) return { value: { kind, parent_id: null, value_state: 'unset' }, name: '' }
        const parent = issues.find(call.store, id)
        if (!parent || !canSee(sightOfCall(call), parent.project_id)) return undefined
        const { title, status } = parent
        return {
          value: {
            kind,
            parent_id: id,
            value_state: 'value',
            parent: { id, identifier: identifierOf(call, parent), title, status },
          },
          name: title,
        }
      },
      empty: 'none',
      prefix: 'parent:',
    }
  const property = kind === 'property' ? properties.find(call.store, propertyId) : undefined
  if (property?.workspace_id !== call.workspace.id)
    return refuse(400, `Issues cannot be grouped by "${kind}".`, { code: 'invalid_query' })
  const isCheckbox = property.type === 'checkbox'
  const path = `'${pathOf(property.id).replaceAll("'", "''")}'`
  return {
    by: (issue) => (isCheckbox ? `json_type(${issue}.properties, ${path})` : `${issue}.properties ->> ${path}`),
    describe(_, value) {
      const state =
        value === null
          ? { value_state: 'unset' }
          : { value_state: 'value', value: isCheckbox ? value === 'true' : value }
      return { value: { kind, property_id: property.id, ...state }, name: value ?? '' }
    },
    always: () => (isCheckbox ? ['true', 'false'] : (property.config.options ?? []).map(({ id }) => id)),
    empty: '',
    prefix: `property:${property.id}:`,
  }
}

/** The condition that a group's key stands for; the key of a cell is its lane's key and its own, with a bar between them. */
export function groupCondition({ call, issue }: Viewpoint, group: GroupSpec, key: string | null): Condition {
  if (group.kind === 'none' || key === null) return sql('TRUE')
  if (group.kind !== 'compound') return keyCondition(groupingOf(call, group.kind, group.property_id), issue, key)
  const [lane = '', cell] = key.split('|')
  const primary = groupingOf(call, group.primary ?? 'assignee')
  const inLane =
    lane === 'parent:unavailable' ? unavailableParents({ call, issue }) : keyCondition(primary, issue, lane)
  if (cell === undefined) return inLane
  const inCell = keyCondition(groupingOf(call, group.secondary ?? 'status'), issue, cell)
  return sql(`(${inLane.sql}) AND (${inCell.sql})`, ...inLane.values, ...inCell.values)
}

function keyCondition({ by, prefix, empty }: Grouping, issue: string, key: string): Condition {
  if (!key.startsWith(prefix)) return refuse(400, 'This group does not belong to the query.', { code: 'invalid_query' })
  const value = key.slice(prefix.length)
  return value === empty ? sql(`(${by(issue)}) IS NULL`) : sql(`${by(issue)} = ?`, value)
}

function unavailableParents({ call, issue }: Pick<Viewpoint, 'call' | 'issue'>): Condition {
  const { only, hidden } = sightOfCall(call)
  const projectIds = JSON.stringify([...(only ?? hidden)])
  return sql(
    `${issue}.parent_issue_id IN (SELECT id FROM issues WHERE workspace_id = ?
     AND (project_id IN (SELECT value FROM json_each(?))) IS ${only ? 'NOT TRUE' : 'TRUE'})`,
    call.workspace.id,
    projectIds,
  )
}

export function listGroups(from: Viewpoint, group: GroupSpec, condition: Condition): GroupDescriptor[] {
  const { call, issue } = from
  const isCompound = group.kind === 'compound'
  const lanes = groupingOf(call, isCompound ? (group.primary ?? 'assignee') : group.kind, group.property_id)
  const cells = isCompound ? groupingOf(call, group.secondary ?? 'status') : undefined
  const counts = call.store.db.all<Count>(
    `SELECT ${lanes.by(issue)} AS lane, ${cells ? cells.by(issue) : 'NULL'} AS cell, count(*) AS count
     FROM issues ${issue} WHERE ${condition.sql} GROUP BY 1, 2`,
    condition.values,
  )
  const byLane = new Map<string | null, Count[]>(
    isCompound ? [] : (lanes.always?.(call) ?? []).map((value) => [value, []]),
  )
  for (const count of counts) byLane.set(count.lane, [...(byLane.get(count.lane) ?? []), count])

  const found = [...byLane].map(([value, members]) => ({ value, members, described: lanes.describe(call, value) }))
  const total = (members: Count[]) => members.reduce((sum, { count }) => sum + count, 0)
  const describeCells = (laneKey: string, members: Count[]) =>
    cells && {
      secondary_groups: (cells.always?.(call) ?? []).map((value) => ({
        key: `${laneKey}|${cells.prefix}${value}`,
        count: total(members.filter(({ cell }) => cell === value)),
        value: cells.describe(call, value)?.value ?? {},
      })),
    }

  const order = lanes.always?.(call) ?? []
  const rank = (value: string | null) =>
    value === null ? Infinity : order.includes(value) ? order.indexOf(value) : order.length
  const shown: GroupDescriptor[] = found
    .filter(({ described }) => described)
    .toSorted(
      (one, other) =>
        Math.sign(rank(one.value) - rank(other.value)) ||
        (one.described?.name ?? '').localeCompare(other.described?.name ?? ''),
    )
    .map(({ value, members, described }) => {
      const key = `${lanes.prefix}${value ?? lanes.empty}`
      return { key, count: total(members), value: described?.value ?? {}, ...describeCells(key, members) }
    })
  const unseen = found.filter(({ described }) => !described).flatMap(({ members }) => members)
  if (unseen.length > 0) {
    const key = 'parent:unavailable'
    shown.push({
      key,
      count: total(unseen),
      value: { kind: 'parent', parent_id: null, value_state: 'unavailable' },
      ...describeCells(key, unseen),
    })
  }
  return shown
}
