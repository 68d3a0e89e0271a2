/*
 * Answers the reads behind the issue table: rows, groups and facet counts. Each request is
 * validated and compiled into SQL conditions, and totals, groups and facets go through once under
 * a key made from the question. Rows are paged in two ways: from the sort value and id of the last
 * row shown, or from a list of ids kept in memory. Each cursor begins with a fingerprint of its
 * question, so it can't continue a different one.
 */
import { randomUUID } from 'node:crypto'
import { clamp } from '@quorvel/core/lib/clamp.ts'
import type { IssueTableGroup, IssueTableQuery } from '@quorvel/core/types/issue-table.ts'
import type { Call, WorkspaceCall } from '../../engine/call.ts'
import type { Row, Value } from '../../engine/database.ts'
import { anything, flag, list, number, oneOf, optional, readFields, record, text } from '../../engine/fields.ts'
import { refuse } from '../../engine/refusal.ts'
import type { Store } from '../../engine/store.ts'
import { toIssue } from '../issue.ts'
import { showIssues } from '../show.ts'
import { all, type Condition, sql } from './condition.ts'
import type { Viewpoint } from './dimensions.ts'
import { countFacet, type FacetRequest } from './facets.ts'
import { compile } from './filters.ts'
import { groupCondition, listGroups } from './groups.ts'
import { countOf, hash, once } from './once.ts'
import { after, orderBy, orderOf } from './order.ts'
import { without } from '../../engine/without.ts'

const queryFields = {
  scope: record,
  filters: record,
  search: optional(text()),
  sort: record,
}

function readQuery(body: Record<string, unknown>): IssueTableQuery {
  const { query } = readFields({ query: record }, body, true) as { query: Record<string, unknown> }
  return readFields(queryFields, query, true) as unknown as IssueTableQuery
}

/**
 * The alias lets the same query be compiled for the issue itself, its parent or its children.
 * Without a day from the client, the first ten characters of the store's time are the day.
 */
const viewpoint = (call: Call, query: IssueTableQuery, issue = 'i'): Viewpoint => ({
  call,
  today: query.filters.today ?? call.store.now().slice(0, 10),
  issue,
})

interface PageRequest {
  limit: number
  cursor: string | null
}
const readPage = (body: Record<string, unknown>): PageRequest => {
  const page = readFields({ page: optional(record) }, body, true)['page'] as Record<string, unknown> | undefined
  const { limit = 50, cursor } = readFields({ limit: optional(number), cursor: optional(text()) }, page ?? {}, true)
  // The limit is kept between 1 and 200, so 0 becomes 1 and 500 becomes 200. An empty cursor
  // counts as none and starts at the first page.
  return { limit: clamp(Number(limit), 1, 200), cursor: (cursor as string | undefined) || null }
}

const toCursor = (parts: unknown[]): string => Buffer.from(JSON.stringify(parts)).toString('base64url')

/**
 * The second part is a sort value for plain pages and an offset for exports and groups. The third
 * is an issue id, an export token or unused.
 */
function fromCursor(cursor: string, fingerprint: string): [Value, string] {
  let parts: unknown[] = []
  try {
    parts = JSON.parse(Buffer.from(cursor, 'base64url').toString()) as unknown[]
  } catch {}
  if (!Array.isArray(parts) || parts[0] !== fingerprint)
    return refuse(400, 'This page belongs to another list.', { code: 'invalid_cursor' })
  return [parts[1] as Value, String(parts[2])]
}

