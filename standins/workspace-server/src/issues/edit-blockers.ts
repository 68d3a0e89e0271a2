/*
 * Keeps the links between issues that wait for each other, and the number of unfinished blockers
 * stored on each issue. addBlockers writes links but leaves that number alone; settleBlocked
 * brings it up to date afterwards for the ids it is given.
 */
import type { Call } from '../engine/call.ts'
import { refuse } from '../engine/refusal.ts'
import { change } from '../engine/write.ts'
import { blockedCounts, waitsFor } from './blockers.ts'
import { updateNews } from './issue-news.ts'
import { findIssue, issues, type StoredIssue } from './issue.ts'
import { followers, notify } from './notices.ts'
import { readIds } from './read-issue.ts'
import { isFinished } from './show.ts'

/** Updates the stored number of unfinished blockers where it has changed. */
export function settleBlocked(call: Call, ids: string[]) {
  const { store } = call
  const counts = blockedCounts(store, ids)
  // Repeated ids are settled once. An id missing from the counts has no unfinished blockers and
  // counts as 0.
  for (const id of new Set(ids)) {
    const count = counts.get(id) ?? 0
    const held = issues.find(store, id)
    if (!held || held.blocked_count === count) continue
    change(call, issues, id, {
      // Keeps the old updated_at, since the issue itself wasn't edited.
      fields: () => ({ blocked_count: count, updated_at: held.updated_at }),
      announce: (next) => updateNews(next, held, { blockers_changed: true }),
    })
    // Reached only if the number has changed, so going from 1 to 0 tells the followers once.
    if (count === 0 && !isFinished(held)) notify(call, held, followers(call, id), { type: 'blockers_done' })
  }
}

export const siblings = ({ store }: Call, parentId: string | null) =>
  parentId
    ? store.db
        .all<{ id: string }>('SELECT id FROM issues WHERE parent_issue_id = ? AND stage IS NOT NULL', [parentId])
        .map(({ id }) => id)
    : []

export function addBlockers(call: Call, issue: StoredIssue, input: unknown): boolean {
  // Looks up all references before the first insert, so an unknown one is refused before any link
  // is written.
  const ids = readIds(input).map((reference) => findBlocker(call, reference).id)
  for (const id of ids) {
    // Asked anew for each id, after the links before it are in. If B already waits for A, then A
    // can't take B as a blocker.
    if (waitsFor(call.store, id, issue.id))
      refuse(422, 'These issues would wait for each other.', { code: 'blocker_cycle' })
    call.store.db.run('INSERT OR IGNORE INTO issue_blockers (issue_id, blocker_id) VALUES (?, ?)', [issue.id, id])
  }
  // Says whether any blockers were given, not whether a link is new: one that exists already is
  // ignored and still yields true.
  return ids.length > 0
}

function findBlocker(call: Call, reference: string): StoredIssue {
  try {
    return findIssue(call, reference)
  } catch {
    return refuse(422, 'The blocking issue does not exist, or you cannot see it.', { code: 'unknown_blocker' })
  }
}
