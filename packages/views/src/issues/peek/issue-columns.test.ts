/*
 * Checks an issue's place and its neighbours in all four directions, and that `hasIssueInColumns`
 * agrees with `locateInColumns` about whether it is there.
 */
import { expect, it } from 'vitest'
import { hasIssueInColumns, locateInColumns } from './issue-columns.ts'

const nowhere = { prevId: null, nextId: null, leftId: null, rightId: null }

// In the second case 'c' is in row 1 but the left column ends at row 0, so min(1, 0) gives 'a'.
it.each([
  [
    'over an empty column',
    [['a', 'b', 'c'], [], ['d']],
    'b',
    { index: 2, total: 3, prevId: 'a', nextId: 'c', leftId: null, rightId: 'd' },
  ],
  [
    'to the end of a shorter column',
    [['a'], ['b', 'c']],
    'c',
    { ...nowhere, index: 2, total: 2, prevId: 'b', leftId: 'a' },
  ],
  ['from its first place', [['a', 'b', 'a']], 'a', { ...nowhere, index: 1, total: 3, nextId: 'b' }],
  ['from nowhere', [['a']], 'z', null],
  ['without an order', null, 'a', null],
  ['without an issue', [['a']], null, null],
])('goes on %s', (_where, columns, id, position) => {
  expect(locateInColumns(columns, id)).toEqual(position)
  expect(hasIssueInColumns(columns, id)).toBe(position !== null)
})
