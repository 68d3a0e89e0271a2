/*
 * Checks which neighbours a locator returns while the order of a view changes around one issue.
 * Each test first locates "b" in an initial order, which the locator remembers, and then asks
 * again with a changed one. A new locator per case keeps this memory apart.
 */
import { expect, it } from 'vitest'
import { createIssueLocator } from './use-issue-position.ts'

it.each([
  ['after it was deleted or no longer matches the filter', [['a', 'c', 'd']], 'a c'],
  ['after the next one has left, too', [['a', 'd']], 'a d'],
  ['after all that followed have left', [['a']], 'a null'],
  ['after the next one has moved to another column', [['a', 'd'], ['c']], 'a c'],
  ['after nothing is left', [[]], 'null null'],
])('continues from where an issue was, %s', (_when, columns, neighbours) => {
  const locate = createIssueLocator()
  locate([['a', 'b', 'c', 'd']], 'b')
  const position = locate(columns, 'b')
  expect(`${position?.prevId} ${position?.nextId}`).toBe(neighbours)
  expect(position?.index).toBeNull()
  expect(locate(columns, 'other')).toBeNull()
})

it.each([
  [
    'another group',
    [
      ['a', 'c', 'd'],
      ['e', 'b', 'f'],
    ],
    'a c',
  ],
  [
    'the top of its group',
    [
      ['b', 'a', 'c', 'd'],
      ['e', 'f'],
    ],
    'a c',
  ],
])('continues from where an issue was after a change has moved it to %s', (_where, columns, neighbours) => {
  const locate = createIssueLocator()
  locate(
    [
      ['a', 'b', 'c', 'd'],
      ['e', 'f'],
    ],
    'b',
  )
  // The copy is a new array with the same order. The second answer must match the first, so the
  // locator may not have replaced its remembered order with the one in which "b" has moved.
  for (const position of [locate(columns, 'b'), locate([...columns], 'b')])
    expect(`${position?.prevId} ${position?.nextId}`).toBe(neighbours)
  expect(locate(columns, 'e')?.nextId).toBe(columns[1]![1])
})

it('follows the order around an issue that stays in its place', () => {
  const locate = createIssueLocator()
  locate([['a', 'b', 'c']], 'b')
  expect(locate([['a', 'b', 'new', 'c']], 'b')?.nextId).toBe('new')
  expect(locate([['a', 'b', 'new', 'c', 'd']], 'b')?.nextId).toBe('new')
})

it('continues from the new place of an issue after the whole list was sorted', () => {
  const locate = createIssueLocator()
  locate([['a', 'b', 'c', 'd']], 'b')
  // The old neighbours "a" and "c" are now at opposite ends, so the new place counts.
  expect(locate([['c', 'b', 'd', 'a']], 'b')).toMatchObject({ prevId: 'c', nextId: 'd' })
})
