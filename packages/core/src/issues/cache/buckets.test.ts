/*
 * Checks that the bucket functions keep each issue once, in the right place and with matching
 * totals. Every case starts from the same list, which the functions must not modify, and the
 * result is written as a short string.
 */
import { expect, it } from 'vitest'
import { makeIssue } from '../testing/fake-api.ts'
import {
  addIssueToBuckets,
  bucketIssues,
  getBucket,
  moveBucketTotal,
  patchIssueInBuckets,
  removeIssueFromBuckets,
  type BucketedIssueList,
} from './buckets.ts'

/**
 * `d` has the same position as `b`, which lets the cases try equal positions across categories.
 */
const [a, b, c, d] = [
  makeIssue({ id: 'a', status: 'todo', position: 1 }),
  makeIssue({ id: 'b', status: 'todo', position: 2 }),
  makeIssue({ id: 'c', status: 'todo', position: 3 }),
  makeIssue({ id: 'd', status: 'done', position: 2 }),
]
const list = bucketIssues([a, b, c, d])

/** Formats a list as "abc 3, d 1": the loaded issues of the two categories, each with its total. */
const written = (after: BucketedIssueList) =>
  (['unstarted', 'done'] as const)
    .map((category) => getBucket(after, category))
    .map(({ issues, total }) => `${issues.map(({ id }) => id).join('')} ${total}`)
    .join(', ')

// Moved issues go before the first higher position, so equal ones stay in front: `c` with position
// 2 lands behind `d`, giving "dc". A new issue is appended instead, so `n` comes last despite its
// position 0. For the unloaded issue, the started total is already 0 and stays there, while done
// rises from 1 to 2.
it.each<{ what: string; after: BucketedIssueList; is: string }>([
  {
    what: 'an issue that was moved before its creation is told',
    after: addIssueToBuckets(list, { ...d, status: 'todo' }),
    is: 'same',
  },
  { what: 'a new issue', after: addIssueToBuckets(list, makeIssue({ id: 'n', position: 0 })), is: 'abcn 4, d 1' },
  { what: 'a new issue of unknown status', after: addIssueToBuckets(list, makeIssue({ status: 'ours' })), is: 'same' },
  { what: 'an issue that becomes done', after: patchIssueInBuckets(list, 'a', { status: 'done' }), is: 'bc 2, ad 2' },
  {
    what: 'an issue that goes behind its equal',
    after: patchIssueInBuckets(list, 'c', { status: 'done', position: 2 }),
    is: 'ab 2, dc 2',
  },
  { what: 'another place', after: patchIssueInBuckets(list, 'c', { position: 1.5 }), is: 'acb 3, d 1' },
  { what: 'the place of another', after: patchIssueInBuckets(list, 'a', { position: 2 }), is: 'bac 3, d 1' },
  {
    what: 'another status of the category',
    after: patchIssueInBuckets(list, 'b', { status: 'backlog' }),
    is: 'abc 3, d 1',
  },
  { what: 'a status that nobody knows', after: patchIssueInBuckets(list, 'b', { status: 'ours' }), is: 'same' },
  { what: 'an issue that goes', after: removeIssueFromBuckets(list, 'b'), is: 'ac 2, d 1' },
  { what: 'an issue that is not there', after: removeIssueFromBuckets(list, 'x'), is: 'same' },
  { what: 'an issue outside the loaded part', after: moveBucketTotal(list, 'started', 'done'), is: 'abc 3, d 2' },
])('keeps each issue once and in its place: $what', ({ after, is }) => {
  // Compares by identity, so an equal copy doesn't pass as "same". This holds the functions to
  // returning the list itself when nothing changes.
  expect(after === list ? 'same' : written(after)).toBe(is)
})
