import { expect, it } from 'vitest'
import { withNewIssues } from './with-new-issues.ts'

it('moves no issue for a new one', () => {
  const held = { todo: ['a', 'b'], done: ['c'], gone: ['d'] }
  expect(withNewIssues(held, { todo: ['new', 'b', 'c'], done: ['a'], next: ['page'] })).toEqual({
    todo: ['a', 'b', 'new'],
    done: ['c'],
    gone: ['d'],
    next: ['page'],
  })
})
