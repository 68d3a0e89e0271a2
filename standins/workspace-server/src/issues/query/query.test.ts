/*
 * Runs the table reads against a real store that is filled once with a small set of issues. The
 * cases speak of people, labels and issues by name, and the ids map translates those names before
 * a query and back after it. All tests share this store and its contents. The last test adds 250
 * issues, so the tests that expect exact totals or the full list have to run before it.
 */
import type { IssueTableFilters, IssueTableGroup, IssueTableQuery } from '@quorvel/core/types/issue-table.ts'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { insert } from '../../engine/write.ts'
import { agents } from '../../families/agents.ts'
import { labels } from '../../families/labels.ts'
import { projects } from '../../projects/projects.ts'
import { createTeam } from '../../testing/team.ts'
import { createIssue, deleteIssue, updateIssue } from '../edit.ts'
import { properties, type PropertyType } from '../properties.ts'
import { filterCaseIssues, filterCases, today } from './filter-cases.ts'
import { listFacets, listRows, listTableGroups } from './table.ts'

const team = createTeam()
const { store, workspace, me } = team
const ids = new Map<string, string>()
const idOf = (name: string) => ids.get(name) ?? name
const nameOf = (id: string) => [...ids].find(([, held]) => held === id)?.[0] ?? id

/** Replaces all names by ids. */
const withIds = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map((item) => withIds(item))
  // Parts around a colon are translated one by one: 'member:ana' keeps 'member' and gets the id of
  // ana.
  if (typeof value === 'string')
    return value.includes(':')
      ? value
          .split(':')
          .map((part) => idOf(part))
          .join(':')
      : idOf(value)
  if (typeof value !== 'object' || value === null) return value
  // Keys are translated too, because an object can be keyed by the name of a property.
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [idOf(key), withIds(inner)]))
}

beforeAll(() => {
  const place = { workspace_id: workspace.id }
  ids.set('me', me.userId)
  ids.set('ana', team.join('ana', 'member').userId)
  ids.set('fern', insert(me, agents, { ...place, name: 'fern', owner_id: me.userId }).id)
  for (const name of ['bug', 'ui']) ids.set(name, insert(me, labels, { ...place, name, color: '#ef4444' }).id)
  for (const [title, status] of [
    ['app', 'in_progress'],
    ['shop', 'paused'],
  ] as const)
    ids.set(title, insert(me, projects, { ...place, title, status }).id)
  // These names become property ids in the map. The issues below and the sort and group tests
  // refer to them by name.
  const types: Record<string, PropertyType> = {
    size: 'number',
    tags: 'multi_text',
    note: 'text',
    urgent: 'checkbox',
    met: 'date',
  }
  for (const [name, type] of Object.entries(types))
    ids.set(name, insert(me, properties, { ...place, name, type, config: {} }).id)

  // Acting as ana needs her id both as the user and as the actor. The rest of the call stays that
  // of the first user.
  const ana = { ...me, userId: idOf('ana'), actor: { type: 'member' as const, id: idOf('ana') } }
  // The fields pulled out here need a name replaced or a different key. What remains in issue is
  // passed on as it is.
  for (const { name, assignee, creator, project, parent, labels: named, due, waitsFor, ...issue } of filterCaseIssues) {
    const created = createIssue(creator === 'ana' ? ana : me, {
      ...issue,
      title: name,
      suppress_run: true,
      ...(assignee && { assignee_type: assignee[0], assignee_id: idOf(assignee[1]) }),
      ...(project && { project_id: idOf(project) }),
      ...(parent && { parent_issue_id: idOf(parent) }),
      ...(due && { due_date: due }),
      label_ids: (named ?? []).map((label) => idOf(label)),
      blocked_by: (waitsFor ?? []).map((blocker) => idOf(blocker)),
      properties: Object.fromEntries(Object.entries(issue.properties ?? {}).map(([key, value]) => [idOf(key), value])),
    })
    // Later issues can name this one as parent or blocker only once its id is in the map. A
    // reference to an issue further down the list would send the bare name instead of an id.
    ids.set(name, created.id)
  }
})
afterAll(() => store.close())

/**
 * The filters are set after the spread of more, so they come from the second argument alone.
 * Within them a case can still override include_sub_issues and today.
 */
const queryOf = (more: Partial<IssueTableQuery> = {}, filters: unknown = {}): IssueTableQuery => ({
  scope: { kind: 'workspace' },
  sort: { field: 'created_at', direction: 'asc' },
  ...more,
  filters: { include_sub_issues: true, today, ...(filters as Partial<IssueTableFilters>) },
})

