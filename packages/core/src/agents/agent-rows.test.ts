/*
 * Covers the way from agents to the displayed list: choosing a scope, building rows, sorting,
 * filtering and searching. `rows` is built once from `agents` and `sources`, and the cases that
 * read it get new arrays back, so they can run in any order. The last test creates its own
 * builder, because a builder remembers the rows of its previous call.
 */
import { describe, expect, it } from 'vitest'
import { agentsInScope, createAgentRows, matchesAgentSearch, rowMatchesFilters, sortAgentRows } from './agent-rows.ts'
import type { AgentListFilters, AgentSortField } from './agents-view-store.ts'
import type { AgentPresenceDetail } from './presence.ts'

/** One run, `daysAgo` days ago. */
const makeActivity = (daysAgo: number) => ({
  buckets: Array.from({ length: 30 }, (_, day) => ({
    total: day === 29 - daysAgo ? 1 : 0,
    failed: 0,
    completed: 0,
    cancelled: 0,
  })),
  daysSinceCreated: 30,
  avgDurationMs: 0,
})
const agent = (name: string, fields: object = {}) => ({ id: name, workspace_id: 'w', name, ...fields })
const agents = [
  agent('Otis', { owner_id: 'mira', model: 'big', description: 'Reads LOGS', created_at: '2026-01-03T00:00:00Z' }),
  agent('Fern', { owner_id: 'priya', permission_mode: 'private', created_at: '2026-01-01T00:00:00Z' }),
  agent('Atlas', {
    runtime_id: 'r',
    permission_mode: 'public_to',
    invocation_targets: [{ target_type: 'workspace' }],
    created_at: '2026-01-02T00:00:00Z',
  }),
  agent('Bruno', { owner_id: 'mira', archived_at: '2026-01-04T00:00:00Z', created_at: '2026-01-04T00:00:00Z' }),
]
const online: AgentPresenceDetail = {
  availability: 'online',
  workload: 'idle',
  runningCount: 0,
  queuedCount: 0,
  capacity: 1,
}
/**
 * Otis and Atlas have activity but no run count, and Fern and Bruno have the reverse. Each sort by
 * runs or by last activity therefore meets both a tie and a missing value.
 */
const sources = {
  runtimes: [],
  members: [],
  runCounts: [
    { agent_id: 'Fern', run_count: 4 },
    { agent_id: 'Bruno', run_count: 4 },
  ],
  presence: new Map([['Atlas', online]]),
  activity: new Map([
    ['Otis', makeActivity(3)],
    ['Atlas', makeActivity(0)],
  ]),
  userId: 'mira',
  isAdmin: false,
}
const rows = createAgentRows()(agents, sources)
const names = (some: typeof rows) => some.map((row) => row.agent.name)

it.each([
  ['mine', 'mira', ['Otis']],
  ['mine', null, []],
  ['all', null, ['Otis', 'Fern', 'Atlas']],
  ['archived', 'priya', ['Bruno']],
] as const)('lists the scope “%s” for %s', (scope, userId, shown) => {
  expect(agentsInScope(agents, scope, userId).map(({ name }) => name)).toEqual(shown)
})

// The direction doesn't apply to ties: Bruno stays ahead of Fern in both orders, because only the
// difference in the main value is multiplied by the factor. Missing activity counts as infinitely
// many days, so these two come last in descending order and first in ascending order.
it.each<[AgentSortField, 'asc' | 'desc', string]>([
  ['name', 'asc', 'Atlas Bruno Fern Otis'],
  ['created', 'desc', 'Bruno Otis Atlas Fern'],
  // Agents with equal counts are sorted by name.
  ['runs', 'desc', 'Bruno Fern Atlas Otis'],
  ['runs', 'asc', 'Atlas Otis Bruno Fern'],
  ['lastActive', 'desc', 'Atlas Otis Bruno Fern'],
  ['lastActive', 'asc', 'Bruno Fern Otis Atlas'],
])('sorts by %s, %s', (field, direction, order) => {
  expect(names(sortAgentRows(rows, field, direction)).join(' ')).toBe(order)
})

describe('a row passes', () => {
  const open: AgentListFilters = { availability: [], runtimes: [], owners: [], models: [], access: [] }
  // An empty list filters nothing. Values in one list are alternatives, while the lists are
  // combined: three agents belong to mira or priya, but only Otis also has the model `big`.
  it.each<[Partial<AgentListFilters>, string]>([
    [{}, 'Otis Fern Atlas Bruno'],
    [{ availability: ['online'] }, 'Atlas'],
    [{ owners: ['mira', 'priya'], models: ['big'] }, 'Otis'],
    [{ access: ['workspace'] }, 'Atlas'],
    [{ runtimes: ['gone'] }, ''],
  ])('the filters %o', (filters, passing) => {
    expect(names(rows.filter((row) => rowMatchesFilters(row, { ...open, ...filters }))).join(' ')).toBe(passing)
  })
  it.each([
    [' logs', 'Otis'],
    ['  ', 'Otis Fern Atlas Bruno'],
  ])('the search “%s”', (search, passing) => {
    // The matcher has to trim the query itself, because `matchesAgentSearch` trims only to detect
    // a blank search and passes the text on as typed.
    const matches = (name: string, query: string) => name.toLowerCase().includes(query.trim().toLowerCase())
    expect(names(rows.filter((row) => matchesAgentSearch(row, search, matches))).join(' ')).toBe(passing)
  })
})

it('keeps the rows of all agents but the one that has changed', () => {
  const build = createAgentRows()
  const before = build(agents, sources)
  // The array and the map are new, but the agents in them are the same objects. Only the presence
  // of Atlas is a different object, so the shallow comparison fails for that row alone.
  const after = build([...agents], { ...sources, presence: new Map([['Atlas', { ...online, runningCount: 1 }]]) })
  expect(after.map((row, index) => row === before[index])).toEqual([true, true, false, true])
})
