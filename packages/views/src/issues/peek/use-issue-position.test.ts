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
