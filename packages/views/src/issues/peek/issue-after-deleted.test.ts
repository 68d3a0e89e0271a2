/*
 * Checks which issue follows a deleted one: a neighbour in the current order, else a remembered
 * neighbour that the order still contains, else null.
 */
import { expect, it } from 'vitest'
import { issueAfterDeleted } from './issue-after-deleted.ts'

/**
 * The next neighbour comes first, so 'c' wins while both are still there.
 */
const last = { issueId: 'b', ids: ['c', 'a'] }

it.each([
  ['the next issue', [['a', 'b', 'c']], last, 'c'],
  ['the one before the last', [['a', 'b']], last, 'a'],
  ['nothing after the only one', [['b'], ['x']], null, null],
  ['what stood there before the view dropped it', [['a', 'c']], last, 'c'],
  ['what is still there of that', [['a']], last, 'a'],
  ['nothing when another issue was seen last', [['a', 'c']], { ...last, issueId: 'a' }, null],
  ['nothing without an order', null, last, null],
])('goes on with %s', (_what, columns, neighbours, next) => {
  expect(issueAfterDeleted('b', columns, neighbours)).toBe(next)
})
