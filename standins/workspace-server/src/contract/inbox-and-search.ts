/*
 * Moves a single notification through the states of the inbox, then checks the search calls.
 * Another member's mention creates the notification, and `listInbox` stores the list as `inbox`,
 * from which later lines take the id. Each line starts from the state that the previous ones left,
 * so the expected counts depend on the order.
 */
import { EMPTY_INBOX_FILTERS } from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { aList, aNumber, type At, aText, has, includes, line } from './line.ts'

/**
 * The stored response is a list here, while `kept` is typed as a single record, hence the cast. It
 * needs at least one notification.
 */
const item = ({ kept }: At) => (kept('inbox') as unknown as { id: string }[])[0]!.id
/**
 * 86,400,000 ms is 24 hours from the moment the line runs.
 */
const tomorrow = () => new Date(Date.now() + 86_400_000).toISOString()

/**
 * Unsnoozing with `read: true` leaves the item read, so the archive facets expect `unread: 0`.
 * `archiveAllReadInbox` then counts 1, and so does `archiveAllInbox` once the item is back.
 */
export const inboxAndSearch = [
  line(
    'createComment',
    async ({ join, issue, me }) => {
      const { api } = await join('Ana', 'member')
      // The mention has to come from someone else's client.
      await api.createComment(issue.id, `[@Mira](mention://member/${me.id}) look`)
      // The user's own comment must add no notification: the next line expects exactly one.
      return [issue.id, 'I do']
    },
    has({}),
  ),
  line('listInbox', () => [], [has({ type: 'mentioned', read: false, issue_identifier: aText })], 'inbox'),
  line('getInboxUnreadSummary', () => [], [has({ count: 1 })]),
  line('markInboxRead', (at) => [item(at)]),
  line('getInboxUnreadSummary', () => [], []),
  line('markInboxUnread', (at) => [item(at)]),
  line('snoozeInbox', (at) => [item(at), tomorrow()]),
  line('listSnoozedInbox', () => [], [has({ snoozed_until: aText, updates: 0 })]),
  line('unsnoozeInbox', (at) => [item(at), { read: true }]),
  line('archiveInbox', (at) => [item(at)]),
  line('listArchivedInboxPage', () => [EMPTY_INBOX_FILTERS], has({ items: [has({ read: true })] })),
  line('getArchivedInboxFacets', () => [EMPTY_INBOX_FILTERS], has({ types: { mention: 1 }, unread: 0 })),
  line('unarchiveInbox', (at) => [item(at)]),
  line('listInbox', () => [], aList),
  line('markAllInboxRead', () => []),
  line('archiveCompletedInbox', () => [], has({ count: 0 })),
  line('archiveAllReadInbox', () => [], has({ count: 1 })),
  line('unarchiveInboxBatch', (at) => [[item(at)]]),
  line('archiveAllInbox', () => [], has({ count: 1 })),
  line('deleteInbox', (at) => [item(at)]),
  line(
    'updateNotificationPreferences',
    () => [{ comments: 'muted' }],
    has({ preferences: { comments: 'muted' }, auto_archive_prompt: true }),
  ),
  line('resolveAutoArchivePrompt', () => [{}], has({ auto_archive_prompt: false })),
  line('getNotificationPreferences', () => [], has({ preferences: { comments: 'muted' } })),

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
