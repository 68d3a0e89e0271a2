/*
 * Creates, changes, moves and deletes issues, and keeps what depends on them in step: blocked
 * counts, duplicates, activity, notifications and agent runs. Input is read and checked first,
 * then the row is written, and the follow-up work uses the stored result. Moving an issue only
 * works out a position and then goes through updateIssue, so a change of column has the same
 * effects as any other change of status. Deleting uses updateIssue as well, to release the
 * duplicates. The exported functions run in store.commit, and these calls nest.
 */
import { issueTextName } from '../docs/live-text.ts'
import { adoptText, saveLiveText } from '../docs/shared-texts.ts'
import type { Call } from '../engine/call.ts'
import { readFields, text } from '../engine/fields.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { refuse } from '../engine/refusal.ts'
import { change, insert, remove, tell } from '../engine/write.ts'
import { bindFiles } from '../files/files.ts'
import { cancelRuns } from '../runs/task.ts'
import { blockedCounts, edgesOutOf } from './blockers.ts'
import { notifyMentioned } from './comment-targets.ts'
import { addBlockers, settleBlocked, siblings } from './edit-blockers.ts'
import { attachLabels, readLabels } from './edit-labels.ts'
import { updateNews } from './issue-news.ts'
import { describeHandoff, findHandoff, startOrStopRuns, startRun } from './issue-runs.ts'
import { findIssue, identifierOf, issues, priorities, type StoredIssue } from './issue.ts'
import { leaveActivity, subscribe } from './notices.ts'
import { readProperties } from './properties.ts'
import { type Input, readDuplicate, readIds, readIssue } from './read-issue.ts'
import { announceAssignee, recordChanges } from './record-changes.ts'
import { isFinished, showIssue } from './show.ts'
import { without } from '../engine/without.ts'
import { briefOf, handoffInto } from '../workflows/workflows.ts'

/**
 * Each workspace has its own counter. It starts at 1 and only rises, so the number of a deleted
 * issue isn't given out again.
 */
function nextNumber({ store, workspace }: Call): number {
  const name = `issues:${workspace.id}`
  store.db.run('INSERT INTO counters (name, value) VALUES (?, 1) ON CONFLICT (name) DO UPDATE SET value = value + 1', [
    name,
  ])
  return store.db.get<{ value: number }>('SELECT value FROM counters WHERE name = ?', [name])?.value ?? 1
}

/** Returns the position above all issues with this status. */
const topOf = ({ store, workspace }: Call, status: string): number =>
  (store.db.get<{ position: number | null }>(
    'SELECT min(position) AS position FROM issues WHERE workspace_id = ? AND status = ?',
    [workspace.id, status],
  )?.position ?? 1) - 1

export function createIssue(call: Call, input: Input): StoredIssue {
  const { store, workspace, actor } = call
  return store.commit(() => {
    const { title } = readFields({ title: text(1, 500) }, input, true) as { title: string }
    // The defaults come first, so whatever the input contains replaces them.
    const patch = { status: 'todo', priority: 'none', ...input }
    const read = readIssue(call, patch)
    if (!canSee(sightOfCall(call), read.project_id))
      refuse(422, 'Choose a project: as a guest you see nothing outside of yours.', { code: 'project_required' })
    const status = read.status ?? 'todo'
    const creator = { creator_type: actor.type, creator_id: actor.id }
    // The key itself decides. An input with `assignee_id: null` is a deliberate choice of nobody
    // and prevents the handoff.
    const handoff =
      'assignee_id' in read ? undefined : handoffInto(call, { ...creator, project_id: read.project_id ?? null }, status)
    // The order of the fields matters. Those above `...read` are defaults that the input may
    // replace. Those below it always win, so a request can't set the creator, the blocked count or
    // the duplicate fields through it.
    const issue = insert<StoredIssue>(call, issues, {
      workspace_id: workspace.id,
      number: nextNumber(call),
      description: null,
      assignee_type: handoff?.to.type ?? null,
      assignee_id: handoff?.to.id ?? null,
      project_id: null,
      parent_issue_id: null,
      stage: null,
      start_date: null,
      due_date: null,
      metadata: {},
      status_category: 'unstarted',
      priority: 'none',
      priority_rank: priorities.indexOf('none'),
      ...read,
      title,
      status,
      position: read.position ?? topOf(call, status),
      ...creator,
      requester_id: actor.type === 'member' ? null : call.userId || null,
      properties: readProperties(call, (input['properties'] as Input | undefined) ?? {}),
      duplicate_of_id: null,
      status_before_duplicate: null,
      blocked_count: 0,
      last_activity_at: store.now(),
    })
    // Labels, blockers and files refer to the issue by its id, so they can be linked only after
    // the insert.
    attachLabels(call, issue, readLabels(call, input['label_ids']))
    addBlockers(call, issue, input['blocked_by'])
    bindFiles(call, issue, readIds(input['attachment_ids']))
    // Blockers can be counted only once they are linked. The count is written directly, without
    // another revision, and `created` carries it into the event and the result.
    const count = blockedCounts(store, [issue.id]).get(issue.id) ?? 0
    if (count > 0) store.db.run('UPDATE issues SET blocked_count = ? WHERE id = ?', [count, issue.id])
    const created = { ...issue, blocked_count: count }
    // Sent only now and not by the insert, so that clients see the issue with its labels and its
    // final blocked count.
    tell(call, [{ type: 'issue:created', payload: { issue: showIssue(call, created) }, projectId: issue.project_id }])
    // The new issue may have an earlier stage than its siblings, which then have to wait for it.
    settleBlocked(call, siblings(call, issue.parent_issue_id))
    leaveActivity(call, issue, 'created')
    subscribe(call, issue, actor, 'creator')
    if (issue.assignee_id) announceAssignee(call, issue)
    notifyMentioned(call, issue, { content: issue.description ?? '' })
    // Only the value true prevents the run. Other truthy values don't.
    if (input['suppress_run'] !== true) startRun(call, issue, 'assignment', handoff && briefOf(call, handoff))
    return created
  })
}

