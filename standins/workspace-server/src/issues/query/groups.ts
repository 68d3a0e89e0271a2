import type { IssueTableGroup, IssueTableGroupDescriptor } from '@quorvel/core/types/issue-table.ts'
import type { Call } from '../../engine/call.ts'
import { sightOfCall } from '../../engine/people.ts'
import { refuse } from '../../engine/refusal.ts'
import { all, type Condition, sql } from './condition.ts'
import type { Viewpoint } from './dimensions.ts'
import { type Grouping, groupingOf } from './grouping.ts'

/** A lane is a group; a compound group splits each of its lanes into cells. */
function partsOf(call: Call, group: IssueTableGroup): { lanes: Grouping; cells?: Grouping } {
  if (group.kind === 'compound')
    return { lanes: groupingOf(call, group.primary), cells: groupingOf(call, group.secondary) }
  return { lanes: groupingOf(call, group.kind, group.kind === 'property' ? group.property_id : '') }
}

const unavailable = 'parent:unavailable'

/** The condition that a key stands for. The key of a cell is its lane's key and its own, with a bar between them. */
export function groupCondition(from: Viewpoint, group: IssueTableGroup, key: string | null): Condition {
  if (group.kind === 'none' || key === null) return sql('TRUE')
  const { lanes, cells } = partsOf(from.call, group)
  const [lane = '', cell] = cells ? key.split('|') : [key]
  return all([
    lane === unavailable ? hasUnavailableParent(from) : has(lanes, from.issue, lane),
    ...(cells && cell !== undefined ? [has(cells, from.issue, cell)] : []),
  ])
}

function has({ by, prefix, empty }: Grouping, issue: string, key: string): Condition {
  if (!key.startsWith(prefix)) return refuse(400, 'This group belongs to another list.', { code: 'invalid_query' })
  const value = key.slice(prefix.length)
  return value === empty ? sql(`(${by(issue)}) IS NULL`) : sql(`${by(issue)} = ?`, value)
}

function hasUnavailableParent({ call, issue }: Viewpoint): Condition {
  const { only, hidden } = sightOfCall(call)
  return sql(
    `${issue}.parent_issue_id IN (SELECT id FROM issues WHERE workspace_id = ?
     AND (project_id IN (SELECT value FROM json_each(?))) IS ${only ? 'NOT TRUE' : 'TRUE'})`,
    call.workspace.id,
    JSON.stringify([...(only ?? hidden)]),
  )
}

interface Count {
  lane: string | null
  cell?: string | null
  count: number
}

const total = (counts: Count[]) => counts.reduce((sum, { count }) => sum + count, 0)

export function listGroups(
  { call, issue }: Viewpoint,
  group: IssueTableGroup,
  condition: Condition,
): IssueTableGroupDescriptor[] {
  const { lanes, cells } = partsOf(call, group)
  const counts = call.store.db.all<Count>(
    `SELECT ${lanes.by(issue)} AS lane, ${cells ? `${cells.by(issue)} AS cell, ` : ''}count(*) AS count
     FROM issues ${issue} WHERE ${condition.sql} GROUP BY ${cells ? 'lane, cell' : 'lane'}`,
    condition.values,
  )
  const fixed = lanes.fixed ?? []
  const byLane = new Map<string | null, Count[]>(fixed.map((value) => [value, []]))
  for (const count of counts) byLane.set(count.lane, [...(byLane.get(count.lane) ?? []), count])

  const cellsOf = (lane: string, members: Count[]) =>
    cells && {
      secondary_groups: (cells.fixed ?? []).flatMap((value) => {
        const described = cells.describe(value)
        const count = total(members.filter(({ cell }) => cell === value))
        return described ? { key: `${lane}|${cells.prefix}${value}`, count, value: described.value } : []
      }),
    }

  const unseen: Count[] = []
  const shown = [...byLane].flatMap(([value, members]) => {
    const described = lanes.describe(value)
    if (!described) {
      unseen.push(...members)
      return []
    }
    const key = `${lanes.prefix}${value ?? lanes.empty}`
    // First what has a place of its own, then the others by name, and what has no value last.
    const rank = value === null ? 2 : fixed.includes(value) ? 0 : 1
    const descriptor = { key, count: total(members), value: described.value, ...cellsOf(key, members) }
    return { rank, name: described.name ?? '', descriptor }
  })
  const ordered: IssueTableGroupDescriptor[] = shown
    .toSorted((one, other) => one.rank - other.rank || (one.rank === 1 ? one.name.localeCompare(other.name) : 0))
    .map(({ descriptor }) => descriptor)
  if (unseen.length > 0)
    ordered.push({
      key: unavailable,
      count: total(unseen),
      value: { kind: 'parent', parent_id: null, value_state: 'unavailable' },
      ...cellsOf(unavailable, unseen),
    })
  return ordered
}
