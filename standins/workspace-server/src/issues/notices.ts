/*
 * Keeps people informed about an issue through its timeline, its subscribers and their inboxes.
 * Each write to the database is followed by an event for the clients, sent with tell. notify
 * narrows a list of users down by actor, membership, sight and preferences, and hands those who
 * remain to putIntoInbox, which itself filters nobody. The subscriber rows have two uses:
 * followers lists the members among them, and isMinorToFollower reads the reason to decide how
 * much a follower gets.
 */
import {
  isMuted,
  notificationPreferenceValue,
  INBOX_NOTIFICATION_GROUPS,
  NOTIFICATION_TYPES,
  type PreferenceMap,
} from '@quorvel/core/inbox/preferences/preference-table.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import type { Call } from '../engine/call.ts'
import { canSee, type Membership, memberships, sightOf } from '../engine/people.ts'
import { tell } from '../engine/write.ts'
import { identifierOf, type StoredIssue } from './issue.ts'
import { isFinished } from './show.ts'

/** Adds an activity to the issue's timeline. */
export function leaveActivity(
  call: Call,
  issue: StoredIssue,
  action: string,
  details: Record<string, unknown> = {},
): void {
  const { store, actor } = call
  const id = store.newId()
  const created_at = store.now()
  store.db.run(
    `INSERT INTO activities (id, workspace_id, issue_id, actor_type, actor_id, action, details, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    [id, call.workspace.id, issue.id, actor.type, actor.id, action, JSON.stringify(details), created_at],
  )
  // Has the same id and time as the stored row, but the details as an object instead of JSON text.
  const entry = { type: 'activity', id, actor_type: actor.type, actor_id: actor.id, action, details, created_at }
  tell(call, [{ type: 'activity:created', payload: { issue_id: issue.id, entry }, projectId: issue.project_id }])
}

export function subscribe(call: Call, issue: StoredIssue, { type, id }: ActorRef, reason: string): void {
  // Other types of actors can't subscribe and are skipped without an error.
  if (type !== 'member' && type !== 'agent') return
  const added = call.store.db.run(
    `INSERT OR IGNORE INTO issue_subscribers (issue_id, user_type, user_id, reason, created_at) VALUES (?, ?, ?, ?, ?)`,
    [issue.id, type, id, reason, call.store.now()],
  )
  const payload = { issue_id: issue.id, user_type: type, user_id: id, reason }
  // If the insert was ignored, no event is sent and the stored row keeps its earlier reason.
  // Someone who subscribed by hand therefore stays a manual follower when another reason comes up
  // later.
  if (added > 0) tell(call, [{ type: 'subscriber:added', payload, projectId: issue.project_id }])
}

export function unsubscribe(call: Call, issue: StoredIssue, { type, id }: ActorRef): void {
  const removed = call.store.db.run(
    'DELETE FROM issue_subscribers WHERE issue_id = ? AND user_type = ? AND user_id = ?',
    [issue.id, type, id],
  )
  const payload = { issue_id: issue.id, user_type: type, user_id: id }
  // Removing someone who isn't subscribed changes no row and sends no event.
  if (removed > 0) tell(call, [{ type: 'subscriber:removed', payload, projectId: issue.project_id }])
}

/**
 * The user id breaks ties between equal times, so that the order is stable.
 */
export const subscribersOf = ({ store }: Pick<Call, 'store'>, issueId: string) =>
  store.db.all<{ user_type: string; user_id: string; reason: string; created_at: string }>(
    'SELECT user_type, user_id, reason, created_at FROM issue_subscribers WHERE issue_id = ? ORDER BY created_at, user_id',
    [issueId],
  )

export interface Notice {
  type: string
  details?: Record<string, unknown>
  body?: string
}

/** Notifies these users, except the one who caused the event and those who can't see the issue. */
export function notify(
  call: Call,
  issue: StoredIssue,
  userIds: Iterable<string>,
  { type, details = {}, body }: Notice,
): void {
  const { store, actor, workspace } = call
  // The set makes sure that a user who is in the list for two reasons gets one notification.
  for (const userId of new Set(userIds)) {
    // Compares the type too, so only a member is skipped as the cause. An agent's action still
    // notifies the people in the list.
    if (actor.type === 'member' && actor.id === userId) continue
    // A user without a membership in this workspace is skipped below. The role and the preferences
    // used by the next checks come from this record.
    const membership = memberships.list(store, { workspaceId: workspace.id, ownerId: userId })[0]
    if (!membership || !canSee(sightOf(store, workspace.id, userId, membership.role), issue.project_id)) continue
    if (hasMuted(membership, type) || isMinorToFollower(call, issue, membership, { type, details })) continue
    putIntoInbox(call, userId, { type, details, title: issue.title, ...(body && { body }) }, issue)
  }
}

/** Muted notifications are not stored at all. */
const hasMuted = ({ notification_preferences }: Membership, type: string): boolean =>
  INBOX_NOTIFICATION_GROUPS.some(
    (group) =>
      NOTIFICATION_TYPES[group].includes(type) && isMuted((notification_preferences ?? {}) as PreferenceMap, group),
  )

/** Followers without a role in the issue only get important notifications, unless they have chosen to get all. */
function isMinorToFollower(call: Call, issue: StoredIssue, membership: Membership, { type, details }: Notice): boolean {
  // Returns true if the notice should be dropped. Only members whose subscription has the reason
  // manual can be affected. Users who are subscribed for another reason, or not at all, get the
  // notice.
  const preferences = (membership.notification_preferences ?? {}) as PreferenceMap
  if (notificationPreferenceValue(preferences, 'others_issues') === 'all') return false
  const isFollower = subscribersOf(call, issue.id).some(
    ({ user_type, user_id, reason }) =>
      user_type === 'member' && user_id === membership.owner_id && reason === 'manual',
  )
  if (!isFollower) return false
  // A status change counts as the end only if the issue is finished and the notice names its
  // present status. A notice about a move to an earlier status stays minor, even if the issue has
  // been finished since.
  const isEnd = type === 'status_changed' && isFinished(issue) && details?.['to'] === issue.status
  return !isEnd && !KEY_UPDATES.has(type)
}
const KEY_UPDATES: ReadonlySet<string> = new Set([
  'issue_assigned',
  'mentioned',
  'review_requested',
  'children_done',
  'blockers_done',
  'agent_blocked',
  'task_failed',
])

/**
 * Stores the notification as unread and tells only this user. It doesn't check mutes, sight or who
 * caused the event, so a caller that needs these checks must go through notify. Without an issue,
 * nothing is snoozed and the event has no issue fields.
 */
export function putIntoInbox(
  call: Call,
  userId: string,
  { type, title, body, details = {} }: Notice & { title: string },
  issue?: StoredIssue,
): void {
  const { store, actor, workspace } = call
  const id = store.newId()
  // New notifications of a snoozed issue are snoozed as well.
  const asleep =
    issue &&
    store.db.get<{ snoozed_until: string; snoozed_at: string }>(
      `SELECT snoozed_until, snoozed_at FROM inbox
       WHERE user_id = ? AND issue_id = ? AND archived_at IS NULL AND snoozed_until > ? LIMIT 1`,
      [userId, issue.id, store.now()],
    )
  store.db.run(
    `INSERT INTO inbox (id, workspace_id, user_id, type, issue_id, actor_type, actor_id, title, body, details, read, snoozed_until, snoozed_at, created_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, 0, ?, ?, ?)`,
    [
      id,
      workspace.id,
      userId,
      type,
      issue?.id ?? null,
      actor.type,
      actor.id,
      title,
      body ?? null,
      JSON.stringify(details),
      asleep?.snoozed_until ?? null,
      asleep?.snoozed_at ?? null,
      store.now(),
    ],
  )
  // The identifier is sent along for display, but only the issue's id is stored.
  const place = issue && { issue_id: issue.id, issue_identifier: identifierOf(call, issue) }
  const payload = { id, workspace_id: workspace.id, type, details, ...place, title, body: body ?? null }
  tell(call, [{ type: 'inbox:new', payload, userIds: [userId] }])
}

/** Returns the users who follow an issue. */
export const followers = (call: Pick<Call, 'store'>, issueId: string): string[] =>
  subscribersOf(call, issueId)
    .filter(({ user_type }) => user_type === 'member')
    .map(({ user_id }) => user_id)