/**
 * The spread comes last, so a test can replace the page, the group or the group key. The default
 * limit of 50 holds all seven fixture issues on one page.
 */
function rows(query: IssueTableQuery, more: object = {}) {
  const page = { limit: 50, cursor: null }
  return listRows({ ...me, body: { query, group: { kind: 'none' }, group_key: null, page, ...more } })
}
const names = (answer: ReturnType<typeof rows>) => answer.rows.map(({ issue }) => issue.title)

describe('filters', () => {
  it.each(filterCases)('find $finds for $when', ({ filters, finds }) => {
    const answer = rows(queryOf({}, withIds(filters)))
    // Both sides are sorted because these cases are about which issues match, not their order. The
    // total is checked separately, since it comes from its own count query.
    expect(names(answer).toSorted()).toEqual(finds.toSorted())
    expect(answer.total).toBe(finds.length)
  })

  it.each<{ relation: 'assigned' | 'created'; finds: string[] }>([
    { relation: 'assigned', finds: ['mine', 'waiting'] },
    { relation: 'created', finds: ['bare', 'mine', 'fern’s', 'waiting', 'finished', 'part'] },
  ])('know what is $relation to the caller', ({ relation, finds }) => {
    expect(names(rows(queryOf({ scope: { kind: 'my', relation } }))).toSorted()).toEqual(finds.toSorted())
  })

  it('take what a person types as words, never as part of the question', () => {
    // Each text has to find nothing. If a quote ended the string early or a sign worked as an
    // operator, the query would fail or return issues.
    for (const search of [`' OR 1=1 --`, `") OR 1=1 --`, `"`, `title:*`, `%`])
      expect(names(rows(queryOf({ search })))).toEqual([])
    // Two letters are too short for the trigram index, so this goes through the instr branch with
    // 'it' in lower case, which lies inside 'waiting'.
    expect(names(rows(queryOf({ search: 'IT' })))).toEqual(['waiting'])
    // This takes the identifier branch: the prefix is compared in upper case, and 2 is compared
    // with the issue number.
    expect(names(rows(queryOf({ search: 'tm-2' })))).toEqual(['mine'])
  })
})

describe('pages', () => {
  const fields = ['position', 'status', 'priority', 'due_date', 'created_at', 'title', 'size']
  // Seven fields in two directions make fourteen cases.
  it.each(fields.flatMap((field) => (['asc', 'desc'] as const).map((direction) => ({ field, direction }))))(
    'hold every issue once, by $field $direction',
    ({ field, direction }) => {
      // Only size is a property and becomes an id. The built-in field names aren't in the map and
      // stay as they are.
      const query = queryOf({ sort: { field: idOf(field), direction } })
      const found: string[] = []
      let cursor: string | null = null
      // The first request has no cursor, so the loop checks it only after a page. Seven issues at
      // two a page take four requests, which puts page borders between issues with equal sort
      // values.
      do {
        const page = rows(query, { page: { limit: 2, cursor } })
        found.push(...names(page))
        cursor = page.next_cursor
      } while (cursor)
      // The joined pages must have the same order as a single read. The second check then shows
      // that no issue is missing or repeated.
      expect(found).toEqual(names(rows(query)))
      expect(found.toSorted()).toEqual(filterCaseIssues.map(({ name }) => name).toSorted())
    },
  )

  it('put issues without a value last in both directions', () => {
    for (const direction of ['asc', 'desc'] as const)
      expect(names(rows(queryOf({ sort: { field: 'due_date', direction } }))).at(-1)).toBe('bare')
  })

  it('refuse the cursor of another list', () => {
    // This cursor carries the fingerprint of the unfiltered query. Adding a status filter changes
    // the fingerprint, so the second read must be refused.
    const { next_cursor: cursor } = rows(queryOf(), { page: { limit: 2, cursor: null } })
    expect(() => rows(queryOf({}, { statuses: ['todo'] }), { page: { limit: 2, cursor } })).toThrow(/another list/)
  })

  it('nest sub-issues under a parent that matches, and show them alone under one that does not', () => {
    const nested = { hierarchy: { enabled: true } }
    const top = rows(queryOf(), nested)
    expect(names(top)).not.toContain('part')
    expect(top.rows.find(({ issue }) => issue.title === 'mine')?.direct_child_count).toBe(1)
    expect(names(rows(queryOf(), { ...nested, parent_id: idOf('mine') }))).toEqual(['part'])
    // The filter matches 'part' but not its parent 'mine', so 'part' has no matching parent to
    // nest under and moves to the top level.
    expect(names(rows(queryOf({}, { label_ids: [idOf('ui')], priorities: ['none'] }), nested))).toEqual(['part'])
  })
})