export function listRows(call: WorkspaceCall) {
  const { body, store } = call
  const query = readQuery(body)
  const { group, group_key, hierarchy, parent_id } = readFields(
    { group: record, group_key: optional(text()), hierarchy: optional(record), parent_id: optional(text()) },
    body,
    true,
  ) as { group: unknown; group_key?: string; hierarchy?: { enabled?: boolean }; parent_id?: string }
  const { limit, cursor } = readPage(body)
  const spec = group as IssueTableGroup
  const isNested = hierarchy?.enabled === true
  // The day is left out of the fingerprint so that a cursor still works after midnight. The key of
  // the total includes it again, because date filters can count differently on another day.
  const filters = without(query.filters, 'today')
  const fingerprint = hash([{ ...query, filters }, spec, group_key ?? null, isNested, parent_id ?? null])
  const echo = { query_fingerprint: fingerprint, group_key: group_key ?? null, parent_id: parent_id ?? null }

  // The shape of the request alone decides this. The two kinds of cursor hold different parts
  // under the same fingerprint, so a client has to keep its limit through all pages.
  const isExport = spec.kind === 'none' && limit === 100 && !isNested
  if (isExport && cursor) return { ...exportPage(call, cursor, fingerprint, limit), ...echo }

  // Building the condition per alias applies the same filters and group to the issue, its parent
  // and its children.
  const matching = (issue: string): Condition => {
    const from = viewpoint(call, query, issue)
    return all([compile(query, from), groupCondition(from, spec, group_key ?? null)])
  }
  const here = matching('i')
  const branch = isNested ? all([here, level(matching, parent_id)]) : here
  // The count uses the branch without the cursor condition, so it covers the whole list and not
  // just what is left after the current page.
  const total = once(call, ['total', fingerprint, query.filters.today], () => countOf(store, branch))

  const order = orderOf(call, query.sort, 'i')
  const start = cursor ? [after(order, ...fromCursor(cursor, fingerprint))] : []
  const page = all([branch, ...start])
  // Reads one row more than asked: for a limit of 50, a 51st row shows that another page exists
  // and is then cut off. The extra column supplies the sort value for the cursor.
  const rows = store.db.all<Row & { sorted_by: Value }>(
    `SELECT i.*, ${order.by} AS sorted_by FROM issues i WHERE ${page.sql} ${orderBy(order)} LIMIT ?`,
    [...page.values, limit + 1],
  )
  const hasMore = rows.length > limit
  const shown = rows.slice(0, limit)
  const last = shown.at(-1)
  return {
    rows: showRows(call, shown, isNested ? matching('c') : sql('TRUE')),
    total,
    next_cursor:
      !hasMore || !last
        ? null
        : isExport
          ? startExport(
              call,
              fingerprint,
              `SELECT i.id FROM issues i WHERE ${branch.sql} ${orderBy(order)}`,
              branch.values,
              limit,
            )
          : toCursor([fingerprint, last.sorted_by, last['id']]),
    ...echo,
  }
}

/** The condition for one level of the tree: the children of a parent, or all matches whose parent doesn't match. */
function level(matching: (issue: string) => Condition, parentId: string | undefined): Condition {
  if (parentId) return sql('i.parent_issue_id = ?', parentId)
  // An issue without a parent also passes, because comparing an id with NULL finds no row. An
  // issue whose parent is filtered out passes too, so it isn't lost from the tree.
  const parent = matching('p')
  return sql(`NOT EXISTS (SELECT 1 FROM issues p WHERE p.id = i.parent_issue_id AND ${parent.sql})`, ...parent.values)
}

function showRows(call: Call, rows: Row[], childCondition: Condition) {
  // One query counts the children for the whole page. Parents without a counted child are absent
  // from its result and get 0 below.
  const counts = new Map(
    call.store.db
      .all<{ parent: string; count: number }>(
        `SELECT parent_issue_id AS parent, count(*) AS count FROM issues c
         WHERE parent_issue_id IN (SELECT value FROM json_each(?)) AND ${childCondition.sql} GROUP BY 1`,
        [JSON.stringify(rows.map((row) => row['id'] ?? null)), ...childCondition.values],
      )
      .map(({ parent, count }) => [parent, count]),
  )
  const stored = rows.map((row) => toIssue(without(row, 'sorted_by')))
  return showIssues(call, stored, 'preview').map((issue) => ({ issue, direct_child_count: counts.get(issue.id) ?? 0 }))
}

/**
 * The state of a paged export. Issues that change while a client loads all pages could otherwise be skipped. So
 * later pages use the order of the first request, and include issues that were deleted meanwhile.
 */
interface Export {
  ids: string[]
  userId: string
  until: number
}
/**
 * The weak key lets the lists go together with their store.
 */
const exports = new WeakMap<Store, Map<string, Export>>()
/**
 * 600,000 milliseconds, or ten minutes. It counts from the first page, and reading further pages
 * doesn't extend it.
 */
