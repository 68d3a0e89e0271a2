import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createQueryClient } from '../../platform/query-client.ts'
import type { Issue } from '../../types/issue.ts'
import { issueKeys } from '../keys.ts'
import { onIssueLabelsChanged, onIssueMetadataChanged, onIssueUpdated } from '../realtime/appliers.ts'
import { makeIssue } from '../testing/fake-api.ts'
import { bucketIssues, PAGINATED_CATEGORIES, type BucketedIssueList } from './buckets.ts'
import { applyIssueChange } from './issue-change.ts'
import { issueChangedDims } from './list-membership.ts'

const WS = 'ws'
let cache: QueryClient
beforeEach(() => {
  cache = createQueryClient()
})
afterEach(() => cache.clear())

const all = issueKeys.listSorted(WS)
const byUpdate = issueKeys.listSorted(WS, { sort_by: 'updated_at' })
const annsOwn = issueKeys.myListSorted(WS, 'assigned', { assignee_id: 'ann' })
const annCreated = issueKeys.myListSorted(WS, 'created', { created_by_user_id: 'ann' })
const anyRelation = issueKeys.myListSorted(WS, 'all', {})

describe('a change of an issue, in a list with three issues of each category', () => {
  const assigned = (id: string): Partial<Issue> => ({ assignee_type: 'member', assignee_id: id })
  const cases: [
    what: string,
    key: QueryKey,
    options: { loaded?: boolean; base?: Partial<Issue>; patch: Partial<Issue> },
    after: { totals: string; stale: boolean },
  ][] = [
    ['done outside the loaded part', all, { base: {}, patch: { status: 'done' } }, { totals: '2 3 4 3', stale: true }],
    ['in the same category', all, { base: {}, patch: { status: 'backlog' } }, { totals: '3 3 3 3', stale: false }],
    ['the status it has', all, { base: {}, patch: { status: 'todo' } }, { totals: '3 3 3 3', stale: false }],
    ['done, from nobody knows where', all, { patch: { status: 'done' } }, { totals: '3 3 3 3', stale: true }],
    ['done and loaded', all, { loaded: true, patch: { status: 'done' } }, { totals: '3 3 4 3', stale: false }],
    ['a status of its own', all, { loaded: true, patch: { status: 'ours' } }, { totals: '4 3 3 3', stale: true }],
    [
      'any field, sorted by update',
      byUpdate,
      { base: {}, patch: { title: 'New' } },
      { totals: '3 3 3 3', stale: true },
    ],
    [
      'away from Ann',
      annsOwn,
      { loaded: true, base: assigned('ann'), patch: assigned('bob') },
      { totals: '3 3 3 3', stale: false },
    ],
    [
      'away from Ann, not loaded',
      annsOwn,
      { base: assigned('ann'), patch: assigned('bob') },
      { totals: '2 3 3 3', stale: false },
    ],
    ['to Ann', annsOwn, { base: assigned('bob'), patch: assigned('ann') }, { totals: '3 3 3 3', stale: true }],
    ['between others', annsOwn, { base: assigned('bob'), patch: assigned('eve') }, { totals: '3 3 3 3', stale: false }],
    [
      'an assignee, any relation',
      anyRelation,
      { base: {}, patch: assigned('bob') },
      { totals: '3 3 3 3', stale: true },
    ],
    [
      'done, created by an agent for Ann',
      annCreated,
      { base: { creator_type: 'agent', creator_id: 'x', requester_id: 'ann' }, patch: { status: 'done' } },
      { totals: '2 3 4 3', stale: true },
    ],
  ]
  it.each(cases)('%s', (_what, key, { loaded, base, patch }, { totals, stale }) => {
    const issue = makeIssue({ id: 'a', ...base })
    const others = ['todo', 'blocked', 'done', 'cancelled'].flatMap((status) =>
      Array.from({ length: 3 }, () => makeIssue({ status, ...assigned('ann') })),
    )
    cache.setQueryData(key, bucketIssues(loaded ? [issue, ...others] : others))
    const baseIssue = base && issue
    const changed = issueChangedDims(patch, baseIssue)
    const { staleKeys } = applyIssueChange(cache, WS, 'a', patch, { changed, baseIssue })
    const { byStatus } = cache.getQueryData<BucketedIssueList>(key)!
    expect(PAGINATED_CATEGORIES.map((category) => byStatus[category]?.total).join(' ')).toBe(totals)
    expect(staleKeys.length > 0).toBe(stale)
  })
})

it('leaves groups of my issues alone, which only the server can count', () => {
  const groups = { groups: [{ assignee_id: 'ann', total: 3 }] }
  const key = issueKeys.myAssigneeGroups(WS, 'assigned', {})
  cache.setQueryData(key, groups)
  cache.setQueryData(issueKeys.detail(WS, 'a'), makeIssue({ id: 'a', revision: 1 }))
  onIssueUpdated(cache, WS, { id: 'a', status: 'done', revision: 2 }, { statusChanged: true })
  expect(cache.getQueryState(key)).toMatchObject({ data: groups, isInvalidated: true })
  expect(cache.getQueryData(issueKeys.detail(WS, 'a'))).toMatchObject({ status: 'done' })
})

describe('what the server tells out of order', () => {
  const key = issueKeys.detail(WS, 'a')
  const label = { id: 'l', name: 'Label', color: '#112233' }
  const tell = {
    title: (title: string, revision?: number) => onIssueUpdated(cache, WS, { id: 'a', title, revision }),
    labels: (count: number, revision?: number) =>
      onIssueLabelsChanged(
        cache,
        WS,
        'a',
        Array.from({ length: count }, () => label),
        revision,
      ),
    size: (size: number, revision?: number) => onIssueMetadataChanged(cache, WS, 'a', { size }, revision),
  }

  it.each([
    { what: 'an equal revision', held: 5, told: () => tell.title('New', 5), kept: { title: 'Old' }, stale: false },
    { what: 'no revision', held: 5, told: () => tell.title('New'), kept: { title: 'Old' }, stale: true },
    { what: 'no revision anywhere', told: () => tell.title('New'), kept: { title: 'New' }, stale: false },
    {
      what: 'labels from before other labels',
      held: 5,
      told: () => [tell.labels(2, 9), tell.labels(1, 7)],
      kept: { labels: [label, label], revision: 5 },
      stale: true,
    },
    {
      what: 'metadata from before newer labels',
      held: 5,
      told: () => [tell.labels(2, 9), tell.size(1, 7)],
      kept: { labels: [label, label], metadata: { size: 1 } },
      stale: true,
    },
    {
      what: 'a whole copy from before newer labels',
      held: 5,
      told: () => [tell.labels(2, 9), tell.title('New', 8)],
      kept: { title: 'New', revision: 8 },
      stale: true,
    },
    {
      what: 'a whole copy, over a read from before newer labels',
      held: 5,
      told: () => [
        tell.labels(2, 9),
        cache.setQueryData(key, makeIssue({ id: 'a', revision: 6 })),
        tell.title('New', 8),
      ],
      kept: { title: 'New', revision: 8 },
      stale: true,
    },
    { what: 'labels that the copy has', held: 9, told: () => tell.labels(1, 9), kept: { labels: [] }, stale: false },
  ])('$what: keeps the right one, and asks again if that is stale: $stale', ({ held, told, kept, stale }) => {
    cache.setQueryData(key, makeIssue({ id: 'a', title: 'Old', labels: [], revision: held }))
    told()
    expect(cache.getQueryData(key)).toMatchObject(kept)
    expect(cache.getQueryState(key)?.isInvalidated).toBe(stale)
  })
})
