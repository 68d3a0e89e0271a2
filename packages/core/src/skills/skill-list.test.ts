/*
 * Checks how skills are joined with their agents, members and runtimes, and how the resulting rows
 * are filtered, sorted and searched. The rows are built once and shared, which works because
 * sorting returns a new array. Results are compared as joined skill ids, so '213' states both
 * which rows were found and their order.
 */
import { expect, it } from 'vitest'
import { SkillSummaryListSchema } from '../api/endpoints/skills.ts'
import {
  buildSkillRows,
  isNameConflictError,
  matchesSkillSearch,
  rowMatchesFilters,
  sortSkillRows,
  type SkillRow,
} from './skill-list.ts'
import { useSkillsViewStore } from './skill-view-store.ts'

const label = (id: string) => ({ id, name: id, color: '' })
const skills = SkillSummaryListSchema.parse([
  { id: '1', name: 'b', created_by: 'mira', labels: [label('x')], updated_at: '2026-03-05T09:00:00Z' },
  { id: '2', name: 'a', created_by: 'gone', origin: { type: 'runtime_local', runtime_id: 'r' } },
  { id: '3', name: 'C', description: 'Fast phones', created_by: 'priya', labels: [label('y'), label('x')] },
])
const agent = (id: string, ids: string[], archived_at?: string) => ({
  id,
  workspace_id: 'w',
  name: id,
  skills: ids.map((skill) => ({ id: skill, name: skill })),
  ...(archived_at && { archived_at }),
})
/**
 * The archived agent is the only one with skill 2, so that skill counts as unused. Its creator
 * 'gone' isn't a member, which leaves the creator undefined.
 */
const rows = buildSkillRows(skills, {
  agents: [agent('fern', ['1', '3']), agent('atlas', ['3']), agent('old', ['2'], 'then')],
  members: ['mira', 'priya'].map((id) => ({ id, user_id: id, name: id, email: '', role: 'member' })),
  runtimes: [{ id: 'r', name: 'Box', provider: 'claude', runtime_mode: 'local', status: 'online' }],
  userId: 'mira',
  role: 'member',
})
const ids = (found: readonly SkillRow[]) => found.map(({ skill }) => skill.id).join('')

it('tells who uses, made and may edit each skill', () => {
  expect(
    rows.map((row) => [row.agents.map(({ id }) => id), row.creator?.name, row.runtime?.name, row.canEdit]),
  ).toEqual([
    [['fern'], 'mira', undefined, true],
    [[], undefined, 'Box', false],
    [['fern', 'atlas'], 'priya', undefined, false],
  ])
})

// Values within one filter are alternatives, while different filters must all pass: fern also uses
// skill 1, but the label y leaves only 3.
it.each([
  [{}, '123'],
  [{ usage: ['unused'] }, '2'],
  [{ usage: ['used', 'unused'] }, '123'],
  [{ agents: ['atlas', 'fern'], labels: ['y'] }, '3'],
  [{ labels: ['x', 'y'] }, '13'],
  [{ creators: ['gone'], origins: ['runtime_local'] }, '2'],
])('filters by %j', (filters, found) => {
  const { filters: none } = useSkillsViewStore.getInitialState()
  expect(ids(rows.filter((row) => rowMatchesFilters(row, { ...none, ...filters })))).toBe(found)
})

// Comparing character codes would put 'C' before 'a' and give '321'. The skills have 1, 0 and 2
// agents. Only skill 1 is given an update time, and the others keep their input order behind it.
it.each([
  ['name', 'asc', '213'],
  ['usedBy', 'asc', '213'],
  ['usedBy', 'desc', '312'],
  ['updated', 'desc', '123'],
] as const)('sorts by %s %s', (field, direction, order) => {
  expect(ids(sortSkillRows(rows, field, direction))).toBe(order)
})

it('searches names and descriptions', () => {
  // Trims and lowercases by itself, because the search text is passed on as typed.
  const matches = (name: string, query: string) => name.toLowerCase().includes(query.trim().toLowerCase())
  const found = (search: string) => ids(rows.filter((row) => matchesSkillSearch(row, search, matches)))
  expect([found('  '), found(' PHONES '), found('fern')]).toEqual(['123', '3', ''])
})

it.each([
  ['A skill named "x" already exists in this workspace.', true],
  ['skill name already taken', true],
  ['The archive is damaged.', false],
  ['', false],
])('reads "%s" as a taken name: %s', (message, expected) => expect(isNameConflictError(message)).toBe(expected))
