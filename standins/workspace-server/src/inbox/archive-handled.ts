/*
 * Clears an issue from the acting member's inbox after an action, provided that the member's
 * preference for that action is on, and then tells only that member.
 */
import type { AutoArchiveReason } from '@quorvel/core/inbox/auto-archive-notes.ts'
import {
  type AutoArchiveAction,
  notificationPreferenceValue,
  type PreferenceMap,
} from '@quorvel/core/inbox/preferences/preference-table.ts'
import type { Call } from '../engine/call.ts'
import { memberships } from '../engine/people.ts'
import { tell } from '../engine/write.ts'

/** Archives a user's notifications of an issue when the user has dealt with them, if the user has enabled this. */
export function archiveHandled(
  call: Call,
  issueId: string,
  action: AutoArchiveAction,
  reason: AutoArchiveReason,
): void {
  const { store, actor, workspace } = call
  if (actor.type !== 'member') return
  const membership = memberships.list(store, { workspaceId: workspace.id, ownerId: actor.id })[0]
  const preferences = (membership?.notification_preferences ?? {}) as PreferenceMap
  if (notificationPreferenceValue(preferences, action) !== 'on') return
  // Rows that are already archived keep their first archive time. A snooze is cleared along with
  // the move.
  const archived = store.db.run(
    `UPDATE inbox SET archived_at = ?, snoozed_until = NULL WHERE user_id = ? AND issue_id = ? AND archived_at IS NULL`,
    [store.now(), actor.id, issueId],
  )
  // An action that archived nothing sends no event.
  if (archived > 0)
    tell(call, [{ type: 'inbox:batch-archived', payload: { issue_id: issueId, reason }, userIds: [actor.id] }])
}
