import type { BranchRows } from '@quorvel/core/issues/surface/branches/fold-branch.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { expect, it } from 'vitest'
import { serverBranchKey } from '../branches/server-branches.ts'
import type { TableBranches } from '../branches/use-table-branches.ts'
import { createRowHolder, createRowJoiner, type TableRows } from './table-rows.ts'

const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((id) => makeIssue({ id })) as [Issue, Issue, Issue, Issue]

/** Creates the rows of a table without groups. `lists` contains the branches by parent id, with '' for the top level. */
function read(lists: Record<string, Issue[]>, parents: string[]) {
  const branchOf = (rows: Issue[]) => ({ rows, parents: new Set(parents), nextCursor: null, total: rows.length })
  const branches = new Map(
    Object.entries(lists).map(([id, rows]) => [
      serverBranchKey(null, id || null),
      branchOf(rows) as unknown as BranchRows,
    ]),
  )
  return {
    branches: { branches, isRegistered: () => false, actions: {} } as unknown as TableBranches,
    groups: new Map(),
    hierarchy: true,
    collapsedGroups: new Set<string>(),
    collapsedParents: new Set<string>(),
  }
}

const outline = ({ rows }: TableRows) =>
  rows.map((row) => (row.kind === 'issue' ? ' '.repeat(row.depth) + row.key : '…'))

it('shows an issue once, where it is met first, also when that place changes or parents form a ring', () => {
  const join = createRowJoiner()
  expect(outline(join(read({ '': [a, b, c] }, ['a'])))).toEqual(['a', '…', 'b', 'c'])
  expect(outline(join(read({ '': [a, b, c], a: [c], c: [a, d] }, ['a', 'c'])))).toEqual(['a', ' c', '  d', 'b'])
  const { ids, issues } = join(read({ '': [a, b, c], a: [] }, ['a']))
  expect([ids, issues]).toEqual([
    ['a', 'b', 'c'],
    [a, b, c],
  ])
})

it('keeps the rows of which nothing is different', () => {
  const join = createRowJoiner()
  const before = join(read({ '': [a, b, c] }, ['a'])).rows
  const renamed = { ...b, title: 'Another name' }
  const { rows } = join(read({ '': [a, renamed, c, d] }, ['a']))
  expect(rows.map((row, index) => row === before[index])).toEqual([true, true, false, true, false])
  expect(rows[2]).toMatchObject({ issue: renamed })
})

it('updates rows without moving them while they are held', () => {
  const [join, hold] = [createRowJoiner(), createRowHolder()]
  hold(join(read({ '': [a, b, c] }, [])), false)
  const renamed = { ...a, title: 'Another name' }
  const others = join(read({ '': [d, c, renamed] }, []))
  const held = hold(others, true)
  expect([held.ids, held.issues]).toEqual([
    ['a', 'b', 'c'],
    [renamed, b, c],
  ])
  expect(hold(others, false).ids).toEqual(['d', 'c', 'a'])
})
