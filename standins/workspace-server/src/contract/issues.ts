/*
 * Checks the issue calls on the two issues that exist from the start and a sub-issue that the
 * table creates. The totals follow from this: lists before `createIssue` expect 2, the table
 * queries after it expect 3. Lines that change state prepare later ones, and the deletions come
 * last because everything before them needs the issues.
 */
import { expect } from 'vitest'
import type { IssueTableQuery } from '@quorvel/core/types/issue-table.ts'
import { aNumber, aText, has, includes, line } from './line.ts'

/**
 * Rows, groups and facets share this query, so all three must report the same total. Without
 * `include_sub_issues` the sub-issue might not be counted in the expected 3.
 */
const query: IssueTableQuery = {
  scope: { kind: 'workspace' },
  filters: { include_sub_issues: true },
  sort: { field: 'title', direction: 'asc' },
}
/**
 * A null cursor asks for the first page. Three issues fit within the limit of 50, so the rows line
 * expects `next_cursor: null`.
 */
const page = { limit: 50, cursor: null }
/**
 * Asks for one flat list: no grouping and no hierarchy, so the sub-issue is a row like the others.
 * `as const` keeps values such as `'none'` as literal types, which the request type needs.
 */
const everything = {
  query,
  group: { kind: 'none' },
  group_key: null,
  hierarchy: { enabled: false },
  parent_id: null,
  page,
} as const

export const issues = [
  line(
    'listIssues',
    () => [{ limit: 50, sort_by: 'title' }],
    has({ issues: includes({ identifier: aText }), total: 2 }),
  ),
  line('listIssues', () => [{ ids: [] }], has({ issues: [], total: 0 })),
  line('listIssues', ({ me }) => [{ created_by_user_id: me.id }], has({ created_by_user_id: aText, total: 2 })),
  line('getIssue', ({ issue }) => [issue.id], has({ reactions: [], blocked_by: [] })),
  line('getIssue', ({ issue }) => [issue.identifier], has({ identifier: aText })),
  line(
    'createIssue',
    ({ issue }) => [{ title: 'A part of it', parent_issue_id: issue.id }],
    has({ title: 'A part of it', properties: {} }),
    'part',
  ),
  line(
    'updateIssue',
    ({ issue }) => [issue.id, { priority: 'low', title_base: issue.title }],
    has({ priority: 'low', revision: aNumber }),
  ),
  line(
    'moveIssue',
    ({ issue, other }) => [issue.id, { status: 'todo', before_id: other.id, after_id: null }],
    has({ status: 'todo' }),
  ),
  line(
    'batchUpdateIssues',
    ({ issue, other }) => [[issue.id, other.id], { priority: 'high' }],
    has({ updated: 2, results: includes({ outcome: 'updated' }) }),
  ),

  line('listChildrenByParents', ({ issue }) => [[issue.id]], has({ issues: includes({ title: 'A part of it' }) })),
  line('listIssueChildren', ({ issue }) => [issue.id], includes({ title: 'A part of it' })),
  line('getChildIssueProgress', () => [], has({ progress: includes({ done: 0, total: 1 }) })),
  line('listIssueDuplicates', ({ issue }) => [issue.id], has({ duplicates: [], duplicate_of: null })),

  line('listIssueTableRows', () => [everything], has({ total: 3, next_cursor: null, query_fingerprint: aText })),
  line(
    'listIssueTableGroups',
    () => [{ query, group: { kind: 'status' }, page }],
    has({ groups: includes({ key: 'status:todo' }), total: 3 }),
  ),
  line(
    'listIssueTableFacets',
    () => [{ query, facets: [{ kind: 'priority' }], include_total: true }],
    has({ total: 3, facets: includes({ kind: 'priority' }) }),
  ),

  line('subscribeToIssue', ({ issue }) => [issue.id]),
  line('listSubscribedIssueIds', () => [], expect.arrayContaining([aText])),
  line('listIssueSubscribers', ({ issue }) => [issue.id], includes({ user_type: 'member', user_id: aText })),
  line('unsubscribeFromIssue', ({ issue }) => [issue.id]),
  line('unsubscribeFromIssueSubtree', ({ issue }) => [issue.id]),
  line('addIssueReaction', ({ issue }) => [issue.id, '🚀'], has({ emoji: '🚀', issue_revision: aNumber })),
  line('removeIssueReaction', ({ issue }) => [issue.id, '🚀']),
  line('markIssueUnread', ({ issue }) => [issue.id]),
  line('listIssueUnread', () => [], includes({ issue_id: aText })),
  line('markIssueRead', ({ issue }) => [issue.id]),

  line('batchDeleteIssues', ({ kept }) => [[kept('part').id]], has({ deleted: 1 })),
  line('deleteIssue', ({ other }) => [other.id]),
]
