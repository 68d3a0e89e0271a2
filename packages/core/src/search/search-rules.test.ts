/*
 * Tests which queries name an issue or project directly, and that such a query keeps a cancelled
 * issue among the live results.
 */
import { expect, it } from 'vitest'
import type { Issue } from '../types/issue.ts'
import type { Project } from '../types/project.ts'
import { isIssueDirectHit, isProjectDirectHit, parseSearchQueryNumber } from './direct-hits.ts'
import { partitionAggregatedSearchResults } from './partition-results.ts'

// A prefix may contain digits and be in lower case. Zero and numbers too large for an exact
// integer give undefined, like text that isn't a number.
it.each([
  [' 12 ', 12],
  ['QRV-12', 12],
  ['qrv2-12', 12],
  ['0', undefined],
  ['', undefined],
  ['12a', undefined],
  ['-12', undefined],
  ['QRV-99999999999999999999', undefined],
])('reads the issue number of "%s" as %s', (query, number) => expect(parseSearchQueryNumber(query)).toBe(number))

it('knows the one issue or project that somebody names', () => {
  const issue = { identifier: 'QRV-12', title: 'Edits are lost' }
  // The prefix needn't agree, so "ABC-12" names QRV-12. Part of a title or number isn't enough:
  // "edits" and "1" fail.
  const hits = ['qrv-12', '12', 'ABC-12', ' edits are LOST ', 'edits', '1', ''].filter((query) =>
    isIssueDirectHit(issue, query),
  )
  expect(hits).toEqual(['qrv-12', '12', 'ABC-12', ' edits are LOST '])
  // A blank query doesn't name a project, even one whose title is empty.
  expect([isProjectDirectHit({ title: 'Billing' }, 'billing'), isProjectDirectHit({ title: '' }, ' ')]).toEqual([
    true,
    false,
  ])
})

it('puts cancelled results aside, but never one that the words name', () => {
  const issue = (identifier: string, status: string) => ({ id: identifier, identifier, title: identifier, status })
  // The query names A-3, which therefore stays live behind A-2 despite its status. A-1 and the
  // project are set aside.
  const results = partitionAggregatedSearchResults(
    [issue('A-1', 'cancelled'), issue('A-2', 'todo'), issue('A-3', 'cancelled')] as Issue[],
    [{ id: 'p', title: 'Old', status: 'cancelled' }] as Project[],
    'a-3',
  )
  expect(results).toMatchObject({
    liveIssues: [{ id: 'A-2' }, { id: 'A-3' }],
    cancelledIssues: [{ id: 'A-1' }],
    liveProjects: [],
    cancelledProjects: [{ id: 'p' }],
    hasCancelled: true,
  })
})