export function updateIssue(call: Call, reference: string, input: Input): StoredIssue {
  const { store, workspace } = call
  // First save the edits of other users that are still pending, so that this save is merged with them.
  if (input['description'] !== undefined) saveLiveText(store, issueTextName(findIssue(call, reference).id))
  return store.commit(() => {
    // Read inside the commit, after the pending text was saved, so that the comparisons below use
    // the current description.
    const held = findIssue(call, reference)
    // On fields that both of them set, the duplicate's values win over those from the plain input,
    // for example the status.
    const patch = { ...readIssue(call, input, held), ...readDuplicate(call, held, input) }
    const handoff = findHandoff(call, held, patch, input)
    // The handoff is put into the patch before the write, so the status and the new assignee are
    // saved in one revision.
    if (handoff) Object.assign(patch, { assignee_type: handoff.to.type, assignee_id: handoff.to.id })
    const hasMoreBlockers = addBlockers(call, held, input['blocked_by'])
    bindFiles(call, held, readIds(input['attachment_ids']))
    const removed = readIds(input['remove_blocked_by'])
    for (const id of removed)
      store.db.run('DELETE FROM issue_blockers WHERE issue_id = ? AND blocker_id = ?', [held.id, id])
    // Counts what was asked for, not what was deleted. An id in `remove_blocked_by` that was no
    // blocker still makes this true.
    const blockersChanged = hasMoreBlockers || removed.length > 0

    // The base of the description becomes an expectation only if it differs from the stored text.
    // With a stored null and a base of '', both count as empty and nothing is compared.
    const { expected_revision: revision, title_base: title, description_base: description } = input
    const next = change(call, issues, held.id, {
      workspaceId: workspace.id,
      expected: {
        ...(typeof revision === 'number' && { revision }),
        // The text on which the client's edit is based. A missing description counts as empty.
        ...(typeof title === 'string' && { title }),
        ...(typeof description === 'string' && (held.description ?? '') !== description && { description }),
      },
      always: blockersChanged,
      // If only the blockers change, the patch is empty and the activity date stays. `always` then
      // still makes it a change.
      fields: () => (Object.keys(patch).length > 0 ? { ...patch, last_activity_at: store.now() } : {}),
      show: (current) => showIssue(call, current),
      announce: (stored) =>
        updateNews(stored, held, {
          ...(blockersChanged && { blockers_changed: true }),
          ...(stored.duplicate_of_id !== held.duplicate_of_id && {
            duplicate_of_issue_id: stored.duplicate_of_id,
            prev_duplicate_of_issue_id: held.duplicate_of_id,
          }),
        }),
    })
    // An unchanged revision means that nothing was written. Without this return, an empty save
    // would go on to record activity and start or stop runs.
    if (next.revision === held.revision) return held
    if (next.description !== held.description) {
      // The shared live text has to take over the new description, or it would still hold the old
      // one.
      adoptText(store, issueTextName(held.id))
      notifyMentioned(call, next, { content: next.description ?? '', before: held.description })
    }

    recordChanges(call, next, held, handoff && describeHandoff(call, handoff, input))
    if (
      isFinished(next) !== isFinished(held) ||
      next.stage !== held.stage ||
      next.parent_issue_id !== held.parent_issue_id ||
      blockersChanged
    )
      settleBlocked(call, [
        next.id,
        ...edgesOutOf(store, [next.id]).map(({ issue_id }) => issue_id),
        ...siblings(call, next.parent_issue_id),
        ...(next.parent_issue_id === held.parent_issue_id ? [] : siblings(call, held.parent_issue_id)),
      ])
    startOrStopRuns(call, next, held, input, handoff)
    // Settling the blocked counts can write to this issue again after `next` was returned, so the
    // row is read once more.
    return issues.find(store, next.id) ?? next
  })
}

