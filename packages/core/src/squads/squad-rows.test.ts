/*
 * Checks the squad list's scoping, filtering, sorting and management rights against one shared set
 * of squads. List results are mostly compared as a string of names, which covers both the squads
 * that are kept and their order.
 */
import { expect, it } from 'vitest'
import type { Squad } from '../types/agent.ts'
import { canManageSquad, filterSquads, sortSquads, squadsInScope } from './squad-rows.ts'

const squad = (name: string, fields: Partial<Squad> = {}): Squad => ({
  id: name,
  workspace_id: 'w',
  name,
  leader_id: 'fern',
  creator_id: 'mira',
  ...fields,
})
/**
 * Bugs has no member_count, so its preview makes its size 1. Atlas has no created_at, and Old is
 * the only archived one.
 */
const squads = [
  squad('Night', { member_count: 2, created_at: '2026-01-02T00:00:00Z' }),
  squad('Docs', { leader_id: 'atlas', creator_id: 'priya', member_count: 9, created_at: '2026-01-03T00:00:00Z' }),
  squad('Bugs', { member_preview: [{ member_type: 'agent', member_id: 'fern' }], created_at: '2026-01-01T00:00:00Z' }),
  squad('Atlas', { member_count: 2 }),
  squad('Old', { archived_at: '2026-01-04T00:00:00Z' }),
]
const names = (list: Squad[]) => list.map(({ name }) => name).join(' ')

it('leaves archived squads out of every scope', () => {
  expect(names(squadsInScope(squads, 'all', 'mira'))).toBe('Night Docs Bugs Atlas')
  expect(names(squadsInScope(squads, 'mine', 'mira'))).toBe('Night Bugs Atlas')
  // A null user owns nothing, not even a squad without a creator.
  expect(squadsInScope([squad('Nobody’s', { creator_id: undefined })], 'mine', null)).toEqual([])
})

it('filters by leader and by creator', () => {
  expect(names(filterSquads(squads, { leaders: ['atlas'], creators: [] }))).toBe('Docs')
  // Both filters must match: atlas leads Docs, but priya created it.
  expect(names(filterSquads(squads, { leaders: ['atlas'], creators: ['mira'] }))).toBe('')
})

it('orders squads of the same size by name, whichever way the sizes go', () => {
  const shown = squads.slice(0, 4)
  // Atlas and Night both have 2 members and stay in alphabetical order in both directions.
  expect(names(sortSquads(shown, 'members', 'asc'))).toBe('Bugs Atlas Night Docs')
  expect(names(sortSquads(shown, 'members', 'desc'))).toBe('Docs Atlas Night Bugs')
  expect(names(sortSquads(shown, 'name', 'desc'))).toBe('Night Docs Bugs Atlas')
  // Atlas, which has no creation time, comes first in ascending order.
  expect(names(sortSquads(shown, 'created', 'asc'))).toBe('Atlas Bugs Night Docs')
})

it('lets its creator and the workspace’s admins manage a squad', () => {
  const [night] = squads
  expect(canManageSquad(night!, { userId: 'mira', isAdmin: false })).toBe(true)
  expect(canManageSquad(night!, { userId: 'priya', isAdmin: false })).toBe(false)
  expect(canManageSquad(night!, { userId: 'priya', isAdmin: true })).toBe(true)
  expect(canManageSquad({ creator_id: undefined }, { userId: null, isAdmin: false })).toBe(false)
})
