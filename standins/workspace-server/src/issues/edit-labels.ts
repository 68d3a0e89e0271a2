/*
 * Reads label ids from requests and stores which labels an issue has, as rows in issue_labels.
 * Every change ends in one event with the full new list.
 */
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Call } from '../engine/call.ts'
import { refuse } from '../engine/refusal.ts'
import { labels } from '../families/labels.ts'
import { touchIssue } from './issue-news.ts'
import { findIssue, type StoredIssue } from './issue.ts'
import { readIds } from './read-issue.ts'
import { labelsOf } from './show.ts'

/**
 * Repeated ids count once. A single id that is unknown or belongs to another workspace refuses the
 * whole list.
 */
export function readLabels(call: Call, input: unknown): string[] {
  const ids = [...new Set(readIds(input))]
  if (ids.some((id) => labels.find(call.store, id)?.workspace_id !== call.workspace.id))
    refuse(422, 'This label does not exist any more.', { code: 'unknown_label' })
  return ids
}

/**
 * Doesn't check the ids, so they should come from readLabels.
 */
export function attachLabels({ store }: Call, issue: StoredIssue, ids: string[]) {
  for (const id of ids)
    store.db.run('INSERT OR IGNORE INTO issue_labels (label_id, issue_id) VALUES (?, ?)', [id, issue.id])
}

export interface LabelOperation {
  add?: string[]
  remove?: string[]
  clear?: boolean
}

/**
 * The order is clear, remove, add. So `clear` with `add` replaces the whole set, and an id in both
 * lists ends up attached.
 */
export function changeLabels(call: Call, reference: string, { add, remove: removed, clear }: LabelOperation) {
  const { store } = call
  return store.commit(() => {
    const issue = findIssue(call, reference)
    if (clear) store.db.run('DELETE FROM issue_labels WHERE issue_id = ?', [issue.id])
    for (const id of readIds(removed))
      store.db.run('DELETE FROM issue_labels WHERE issue_id = ? AND label_id = ?', [issue.id, id])
    attachLabels(call, issue, readLabels(call, add))
    return touchIssue(call, issue, {
      type: 'issue_labels:changed',
      facet: () => ({ labels: labelsOf(call, [issue.id]).get(issue.id) ?? [] }),
      fields: { updated_at: store.now() },
    }) as { labels: Issue['labels']; issue_revision: number }
  })
}