/** Moves an issue between two neighbours of the target column. Neighbours that were deleted or moved away are ignored. */
export function moveIssue(call: Call, reference: string, input: Input): StoredIssue {
  const { store } = call
  return store.commit(() => {
    const { before_id: before, after_id: after } = input
    // The client's own position is dropped, because only the neighbours decide.
    const rest = without(input, 'before_id', 'after_id', 'position')
    const held = findIssue(call, reference)
    const status = typeof rest['status'] === 'string' ? rest['status'] : held.status
    // Gives undefined for anything that can't serve as a neighbour: no string, an unknown id, an
    // issue of another workspace, or the moved issue itself.
    const neighbour = (id: unknown) => {
      const found = typeof id === 'string' ? issues.find(store, id) : undefined
      return found?.workspace_id === call.workspace.id && found.id !== held.id ? found.position : undefined
    }
    let [above, below] = [neighbour(before), neighbour(after)]
    // If the neighbours have swapped places meanwhile, the position between them is still valid.
    if (above !== undefined && below !== undefined && Math.abs(below - above) < 1e-6) {
      // The gap is too small to be halved much further. Renumbering changes both positions, so
      // they have to be read again.
      renumber(call, status)
      ;[above, below] = [neighbour(before), neighbour(after)]
    }
    // Between 1 and 2 the result is 1.5. With only an upper neighbour at 4 it is 5, and with only
    // a lower one at 1 it is 0. Without neighbours the issue keeps its position in its own column
    // and goes to the top of a new one.
    const position =
      above !== undefined && below !== undefined
        ? (above + below) / 2
        : above !== undefined
          ? above + 1
          : below !== undefined
            ? below - 1
            : status === held.status
              ? held.position
              : topOf(call, status)
    return updateIssue(call, held.id, { ...rest, position })
  })
}

/**
 * Gives the column whole numbers from 1 in its present order, so 0, 0.0000005 and 3 become 1, 2
 * and 3. Equal positions are ordered by id, which keeps the result stable.
 */
function renumber(call: Call, status: string) {
  const rows = call.store.db.all<{ id: string }>(
    'SELECT id FROM issues WHERE workspace_id = ? AND status = ? ORDER BY position, id',
    [call.workspace.id, status],
  )
  for (const [index, { id }] of rows.entries())
    change(call, issues, id, {
      // Keeps updated_at, because these issues were only shifted and not edited.
      fields: ({ updated_at }) => ({ position: index + 1, updated_at }),
      announce: (next, held) => updateNews(next, held),
    })
}

export function deleteIssue(call: Call, reference: string): void {
  const { store, workspace } = call
  store.commit(() => {
    const held = findIssue(call, reference)
    // The issues that wait for this one are noted first, while its links can still be found.
    const waiting = edgesOutOf(store, [held.id]).map(({ issue_id }) => issue_id)
    cancelRuns(call, { issueId: held.id })
    remove(call, issues, held.id, {
      workspaceId: workspace.id,
      announce: () => [{ type: 'issue:deleted', payload: { issue_id: held.id }, projectId: held.project_id }],
    })
    const children = store.db.all<{ id: string }>('SELECT id FROM issues WHERE parent_issue_id = ?', [held.id])
    // Children outlive their parent. Each one is detached and announced by itself.
    for (const { id } of children)
      change(call, issues, id, {
        fields: () => ({ parent_issue_id: null }),
        announce: (next, child) => updateNews(next, child),
      })
    const duplicates = store.db.all<{ id: string }>('SELECT id FROM issues WHERE duplicate_of_id = ?', [held.id])
    for (const { id } of duplicates) {
      // Goes through updateIssue, because clearing the mark also gives the issue back the status
      // it had before.
      const next = updateIssue(call, id, { duplicate_of_issue_id: null })
      leaveActivity(call, next, 'duplicate_unmarked', {
        original_id: held.id,
        original_identifier: identifierOf(call, held),
        reason: 'original_deleted',
        to: next.status,
      })
    }
    // This comes last, because the counts are right only when the issue is gone. It covers those
    // it blocked directly and the siblings that waited for its stage.
    settleBlocked(call, [...waiting, ...siblings(call, held.parent_issue_id)])
  })
}
