import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import type { UserCall, WorkspaceCall } from '../engine/call.ts'
import type { Row } from '../engine/database.ts'
import { flag, list, optional, readFields, record, text, time } from '../engine/fields.ts'
import { membershipOf, memberships } from '../engine/people.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { inWorkspace, signedIn } from '../engine/routes.ts'
import { change, tell } from '../engine/write.ts'
import { archiveFacets, archivePage } from '../inbox/archive.ts'
import { findIssue } from '../issues/issue.ts'

/** Returns notifications with the issue fields that the inbox shows and filters. */
export function inboxOf({ store, workspace, userId }: WorkspaceCall, condition: string): InboxItem[] {
  const rows = store.db.all(
    `SELECT inbox.*, issues.number, issues.title AS issue_title, issues.status AS issue_status,
       issues.priority AS issue_priority, issues.project_id AS issue_project_id,
       issues.assignee_type AS issue_assignee_type, issues.assignee_id AS issue_assignee_id,
       issues.due_date AS issue_due_date,
       (SELECT json_group_array(label_id) FROM issue_labels WHERE issue_id = issues.id) AS issue_label_ids
     FROM inbox LEFT JOIN issues ON issues.id = inbox.issue_id
     WHERE inbox.workspace_id = ? AND inbox.user_id = ? AND ${condition}
     ORDER BY inbox.created_at DESC, inbox.id DESC LIMIT 2000`,
    [workspace.id, userId],
  )
  return rows.map((row) => show(row, workspace.issue_prefix))
}

function show(row: Row, prefix: string): InboxItem {
  const { user_id, number, archived_at, read, details, issue_label_ids, ...item } = row
  return {
    ...(item as unknown as InboxItem),
    recipient_type: 'member',
    recipient_id: String(user_id),
    read: read === 1,
    archived: archived_at !== null,
    details: JSON.parse(String(details)),
    issue_identifier: number === null || number === undefined ? '' : `${prefix}-${String(number)}`,
    issue_label_ids: JSON.parse(String(issue_label_ids ?? '[]')),
  }
}

const isAwake = `(snoozed_until IS NULL OR snoozed_until <= strftime('%Y-%m-%dT%H:%M:%fZ', 'now'))`
const live = `inbox.archived_at IS NULL AND ${isAwake}`

/** Updates the inbox in the user's other windows. */
const tellReader = (call: WorkspaceCall, issueId?: string | null) =>
  tell(call, [{ type: 'inbox:changed', payload: { ...(issueId && { issue_id: issueId }) }, userIds: [call.userId] }])

/** Changes all notifications of the issue, because the inbox shows them as one row. */
function changeGroup(call: WorkspaceCall, assignment: string, values: (string | null)[], only = 'TRUE') {
  const { store, params, userId } = call
  return store.commit(() => {
    const item = store.db.get<{ id: string; issue_id: string | null }>(
      'SELECT id, issue_id FROM inbox WHERE id = ? AND user_id = ?',
      [params['id'] ?? '', userId],
    )
    if (!item) return gone('notification')
    store.db.run(`UPDATE inbox SET ${assignment} WHERE user_id = ? AND (id = ? OR issue_id = ?) AND ${only}`, [
      ...values,
      userId,
      item.id,
      item.issue_id,
    ])
    tellReader(call, item.issue_id)
    return item
  })
}

/** Returns the snoozed issues, the next to return first, with the number of new notifications for each. */
function snoozedIssues({ store, workspace, userId }: WorkspaceCall): Row[] {
  return store.db.all(
    `SELECT asleep.issue_id, asleep.id AS item_id, asleep.snoozed_until, asleep.snoozed_at,
       issues.title AS issue_title, issues.status AS issue_status, ? || '-' || issues.number AS issue_identifier,
       sum(asleep.created_at > asleep.snoozed_at) AS updates
     FROM inbox AS asleep JOIN issues ON issues.id = asleep.issue_id
     WHERE asleep.workspace_id = ? AND asleep.user_id = ? AND asleep.archived_at IS NULL
       AND asleep.snoozed_until > strftime('%Y-%m-%dT%H:%M:%fZ', 'now')
     GROUP BY asleep.issue_id ORDER BY asleep.snoozed_until, asleep.issue_id`,
    [workspace.issue_prefix, workspace.id, userId],
  )
}

/** Restores the notifications that were archived together with this one. Those archived earlier stay archived. */
const restore = ({ store, userId }: WorkspaceCall, id: string): boolean =>
  store.db.run(
    `UPDATE inbox SET archived_at = NULL WHERE user_id = ? AND archived_at IS NOT NULL AND EXISTS (
       SELECT 1 FROM inbox AS named WHERE named.id = ? AND named.user_id = inbox.user_id
         AND (named.id = inbox.id OR (named.issue_id = inbox.issue_id AND named.archived_at = inbox.archived_at)))`,
    [userId, id],
  ) > 0

