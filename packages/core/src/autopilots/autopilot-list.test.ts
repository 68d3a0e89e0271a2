import { expect, it } from 'vitest'
import { AutopilotSchema } from '../api/endpoints/autopilots.ts'
import { autopilotsInScope, countAutopilotScopes, filterAutopilots, sortAutopilots } from './autopilot-list.ts'

const row = (title: string, fields: object = {}) =>
  AutopilotSchema.parse({ id: title, title, status: 'active', assignee_id: 'fern', ...fields })
const titles = (rows: { title: string }[]) => rows.map(({ title }) => title).join('')

const rows = [
  row('b', { last_run_at: '2026-03-02T00:00:00Z' }),
  row('c', { next_run_at: '2026-03-05T00:00:00Z', trigger_kinds: ['schedule', 'webhook'] }),
  row('a', { next_run_at: '2026-03-04T00:00:00Z', status: 'paused', trigger_kinds: ['webhook'] }),
  row('d', { last_run_at: '2026-03-02T00:00:00Z', execution_mode: 'run_only', status: 'resting' }),
  row('x', { status: 'archived' }),
]
const shown = autopilotsInScope(rows, 'all')

it('counts and lists by scope, without archived ones', () => {
  expect(countAutopilotScopes(rows)).toEqual({ all: 4, active: 3, paused: 1 })
  expect(titles(shown)).toBe('bcad')
  expect(titles(autopilotsInScope(rows, 'active'))).toBe('bc')
})

it.each([
  ['name', 'desc', 'dcba'],
  ['nextRun', 'asc', 'acbd'],
  ['nextRun', 'desc', 'cabd'],
  ['lastRun', 'asc', 'acbd'],
  ['lastRun', 'desc', 'bdac'],
] as const)('sorts by %s, %s', (field, direction, order) => {
  expect(titles(sortAutopilots(shown, field, direction))).toBe(order)
})

it('needs one value of each filter', () => {
  const filters = { assignees: ['agent:fern'], triggerKinds: ['webhook'], modes: [], creators: [] }
  expect(titles(filterAutopilots(shown, filters))).toBe('ca')
  expect(filterAutopilots(shown, { ...filters, assignees: ['squad:fern'] })).toEqual([])
})
