import { expect, it } from 'vitest'
import { makeIssue } from '../../testing/fake-api.ts'
import { inShownOrder } from './shown-order.ts'

const list = (ids: string) => Array.from(ids, (id) => makeIssue({ id }))

it.each([
  { what: 'a changed issue at its place', shown: 'abcde', next: 'dabce', result: 'abcde' },
  { what: 'two changed issues at theirs', shown: 'abcde', next: 'edabc', result: 'abcde' },
  { what: 'the others when one has left', shown: 'abcde', next: 'dabe', result: 'abde' },
  { what: 'a new issue at the top', shown: 'abcde', next: 'xabcde', result: 'xabcde' },
  {
    what: 'new issues at the top, whichever was changed around them',
    shown: 'abcde',
    next: 'dxyabce',
    result: 'xyabcde',
  },
  { what: 'a new issue among the others', shown: 'abcde', next: 'eabxcd', result: 'abxcde' },
  { what: 'a new issue behind one that was changed to the end', shown: 'abcde', next: 'bcxdea', result: 'abcxde' },
  { what: 'the next page at the end', shown: 'abcde', next: 'bcdeaxyz', result: 'abcdexyz' },
  { what: 'the first rows in the server’s order', shown: '', next: 'cab', result: 'cab' },
])('keeps $what', ({ shown, next, result }) => {
  const ids = inShownOrder(list(shown), list(next)).map(({ id }) => id)
  expect(ids.join('')).toBe(result)
})