/** Returns how many inbox rows were archived. */
function archiveBatch(call: WorkspaceCall, condition: string): { count: number } {
  const { store, workspace, userId } = call
  return store.commit(() => {
    const taken = `workspace_id = ? AND user_id = ? AND ${live} AND ${condition}`
    const { count } = store.db.get<{ count: number }>(
      `SELECT count(DISTINCT coalesce(issue_id, id)) AS count FROM inbox WHERE ${taken}`,
      [workspace.id, userId],
    ) ?? { count: 0 }
    store.db.run(`UPDATE inbox SET archived_at = ? WHERE ${taken}`, [store.now(), workspace.id, userId])
    tellReader(call)
    return { count }
  })
}

const longestSnooze = 366 * 24 * 60 * 60 * 1000

const preferencesOf = ({
  workspace_id,
  notification_preferences,
  asked_auto_archive,
}: {
  workspace_id: string
  [field: string]: unknown
}) => ({
  workspace_id,
  preferences: notification_preferences ?? {},
  auto_archive_prompt: asked_auto_archive !== true,
})

function setPreferences(call: WorkspaceCall, patch: Record<string, unknown>) {
  const held = membershipOf(call.store, call.workspace.id, call.userId)
  return preferencesOf(
    change(call, memberships, held?.id ?? '', {
      fields: (stored) => ({
        notification_preferences: { ...(stored['notification_preferences'] as object | undefined), ...patch },
      }),
    }),
  )
}

const preferencesIn = (call: WorkspaceCall) =>
  readFields({ preferences: record }, call.body, true)['preferences'] as Record<string, unknown>

