/*
 * Compares an issue before and after a change, and leaves activities, notifies people and archives
 * inbox entries for the fields that differ. It expects the new values to be stored already,
 * because the check for open siblings counts rows in the table. A changed duplicate mark is
 * recorded on both issues involved. When a change finishes the last open child, the followers of
 * the parent hear about it.
 */
import type { Call } from '../engine/call.ts'
import { archiveHandled } from '../inbox/archive-handled.ts'
import { identifierOf, issues, type StoredIssue } from './issue.ts'
import { followers, leaveActivity, notify, subscribe } from './notices.ts'
import { isFinished } from './show.ts'

/**
 * Agents and squads are subscribed like members, but only a member gets a notification.
 */
export function announceAssignee(call: Call, issue: StoredIssue) {
  const { assignee_type: type, assignee_id: id } = issue
  if (!type || !id) return
  subscribe(call, issue, { type, id }, 'assignee')
  if (type === 'member') notify(call, issue, [id], { type: 'issue_assigned', details: newAssignee(issue) })
}

const newAssignee = ({ assignee_type, assignee_id }: StoredIssue) => ({
  new_assignee_type: assignee_type,
  new_assignee_id: assignee_id,
})

/** Adds the activities for a changed issue and notifies users. */
export function recordChanges(call: Call, next: StoredIssue, held: StoredIssue, handoff: Record<string, unknown> = {}) {
  // Read before the new assignee is subscribed further down, so a first-time follower isn't also
  // told about the other changes made at the same time.
  const watchers = followers(call, next.id)
  const { duplicate_of_id: original } = next
  // Marking a duplicate changes the status too. Its own activity takes the place of the status
  // activity, while followers are still notified of the new status below.
  if (original !== held.duplicate_of_id) recordDuplicate(call, next, held)
  else if (next.status !== held.status)
    leaveActivity(call, next, 'status_changed', { from: held.status, to: next.status, ...handoff })
  if (next.status !== held.status)
    notify(call, next, watchers, { type: 'status_changed', details: { from: held.status, to: next.status } })
  if (next.status !== held.status) {
    // Only the step from open to finished counts as completion. Going from one finished status to
    // another is an ordinary change of status.
    const isDone = isFinished(next) && !isFinished(held)
    if (isDone) archiveHandled(call, next.id, 'auto_archive_completed', 'issue_status_terminal')
    else archiveHandled(call, next.id, 'auto_archive_status_changed', 'actor_acted')
  }
  if (next.priority !== held.priority) {
    leaveActivity(call, next, 'priority_changed', { from: held.priority, to: next.priority })
    notify(call, next, watchers, { type: 'priority_changed', details: { from: held.priority, to: next.priority } })
  }
  if (next.assignee_id !== held.assignee_id) {
    // A side without an assignee is left out, so a first assignment has only the to fields and a
    // removal only the from fields.
    leaveActivity(call, next, 'assignee_changed', {
      ...(held.assignee_id && { from_type: held.assignee_type, from_id: held.assignee_id }),
      ...(next.assignee_id && { to_type: next.assignee_type, to_id: next.assignee_id }),
    })
    // The previous member is told directly, whether or not they follow the issue, and learns the
    // successor if there is one.
    if (held.assignee_type === 'member' && held.assignee_id)
      notify(
        call,
        next,
        [held.assignee_id],
        next.assignee_id ? { type: 'assignee_changed', details: newAssignee(next) } : { type: 'unassigned' },
      )
    announceAssignee(call, next)
    archiveHandled(call, next.id, 'auto_archive_assigned', 'actor_acted')
  }
  for (const field of ['start_date', 'due_date'] as const)
    if (next[field] !== held[field]) {
      // A date set for the first time gives only to, and a cleared date gives only from.
      const details = { ...(held[field] && { from: held[field] }), ...(next[field] && { to: next[field] }) }
      leaveActivity(call, next, `${field}_changed`, details)
      notify(call, next, watchers, { type: `${field}_changed`, details })
    }
  if (next.title !== held.title) leaveActivity(call, next, 'title_changed', { from: held.title, to: next.title })
  if (next.description !== held.description && !isStillDescribing(call, next.id))
    leaveActivity(call, next, 'description_updated')
  if (isFinished(next) && !isFinished(held) && next.parent_issue_id) celebrateChildren(call, next.parent_issue_id)
}

/** The description is saved every second while somebody types. All of these saves are one activity. */
function isStillDescribing({ store, actor }: Call, issueId: string): boolean {
  // Reads the latest activity of any kind, so a change of priority in between starts a new
  // description activity. The rowid decides between activities with the same time.
  const last = store.db.get<{ actor_id: string; action: string; created_at: string }>(
    'SELECT actor_id, action, created_at FROM activities WHERE issue_id = ? ORDER BY created_at DESC, rowid DESC LIMIT 1',
    [issueId],
  )
  // The ten minutes run from the recorded activity, because saves that are skipped leave no trace.
  // Somebody who types for longer gets another activity after that.
  const isRecent = last !== undefined && Date.parse(store.now()) - Date.parse(last.created_at) < 10 * 60_000
  return isRecent && last.action === 'description_updated' && last.actor_id === actor.id
}

function recordDuplicate(call: Call, next: StoredIssue, held: StoredIssue) {
  const name = (issue: StoredIssue) => identifierOf(call, issue)
  const one = { duplicate_id: next.id, duplicate_identifier: name(next) }
  // Changing the original from one issue to another fills both before and after, so the removal is
  // recorded first and then the new mark. An original that can't be found is passed over.
  const before = held.duplicate_of_id ? issues.find(call.store, held.duplicate_of_id) : undefined
  const after = next.duplicate_of_id ? issues.find(call.store, next.duplicate_of_id) : undefined
  if (before) {
    const details = { original_id: before.id, original_identifier: name(before), to: next.status }
    leaveActivity(call, next, 'duplicate_unmarked', details)
    leaveActivity(call, before, 'duplicate_removed', one)
  }
  if (after) {
    leaveActivity(call, next, 'duplicate_marked', { original_id: after.id, original_identifier: name(after) })
    leaveActivity(call, after, 'duplicate_added', one)
  }
}

function celebrateChildren(call: Call, parentId: string) {
  const { store } = call
  // Cancelled children don't count as open, since their category is 'closed'. With two children
  // done and one in review, open is 1 and nothing is sent. The fallback of 1 also keeps it silent.
  const { open } = store.db.get<{ open: number }>(
    `SELECT count(*) AS open FROM issues WHERE parent_issue_id = ? AND status_category NOT IN ('done', 'closed')`,
    [parentId],
  ) ?? { open: 1 }
  const parent = issues.find(store, parentId)
  // A parent that is already finished needs no hint that its children are done.
  if (open === 0 && parent && !isFinished(parent))
    notify(call, parent, followers(call, parentId), { type: 'children_done' })
}
