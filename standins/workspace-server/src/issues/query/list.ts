/*
 * Answers a request for issues whose filters arrive as text parameters. `listIssues` converts them
 * into the filter object that `compile` takes and joins the result with the conditions from
 * `further`. The same condition then serves two queries, one for the rows of the page and one for
 * the total. The limit to visible issues comes from `compile`, so anything added here must be
 * joined with AND.
 */
import type { IssueTableFilters } from '@quorvel/core/types/issue-table.ts'
import type { WorkspaceCall } from '../../engine/call.ts'
import { refuse } from '../../engine/refusal.ts'
import { toIssue } from '../issue.ts'
import { showIssues } from '../show.ts'
import { all, any, type Condition, oneOf, sql } from './condition.ts'
import { assignedTo, createdBy, involves, isWaiting, type Viewpoint } from './dimensions.ts'
import { compile } from './filters.ts'
import { countOf, once } from './once.ts'
import { orderBy, orderOf } from './order.ts'
import { pathOf } from './property.ts'

type Parameters = (key: string) => string | undefined

/**
 * "a,,b" gives "a" and "b". A missing parameter stays undefined, while an empty one gives an empty
 * list.
 */
const split = (text: string | undefined): string[] | undefined => text?.split(',').filter(Boolean)

const actorsIn = (text: string | undefined) =>
  split(text)?.map((actor) => {
    // Only the first colon separates type and id, so an id may contain more of them.
    const colon = actor.indexOf(':')
    return { type: actor.slice(0, colon), id: actor.slice(colon + 1) }
  })

function jsonIn(text: string | undefined, key: string): Record<string, unknown> {
  // A missing or empty parameter means no entries, while broken JSON is refused with status 400.
  if (!text) return {}
  try {
    return JSON.parse(text) as Record<string, unknown>
  } catch {
    return refuse(400, `"${key}" is not readable JSON.`, { code: 'invalid_query' })
  }
}

/** Filters that only this older endpoint has. */
function further(get: Parameters, from: Viewpoint): Condition[] {
  const { issue } = from
  const conditions: Condition[] = []
  const add = (key: string, condition: (value: string) => Condition) => {
    // Both a missing and an empty parameter add nothing.
    const value = get(key)
    if (value) conditions.push(condition(value))
  }
  add('blocked', () => isWaiting(issue))
  add('status_category', (category) => sql(`${issue}.status_category = ?`, category))
  add('status_categories', (keys) => oneOf(`${issue}.status_category`, split(keys) ?? []))
  add('assignee_id', (id) => sql(`${issue}.assignee_id = ?`, id))
  add('assignee_ids', (ids) => oneOf(`${issue}.assignee_id`, split(ids) ?? []))
  add('assignee_types', (types) => oneOf(`${issue}.assignee_type`, split(types) ?? []))
  add('creator_id', (id) => sql(`${issue}.creator_id = ?`, id))
  add('created_by_user_id', (id) => createdBy(issue, id))
  add('project_id', (id) => sql(`${issue}.project_id = ?`, id))
  // Wider than `involves` alone, as issues that the user is assigned to or has created match too.
  add('involves_user_id', (id) => any([involves(from, id), assignedTo(issue, 'member', id), createdBy(issue, id)]))
  add('open_only', () => sql(`${issue}.status_category NOT IN ('done', 'closed')`))
  add('scheduled', () => sql(`${issue}.start_date IS NOT NULL OR ${issue}.due_date IS NOT NULL`))
  // Each entry is a condition of its own, so an issue has to match them all. The path is a bound
  // value, because the key comes from the request.
  for (const [key, value] of Object.entries(jsonIn(get('metadata'), 'metadata')))
    conditions.push(sql(`${issue}.metadata ->> ? = ?`, pathOf(key), String(value)))
  const ids = get('ids')
  // Compared with undefined, so that an empty `ids` still adds a condition and isn't mistaken for
  // a request without it.
  if (ids !== undefined) conditions.push(oneOf(`${issue}.id`, split(ids) ?? []))
  return conditions
}

/** Returns issues for the older list endpoint. It has the table's filters as query parameters, and pages by offset. */
export function listIssues(call: WorkspaceCall, get: Parameters) {
  // The alias "i" has to match the one in the SELECT below and in `countOf`, because the
  // conditions contain it as text.
  const from: Viewpoint = { call, today: call.store.now().slice(0, 10), issue: 'i' }
  const [field, start, end] = [get('date_field'), get('date_start'), get('date_end')]
  const given = {
    statuses: split(get('statuses') ?? get('status')),
    priorities: split(get('priorities') ?? get('priority')),
    assignees: actorsIn(get('assignee_filters')),
    include_no_assignee: get('include_no_assignee') === 'true',
    creators: actorsIn(get('creator_filters')),
    project_ids: split(get('project_ids')),
    include_no_project: get('include_no_project') === 'true',
    label_ids: split(get('label_ids')),
    include_sub_issues: get('top_level_only') !== 'true',
    properties: jsonIn(get('properties'), 'properties'),
    ...(field && start && end && { date: { field, start, end } }),
  }
  // Removes the parameters that weren't given. Values of false and empty lists stay.
  const filters = Object.fromEntries(
    Object.entries(given).filter(([, value]) => value !== undefined),
  ) as unknown as IssueTableFilters
  const search = get('q')
  const where = all([
    compile({ scope: { kind: 'workspace' }, filters, ...(search && { search }) }, from),
    ...further(get, from),
  ])
  // The timeline loads all pages by offset. Sorting by number keeps the order stable, so that no issue is skipped when users
  // change others.
  const sort = get('scheduled') ? 'number' : (get('sort') ?? 'position')
  const order = orderOf(call, { field: sort, direction: get('direction') === 'desc' ? 'desc' : 'asc' }, 'i')
  // A limit that is missing, 0 or not a number becomes 50, and 900 becomes 500.
  const limit = Math.min(500, Number(get('limit')) || 50)
  const offset = Number(get('offset')) || 0
  // The values must follow the order of the placeholders: first the condition, then limit and
  // offset. The sort order adds none.
  const rows = call.store.db.all(`SELECT i.* FROM issues i WHERE ${where.sql} ${orderBy(order)} LIMIT ? OFFSET ?`, [
    ...where.values,
    limit,
    offset,
  ])
  // Limit and offset aren't part of the question, so the pages of one list can share a count.
  const total = once(call, ['list', where.sql, where.values], () => countOf(call.store, where))
  const creator = get('created_by_user_id')
  return {
    issues: showIssues(
      call,
      rows.map((row) => toIssue(row)),
      'row',
    ),
    total,
    ...(creator && { created_by_user_id: creator }),
  }
}