describe('groups', () => {
  // The counts of each grouping add up to the seven fixture issues. Groups with a count of 0 are
  // expected for statuses only.
  const groups: { group: IssueTableGroup; counts: Record<string, number> }[] = [
    {
      group: { kind: 'status' },
      counts: { backlog: 0, todo: 4, in_progress: 1, in_review: 1, blocked: 0, done: 1, cancelled: 0 },
    },
    { group: { kind: 'project' }, counts: { app: 2, shop: 2, none: 3 } },
    { group: { kind: 'assignee' }, counts: { ana: 1, fern: 1, me: 2, unassigned: 3 } },
    { group: { kind: 'property', property_id: 'urgent' }, counts: { true: 1, false: 1, '': 5 } },
    { group: { kind: 'compound', primary: 'parent', secondary: 'status' }, counts: { mine: 1, none: 6 } },
  ]
  it.each(groups)('by $group.kind agree with their rows', ({ group, counts }) => {
    const query = queryOf()
    const asked = withIds(group)
    const answer = listTableGroups({ ...me, body: { query, group: asked, page: { limit: 100, cursor: null } } })
    // Takes the part after the last colon. Without a colon lastIndexOf gives -1, so the slice
    // starts at 0 and keeps the whole key.
    const last = (key: string) => nameOf(key.slice(key.lastIndexOf(':') + 1))
    expect(Object.fromEntries(answer.groups.map(({ key, count }) => [last(key), count]))).toEqual(counts)
    expect(answer.total).toBe(filterCaseIssues.length)
    // Asks for the rows of every group and of every cell inside it, so a key that counts one set
    // of issues but lists another fails here.
    for (const { key, count, secondary_groups: cells = [] } of answer.groups)
      for (const branch of [{ key, count }, ...cells])
        expect(rows(query, { group: asked, group_key: branch.key }).total).toBe(branch.count)
  })
})

it('counts each facet without its own filter', () => {
  const query = queryOf({}, { statuses: ['done'], priorities: ['none'] })
  const facets = [{ kind: 'status' }, { kind: 'assignee' }]
  const answer = listFacets({ ...me, body: { query, facets, include_total: true } })
  const counts = answer.facets.map(({ values }) => Object.fromEntries(values.map(({ key, count }) => [key, count])))
  expect(counts).toEqual([{ todo: 3, done: 1 }, { __none__: 1 }])
  expect(answer.total).toBe(1)
})

it('reads a long list to its end as it was at the beginning', () => {
  for (let count = 0; count < 250; count += 1) createIssue(me, { title: `many ${count}` })
  // Sorting by the time of the last update means that an edit moves an issue within the list while
  // it is being read.
  const query = queryOf({ search: 'many', sort: { field: 'updated_at', direction: 'desc' } })
  // A limit of 100 without groups or nesting is what makes listRows keep a fixed list of ids. The
  // 250 issues then come as pages of 100, 100 and 50.
  const first = rows(query, { page: { limit: 100, cursor: null } })
  const [moved, lost] = [first.rows[0], listLast()]
  team.wait(1000)
  updateIssue(me, moved?.issue.id ?? '', { priority: 'low' })
  // The new title still contains the searched word, so only the deletion could take this issue out
  // of the list.
  updateIssue(me, lost, { title: 'many things happen' })
  deleteIssue(me, lost)
  const found = first.rows.map(({ issue }) => issue.id)
  for (let cursor = first.next_cursor; cursor;) {
    const page = rows(query, { page: { limit: 100, cursor } })
    found.push(...page.rows.map(({ issue }) => issue.id))
    cursor = page.next_cursor
  }
  // The set would be smaller if an issue came twice. The length would fall short of the first
  // total if the deleted or the moved one were skipped.
  expect(new Set(found).size).toBe(250)
  expect(found).toHaveLength(first.total)

  function listLast() {
    const all = rows({ ...query, sort: { field: 'updated_at', direction: 'asc' } })
    return all.rows[0]?.issue.id ?? ''
  }
})
