import type { InboxFilters } from '@quorvel/core/types/inbox.ts'
import { aList, aNumber, has, includes, line } from './line.ts'

const unfiltered: InboxFilters = {
  unreadOnly: false,
  types: [],
  actors: [],
  received: null,
  statuses: [],
  priorities: [],
  agent: null,
  projects: [],
  assignees: [],
  labels: [],
  dueDates: [],
  negated: [],
}

export const inboxAndSearch = [
  line('listInbox', () => [], aList),
  line('listSnoozedInbox', () => [], aList),
  line('getInboxUnreadSummary', () => [], aList),
  line('listArchivedInboxPage', () => [unfiltered], has({ items: [] })),
  line('getArchivedInboxFacets', () => [unfiltered], has({})),
  line('markAllInboxRead', () => []),
  line('getNotificationPreferences', () => [], has({ preferences: has({}) })),

  line(
    'searchIssues',
    ({ issue }) => [{ q: issue.title, include_closed: true }],
    has({ issues: includes({ match_source: 'title' }) }),
  ),
  line('searchProjects', () => [{ q: 'nothing like it' }], has({ projects: [] })),
  line('getSearchIndexManifest', ({ workspace }) => [{ workspaceSlug: workspace.slug }], has({ text_bytes: aNumber })),
  line(
    'getSearchIndexSnapshot',
    ({ workspace }) => [{ workspaceSlug: workspace.slug, afterNumber: 0 }],
    has({ done: true, issues: includes({ number: 1 }) }),
  ),
  line(
    'getSearchIndexChanges',
    ({ workspace }) => [{ workspaceSlug: workspace.slug, cursor: '', limit: 1 }],
    has({ has_more: true }),
  ),
]