const exportLifetime = 10 * 60 * 1000

function startExport(
  { store, userId }: Call,
  fingerprint: string,
  question: string,
  values: Value[],
  limit: number,
): string {
  const held = exports.get(store) ?? new Map<string, Export>()
  exports.set(store, held)
  // Expired lists are dropped when the next export of the same store starts. No timer does it.
  for (const [token, { until }] of held) if (until < Date.now()) held.delete(token)
  // The question has no LIMIT, so the list also holds the first page, which was already sent. The
  // cursor therefore starts at the limit, here 100.
  const ids = store.db.all<{ id: string }>(question, values).map(({ id }) => id)
  const token = randomUUID()
  held.set(token, { ids, userId, until: Date.now() + exportLifetime })
  return toCursor([fingerprint, limit, token])
}

function exportPage(call: Call, cursor: string, fingerprint: string, limit: number) {
  const [start, token] = fromCursor(cursor, fingerprint)
  const held = exports.get(call.store)?.get(token)
  // A token works only for the user who started the export. Tokens that are gone from memory, for
  // example after a restart, get the same answer.
  if (!held || held.userId !== call.userId || typeof start !== 'number')
    return refuse(400, 'This list has expired. Read it again from the start.', { code: 'invalid_cursor' })
  const ids = held.ids.slice(start, start + limit)
  // SQL returns these rows in no promised order, so they are looked up by id and put back in the
  // order of the list. UNION ALL with a star needs both tables to have the same columns in the
  // same order.
  const found = new Map(
    call.store.db
      .all(
        `SELECT issues.* FROM issues WHERE id IN (SELECT value FROM json_each(?1))
         UNION ALL SELECT deleted_issues.* FROM deleted_issues WHERE id IN (SELECT value FROM json_each(?1))`,
        [JSON.stringify(ids)],
      )
      .map((row) => [row['id'], row]),
  )
  // The next offset follows from the limit and not from the rows found, so an id without a row
  // can't shift later pages.
  const end = start + limit
  return {
    rows: showRows(
      call,
      ids.map((id) => found.get(id)).filter((row) => row !== undefined),
      sql('TRUE'),
    ),
    total: held.ids.length,
    next_cursor: end < held.ids.length ? toCursor([fingerprint, end, token]) : null,
  }
}

export function listTableGroups(call: WorkspaceCall) {
  const query = readQuery(call.body)
  const { group } = readFields({ group: record }, call.body, true) as unknown as { group: IssueTableGroup }
  const { limit, cursor } = readPage(call.body)
  const fingerprint = hash([query, group])
  const from = viewpoint(call, query)
  // The full list of groups is held by once, while describe runs only for the groups on this page.
  const { groups, describe } = once(call, ['groups', query, group], () => listGroups(from, group, compile(query, from)))
  // Groups are paged by offset: with a limit of 100, a cursor at 100 shows groups 101 to 200.
  const start = cursor ? Number(fromCursor(cursor, fingerprint)[0]) : 0
  const end = start + limit
  return {
    groups: groups.slice(start, end).map((listed) => describe(listed)),
    total: groups.reduce((sum, { count }) => sum + count, 0),
    next_cursor: end < groups.length ? toCursor([fingerprint, end, '']) : null,
  }
}

export function listFacets(call: WorkspaceCall) {
  const query = readQuery(call.body)
  const kinds = ['status', 'priority', 'assignee', 'creator', 'project', 'label', 'property', 'working_agents']
  const { facets, include_total } = readFields(
    { facets: list(record), include_total: optional(flag) },
    call.body,
    true,
  ) as unknown as { facets: FacetRequest[]; include_total?: boolean }
  for (const facet of facets)
    readFields({ kind: oneOf(...kinds), property_id: anything }, { property_id: null, ...facet }, false)
  const from = viewpoint(call, query)
  return {
    facets: facets.map((facet) => once(call, ['facet', query, facet], () => countFacet(from, query, facet))),
    ...(include_total && {
      total: once(call, ['count', query], () => countOf(call.store, compile(query, from))),
    }),
  }
}