export const inboxRoutes = [
  inWorkspace('GET /api/inbox', (call) => inboxOf(call, live)),
  inWorkspace('GET /api/inbox/snoozed', snoozedIssues),
  signedIn('GET /api/inbox/unread-summary', ({ store, user }: UserCall) =>
    store.db.all(
      `SELECT workspace_id, count(DISTINCT coalesce(issue_id, id)) AS count FROM inbox
       WHERE user_id = ? AND read = 0 AND ${live} GROUP BY workspace_id`,
      [user.id],
    ),
  ),
  inWorkspace('GET /api/inbox/archived/page', (call) =>
    archivePage(inboxOf(call, 'inbox.archived_at IS NOT NULL'), call.query),
  ),
  inWorkspace('GET /api/inbox/archived/facets', (call) =>
    archiveFacets(inboxOf(call, 'inbox.archived_at IS NOT NULL'), call.query),
  ),

  inWorkspace('POST /api/inbox/:id/read', (call) => void changeGroup(call, 'read = 1', [])),
  inWorkspace('POST /api/inbox/:id/unread', (call) =>
    call.store.commit(() => {
      const changed = call.store.db.run('UPDATE inbox SET read = 0 WHERE id = ? AND user_id = ?', [
        call.params['id'] ?? '',
        call.userId,
      ])
      if (changed === 0) gone('notification')
      tellReader(call)
    }),
  ),
  inWorkspace('POST /api/inbox/read-all', (call) =>
    call.store.commit(() => {
      const { store, workspace, userId } = call
      store.db.run(`UPDATE inbox SET read = 1 WHERE workspace_id = ? AND user_id = ? AND ${live}`, [
        workspace.id,
        userId,
      ])
      tellReader(call)
    }),
  ),
  inWorkspace('POST /api/inbox/:id/archive', (call) =>
    call.store.commit(() => {
      const { issue_id } = changeGroup(
        call,
        'archived_at = ?, snoozed_until = NULL',
        [call.store.now()],
        'archived_at IS NULL',
      )
      tell(call, [{ type: 'inbox:batch-archived', payload: { issue_id, reason: 'user' }, userIds: [call.userId] }])
    }),
  ),
  inWorkspace('POST /api/inbox/:id/unarchive', (call) =>
    call.store.commit(() => {
      if (!restore(call, call.params['id'] ?? '')) gone('notification')
      tellReader(call)
    }),
  ),
  inWorkspace('POST /api/inbox/unarchive', (call) =>
    call.store.commit(() => {
      const { ids } = readFields({ ids: list(text(1)) }, call.body, true) as { ids: string[] }
      for (const id of ids) restore(call, id)
      tellReader(call)
    }),
  ),
  inWorkspace('POST /api/inbox/archive-all', (call) => archiveBatch(call, 'TRUE')),
  inWorkspace('POST /api/inbox/archive-all-read', (call) => archiveBatch(call, 'read = 1')),
  inWorkspace('POST /api/inbox/archive-completed', (call) =>
    archiveBatch(call, `issue_id IN (SELECT id FROM issues WHERE status_category IN ('done', 'closed'))`),
  ),
  inWorkspace('DELETE /api/inbox/:id', (call) =>
    call.store.commit(() => {
      const { store, params, userId } = call
      const deleted = store.db.run(
        `DELETE FROM inbox WHERE user_id = ? AND EXISTS (SELECT 1 FROM inbox AS named WHERE named.id = ?
           AND named.user_id = inbox.user_id AND (named.id = inbox.id OR named.issue_id = inbox.issue_id)
           AND (named.archived_at IS NULL) = (inbox.archived_at IS NULL))`,
        [userId, params['id'] ?? ''],
      )
      if (deleted === 0) gone('notification')
      tellReader(call)
    }),
  ),
  inWorkspace('POST /api/inbox/:id/snooze', (call) => {
    const until = Date.parse(readFields({ until: time }, call.body, true)['until'] as string)
    const now = Date.parse(call.store.now())
    if (until <= now || until > now + longestSnooze)
      refuse(400, 'Choose a time within the next year.', { code: 'invalid_snooze' })
    call.store.commit(() => {
      // Changing the time keeps `snoozed_at`, so that updates are still counted from the first snooze.
      const { id } = changeGroup(
        call,
        `snoozed_at = CASE WHEN ${isAwake} THEN ? ELSE snoozed_at END, snoozed_until = ?`,
        [call.store.now(), new Date(until).toISOString()],
        'archived_at IS NULL',
      )
      // Mark one notification as unread, so that the issue is highlighted when it returns.
      call.store.db.run('UPDATE inbox SET read = 0 WHERE id = ?', [id])
    })
  }),
  inWorkspace('POST /api/inbox/:id/unsnooze', (call) => {
    const { read } = readFields({ read: optional(flag) }, call.body, false)
    changeGroup(call, read === true ? 'snoozed_until = NULL, read = 1' : 'snoozed_until = NULL', [])
  }),

  inWorkspace('GET /api/notification-preferences', (call) =>
    preferencesOf(membershipOf(call.store, call.workspace.id, call.userId) ?? { workspace_id: call.workspace.id }),
  ),
  inWorkspace('PATCH /api/notification-preferences', (call) => setPreferences(call, preferencesIn(call))),
  inWorkspace('POST /api/notification-preferences/auto-archive-prompt', (call) => {
    const patch = preferencesIn(call)
    return call.store.commit(() => {
      const open = memberships
        .list(call.store, { ownerId: call.userId })
        .filter((membership) => membership['asked_auto_archive'] !== true)
      for (const { id } of open)
        change(call, memberships, id, {
          fields: (stored) => ({
            asked_auto_archive: true,
            notification_preferences: { ...(stored['notification_preferences'] as object | undefined), ...patch },
          }),
        })
      return preferencesOf(
        membershipOf(call.store, call.workspace.id, call.userId) ?? { workspace_id: call.workspace.id },
      )
    })
  }),

  inWorkspace('GET /api/issues/unread', ({ store, workspace, userId, query }) => {
    const items = store.db.all(
      `SELECT issue_id, outcome, agent_id, task_id, comment_id, issue_unread.created_at FROM issue_unread
       JOIN issues ON issues.id = issue_id WHERE user_id = ? AND workspace_id = ? AND issue_id > ?
       ORDER BY issue_id LIMIT 500`,
      [userId, workspace.id, query.get('cursor') ?? ''],
    )
    return { items, next_cursor: items.length === 500 ? (items.at(-1)?.['issue_id'] ?? null) : null }
  }),
  inWorkspace('POST /api/issues/:id/read', (call) => markUnread(call, false)),
  inWorkspace('POST /api/issues/:id/unread', (call) => markUnread(call, true)),
]

function markUnread(call: WorkspaceCall, unread: boolean) {
  const { store, userId } = call
  const issue = findIssue(call, call.params['id'] ?? '')
  store.commit(() => {
    const changed = unread
      ? store.db.run(
          `INSERT OR IGNORE INTO issue_unread (user_id, issue_id, outcome, created_at) VALUES (?, ?, 'manual', ?)`,
          [userId, issue.id, store.now()],
        )
      : store.db.run('DELETE FROM issue_unread WHERE user_id = ? AND issue_id = ?', [userId, issue.id])
    if (changed > 0)
      tell(call, [{ type: 'issue_unread:changed', payload: { issue_id: issue.id, unread }, userIds: [userId] }])
  })
}
