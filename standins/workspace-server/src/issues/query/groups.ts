/*
 * Counts the issues of a query by group and turns group keys back into conditions. `listGroups`
 * runs one grouped SELECT, sorts the groups in memory and builds each key from the prefix and
 * value of its grouping. `groupCondition` takes such a key apart to select the issues of that
 * group. Both get their groupings from `partsOf`, so a change to the key format has to be made on
 * both sides. Issues whose parent the caller can't see share a single key.
 */
import type {
  IssueTableGroup,
  IssueTableGroupDescriptor,
  IssueTableGroupValue,
} from '@quorvel/core/types/issue-table.ts'
import type { Call } from '../../engine/call.ts'
import { sightOfCall } from '../../engine/people.ts'
import { refuse } from '../../engine/refusal.ts'
import { all, type Condition, sql } from './condition.ts'
import type { Viewpoint } from './dimensions.ts'
import { type Grouping, groupingOf, valueOf } from './grouping.ts'

/** `lanes` are the groups. A compound grouping also divides each lane into cells. */
function partsOf(call: Call, group: IssueTableGroup): { lanes: Grouping; cells?: Grouping } {
  if (group.kind === 'compound')
    return { lanes: groupingOf(call, group.primary), cells: groupingOf(call, group.secondary) }
  return { lanes: groupingOf(call, group.kind, group.kind === 'property' ? group.property_id : '') }
}

const unavailable = 'parent:unavailable'

/** Returns the condition for a group key. The key of a cell is "lane|cell". */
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
  const columns = by(issue)
  if (value === empty) return all(columns.map((column) => sql(`${column} IS NULL`)))
  const [first = '', ...rest] = value.split(':')
  // A single column takes the value whole, even if it has colons. With two columns only the first
  // colon separates, so "member:a:b" gives "member" and "a:b".
  const parts = columns.length === 1 ? [value] : [first, rest.join(':')]
  return all(columns.map((column, index) => sql(`${column} = ?`, parts[index] ?? '')))
}

function hasUnavailableParent({ call, issue }: Viewpoint): Condition {
  const { only, hidden } = sightOfCall(call)
  // For a parent without a project, IN gives NULL if the list isn't empty. IS NOT TRUE then counts
  // that parent as unavailable under an allow list, while IS TRUE keeps it available under a list
  // of hidden projects.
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

const byName = new Intl.Collator().compare

const total = (counts: Count[]) => counts.reduce((sum, { count }) => sum + count, 0)

/** A counted and sorted group. Only the groups of the requested page get a full description. */
interface ListedGroup {
  key: string
  name: string
  /**
   * 0 for a fixed group, 1 for one sorted by name, 2 for issues without a value and 3 for
   * unavailable parents.
   */
  rank: number
  count: number
  value: IssueTableGroupValue
  members: Count[]
}

export interface ListedGroups {
  groups: ListedGroup[]
  describe: (group: ListedGroup) => IssueTableGroupDescriptor
}

export function listGroups({ call, issue }: Viewpoint, group: IssueTableGroup, condition: Condition): ListedGroups {
  const { lanes, cells } = partsOf(call, group)
  // A compound grouping gives one row for each pair of lane and cell, so a lane can have several
  // rows. Grouping uses the separate columns and not the joined text, which lets an index help.
  const counts = call.store.db.all<Count>(
    `SELECT ${valueOf(lanes, issue)} AS lane, ${cells ? `${valueOf(cells, issue)} AS cell, ` : ''}count(*) AS count
     FROM issues ${issue} WHERE ${condition.sql} GROUP BY ${[lanes, cells].flatMap((part) => part?.by(issue) ?? []).join(', ')}`,
    condition.values,
  )
  const fixed = lanes.fixed ?? []
  // Fixed groups are entered first with no rows, so they appear even with a count of 0. The map
  // keeps their order.
  const byLane = new Map<string | null, Count[]>(fixed.map((value) => [value, []]))
  for (const count of counts) {
    const members = byLane.get(count.lane)
    if (members) members.push(count)
    else byLane.set(count.lane, [count])
  }

  const groups: ListedGroup[] = []
  const unseen: Count[] = []
  for (const [lane, members] of byLane) {
    const described = lanes.describe(lane)
    // The rows are kept, so these issues are still counted without revealing their parents.
    if (!described) {
      unseen.push(...members)
      continue
    }
    const { value, name = '' } = described
    // Groups with a fixed position come first, then the others by name, then issues without a value.
    const rank = lane === null ? 2 : fixed.includes(lane) ? 0 : 1
    groups.push({ key: `${lanes.prefix}${lane ?? lanes.empty}`, name, rank, count: total(members), value, members })
  }
  // Equal ranks other than 1 compare as 0, and since sorting is stable, fixed groups stay in the
  // order of the map.
  groups.sort((one, other) => one.rank - other.rank || (one.rank === 1 ? byName(one.name, other.name) : 0))
  const hidden: IssueTableGroupValue = { kind: 'parent', parent_id: null, value_state: 'unavailable' }
  if (unseen.length > 0)
    groups.push({ key: unavailable, name: '', rank: 3, count: total(unseen), value: hidden, members: unseen })

  return {
    groups,
    describe: ({ key, count, value, members }) => ({
      key,
      count,
      value,
      ...(cells && {
        secondary_groups: (cells.fixed ?? []).flatMap((cell) => {
          // Only fixed cells are listed, including those with a count of 0. A grouping without
          // fixed values gives an empty list.
          const described = cells.describe(cell)
          const inCell = total(members.filter((member) => member.cell === cell))
          return described ? { key: `${key}|${cells.prefix}${cell}`, count: inCell, value: described.value } : []
        }),
      }),
    }),
  }
}
