import { z } from 'zod'
import type { ActorType } from '../../types/actor.ts'
import type { InboxFilters } from '../../inbox/filters/inbox-filters.ts'
import type {
  InboxItem,
  IssueUnreadMark,
  NotificationPreferenceResponse,
  SnoozedInboxEntry,
} from '../../types/inbox.ts'
import type { Http } from '../http.ts'
import { archivedInboxQuery } from '../../inbox/filters/archived-inbox-query.ts'
import { flag, lenient, maybe, number, record, text, textOrNull, word } from './fields.ts'
import { callsOf, onlySet, orElse, orFail } from './shapes.ts'

const InboxItemSchema: z.ZodType<InboxItem> = record({
  id: z.string(),
  workspace_id: text,
  type: text,
  issue_id: textOrNull,
  actor_type: lenient(word<ActorType>().nullable(), null),
  actor_id: textOrNull,
  read: flag,
  issue_label_ids: maybe(z.array(z.string())),
  created_at: text,
})
const InboxListSchema = z.array(InboxItemSchema)

const SnoozedInboxSchema: z.ZodType<SnoozedInboxEntry[]> = z.array(
  record({ issue_id: z.string(), item_id: z.string(), snoozed_until: z.string(), snoozed_at: text, updates: number }),
)

export const ArchivedInboxPageSchema = record({
  items: InboxListSchema,
  next_cursor: textOrNull,
}).transform(({ items, next_cursor }) => ({ items, nextCursor: next_cursor || null }))

/** The number of archived rows for each filter value. */
const counts = lenient(z.record(z.string(), z.number()), {})
export const ArchivedInboxFacetsSchema = record({
  types: counts,
  actors: counts,
  statuses: counts,
  priorities: counts,
  projects: counts,
  assignees: counts,
  labels: counts,
  unread: number,
})

/** Unread notifications of each of the user's workspaces. */
const InboxUnreadSummarySchema = z.array(record({ workspace_id: z.string(), count: number }))

const IssueUnreadMarkSchema: z.ZodType<IssueUnreadMark> = record({ issue_id: z.string() })
export const IssueUnreadPageSchema = record({ items: z.array(IssueUnreadMarkSchema), next_cursor: textOrNull })

export const NotificationPreferenceResponseSchema: z.ZodType<NotificationPreferenceResponse> = record({
  workspace_id: text,
  preferences: z.record(z.string(), z.string()),
  auto_archive_prompt: flag,
})
const ArchivedCount = orFail(record({ count: number }), 'Invalid archive response')
const preferenceRecord = orElse(NotificationPreferenceResponseSchema, { preferences: {} })

export function inboxEndpoints(http: Http) {
  const { read, send } = callsOf(http)
  return {
    listInbox: () => read('GET /api/inbox', orElse(InboxListSchema, [])),

    /** Sorted by the end of the snooze, soonest first. */
    listSnoozedInbox: () => read('GET /api/inbox/snoozed', orElse(SnoozedInboxSchema, [])),

    getInboxUnreadSummary: () => read('GET /api/inbox/unread-summary', orElse(InboxUnreadSummarySchema, [])),

    /** With `groupId`, returns the page that contains that issue's notifications. */
    listArchivedInboxPage: (
      filters: InboxFilters,
      options: { cursor?: string | null; groupId?: string; signal?: AbortSignal } = {},
    ) =>
      read('GET /api/inbox/archived/page', orFail(ArchivedInboxPageSchema, 'Invalid archived inbox page response'), {
        query: {
          ...archivedInboxQuery(filters),
          limit: 50,
          ...onlySet({ cursor: options.cursor, group_id: options.groupId }),
        },
        signal: options.signal,
      }),

    getArchivedInboxFacets: (filters: InboxFilters, signal?: AbortSignal) =>
      read(
        'GET /api/inbox/archived/facets',
        orFail(ArchivedInboxFacetsSchema, 'Invalid archived inbox facets response'),
        { query: archivedInboxQuery(filters), signal },
      ),

    /** All unread marks of the user, collected from all pages. An issue without one is read. */
    listIssueUnread: async () => {
      const marks: IssueUnreadMark[] = []
      let cursor: string | null = null
      for (;;) {
        const page: z.output<typeof IssueUnreadPageSchema> = await read(
          'GET /api/issues/unread',
          orElse(IssueUnreadPageSchema, { items: [] }),
          { query: onlySet({ cursor }) },
        )
        marks.push(...page.items)
        // Without this check, a server that repeats the cursor would cause an endless loop.
        if (!page.next_cursor || page.next_cursor === cursor) return marks
        cursor = page.next_cursor
      }
    },

    markInboxRead: (id: string) => send('POST /api/inbox/:id/read', { id }),
    markInboxUnread: (id: string) => send('POST /api/inbox/:id/unread', { id }),
    markAllInboxRead: () => send('POST /api/inbox/read-all'),
    archiveInbox: (id: string) => send('POST /api/inbox/:id/archive', { id }),
    unarchiveInbox: (id: string) => send('POST /api/inbox/:id/unarchive', { id }),
    /** Permanently deletes the notification and the others of its issue in the same list, live or archived. */
    deleteInbox: (id: string) => send('DELETE /api/inbox/:id', { id }),
    archiveAllInbox: () => read('POST /api/inbox/archive-all', ArchivedCount),
    archiveAllReadInbox: () => read('POST /api/inbox/archive-all-read', ArchivedCount),
    /** Archives the notifications of issues that are done or closed. */
    archiveCompletedInbox: () => read('POST /api/inbox/archive-completed', ArchivedCount),
    /** Restores what the last archiving of each notification removed. */
    unarchiveInboxBatch: (ids: readonly string[]) => send('POST /api/inbox/unarchive', { body: { ids } }),
    snoozeInbox: (id: string, until: string) => send('POST /api/inbox/:id/snooze', { id, body: { until } }),
    unsnoozeInbox: (id: string, options: { read?: boolean } = {}) =>
      send('POST /api/inbox/:id/unsnooze', { id, body: { read: options.read } }),

    getNotificationPreferences: (workspaceSlug?: string | null) =>
      read('GET /api/notification-preferences', preferenceRecord, { workspaceSlug }),

    /** Send only the changed fields. Returns the whole record. */
    updateNotificationPreferences: (preferences: Record<string, string>, workspaceSlug?: string | null) =>
      read('PATCH /api/notification-preferences', preferenceRecord, { body: { preferences }, workspaceSlug }),

    /** Stores the answer in every workspace that hasn't answered the question yet. */
    resolveAutoArchivePrompt: (preferences: Record<string, string>) =>
      read('POST /api/notification-preferences/auto-archive-prompt', preferenceRecord, { body: { preferences } }),
  }
}
