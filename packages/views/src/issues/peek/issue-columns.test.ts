import { expect, it } from 'vitest'
import { hasIssueInColumns, locateInColumns, positionInWalk } from './issue-columns.ts'

const nowhere = { prevId: null, nextId: null, leftId: null, rightId: null }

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

it.each([
  ['the issue is first now', [['b', 'a', 'c']], 'a c'],
  [
    'the issue is in another column',
    [
      ['a', 'c'],
      ['b', 'd'],
    ],
    'a c',
  ],
  ['the issue has left the view', [['a', 'c']], 'a c'],
  ['the next issue has moved', [['c', 'a', 'b', 'd']], 'a d'],
  ['another issue is beside it', [['a', 'x', 'b', 'c']], 'x c'],
])('steps from where an issue was, if %s', (_change, columns, beside) => {
  const last = { issueId: 'b', position: locateInColumns([['a', 'b', 'c', 'd']], 'b') }
  const position = positionInWalk(columns, 'b', last)
  expect(`${position?.prevId} ${position?.nextId}`).toBe(beside)
})

it('steps back from the end of the list, if the last issue has moved to the top', () => {
  const last = { issueId: 'c', position: locateInColumns([['a', 'b', 'c']], 'c') }
  expect(positionInWalk([['c', 'a', 'b']], 'c', last)).toMatchObject({ prevId: 'b', nextId: null })
})
