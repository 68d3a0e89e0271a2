/*
 * Turns what a client sends about an issue into a patch of columns, and refuses what the workspace
 * doesn't allow. Nothing is written here; the caller gets the patch. One path handles ordinary
 * fields and adds the columns derived from them, the other handles the duplicate mark together
 * with the status it changes. The stored issue, where there is one, decides whether a value counts
 * as a change, and some checks run only for changes.
 */
import type { Call } from '../engine/call.ts'
import {
  day,
  type Fields,
  list,
  longText,
  number,
  oneOf,
  optional,
  readFields,
  record,
  text,
  textIn,
} from '../engine/fields.ts'
import { canSee, membershipOf, sightOf, sightOfCall, users } from '../engine/people.ts'
import { refuse } from '../engine/refusal.ts'
import { statusOf } from '../families/statuses.ts'
import { projects } from '../projects/projects.ts'
import { checkStart, takesWork, workerOf } from '../runs/runs.ts'
import { findIssue, issues, priorities, type StoredIssue } from './issue.ts'

export type Input = Record<string, unknown>

const fields: Fields = {
  title: text(1, 500),
  description: optional(longText),
  status: text(1),
  priority: oneOf(...priorities),
  assignee_type: optional(oneOf('member', 'agent', 'squad')),
  assignee_id: optional(text(1)),
  project_id: optional(text(1)),
  parent_issue_id: optional(text(1)),
  stage: optional(number),
  position: number,
  start_date: optional(day),
  due_date: optional(day),
  metadata: record,
}

/** Validates a client's changes to an issue, and adds the changes that follow from them. */
export function readIssue(call: Call, input: Input, held?: StoredIssue): Partial<StoredIssue> {
  const { store, workspace } = call
  const patch: Partial<StoredIssue> = {}
  // An undefined value enters the patch as null, so the checks with "in" below treat the field as
  // sent.
  for (const [field, value] of Object.entries(readFields(fields, input, false))) patch[field] = value ?? null
  // The category is a copy that queries count by, so it has to change together with the status.
  if (patch.status) patch.status_category = statusOf(store, workspace.id, patch.status).category
  // The rank is the position in the list of priorities. Reordering that list would put new ranks
  // at odds with stored ones.
  if (patch.priority) patch.priority_rank = priorities.indexOf(patch.priority)
  if ('assignee_id' in patch || 'assignee_type' in patch) checkAssignee(call, patch, held)
  // An unchanged project isn't checked again, so an issue in an archived project can still be
  // edited when the client sends all its fields.
  if (patch.project_id && patch.project_id !== held?.project_id) {
    const project = projects.find(store, patch.project_id)
    // A project that is hidden from the caller gets the same answer as one that doesn't exist, so
    // the answer doesn't give it away.
    if (project?.workspace_id !== workspace.id || !canSee(sightOfCall(call), project.id))
      refuse(422, 'This project does not exist, or you cannot see it.', { code: 'unknown_project' })
    if (project.archived_at) refuse(422, 'This project is archived.', { code: 'project_archived' })
  }
  // Moving an issue can hide it from the assignee it already has, so the stored values are merged
  // in. This follows checkAssignee, which may have cleared the assignee.
  if ('assignee_id' in patch || 'project_id' in patch) checkSight(call, { ...held, ...patch }, held)
  if (patch.parent_issue_id) {
    const parent = findIssue(call, patch.parent_issue_id)
    patch.parent_issue_id = parent.id
    // A new issue has nothing below it, so only a stored one can close a circle.
    if (held && isUnder(call, parent, held.id))
      refuse(422, 'An issue cannot lie under itself.', { code: 'parent_cycle' })
  }
  // Null and a missing stage pass, while 0 and 1.5 are refused.
  if (patch.stage != null && (!Number.isInteger(patch.stage) || patch.stage < 1))
    refuse(400, 'A stage is a whole number from 1 on.', { code: 'invalid_field', field: 'stage' })
  return patch
}

function checkAssignee(call: Call, patch: Partial<StoredIssue>, held?: StoredIssue) {
  const { assignee_type: type = null, assignee_id: id = null } = patch
  // Without an id both columns are cleared, so a type never stays behind alone. This also means
  // that a type sent without its id removes the assignee.
  if (!id) return Object.assign(patch, { assignee_type: null, assignee_id: null })
  if (!takesWork(call, type, id))
    refuse(422, 'This assignee is not in the workspace any more.', { code: 'unknown_assignee' })
  // Sending the same assignee again gives false here and skips the check for starting a run.
  const worker = id !== held?.assignee_id && workerOf(call, type, id)
  if (worker) checkStart(call, worker.agentId)
  return patch
}

/** Refuses work for somebody who can't see it. Somebody who has left the project keeps the issues there. */
function checkSight({ store, workspace }: Call, next: Partial<StoredIssue>, held?: StoredIssue) {
  const { assignee_type: type, assignee_id: id, project_id: projectId = null } = next
  // Only members are checked for sight. The exception for a kept assignee holds only while the
  // project also stays the same.
  if (type !== 'member' || !id || (id === held?.assignee_id && projectId === held.project_id)) return
  const role = membershipOf(store, workspace.id, id)?.role
  if (!role || canSee(sightOf(store, workspace.id, id, role), projectId)) return
  const name = users.find(store, id)?.name ?? ''
  refuse(
    422,
    projectId
      ? `${name} cannot see this project. Add them to it first.`
      : `${name} is a guest and only sees issues in their projects.`,
    { code: 'assignee_cannot_see' },
  )
}

/**
 * Climbs from the proposed parent to the top, starting with that parent itself. If A lies above B
 * and is to move under B, the walk goes from B to A and finds it. It ends only because stored
 * parents form no circle, which this check maintains.
 */
function isUnder({ store }: Call, issue: StoredIssue, id: string): boolean {
  for (let above: StoredIssue | undefined = issue; above;)
    if (above.id === id) return true
    else above = above.parent_issue_id ? issues.find(store, above.parent_issue_id) : undefined
  return false
}

export const readIds = (input: unknown): string[] =>
  input === undefined ? [] : (readFields({ ids: list(text(1)) }, { ids: input }, true) as { ids: string[] }).ids

/** Marking an issue as duplicate closes it, and removing the mark restores its previous status. */
export function readDuplicate(call: Call, held: StoredIssue, input: Input): Partial<StoredIssue> {
  const reference = input['duplicate_of_issue_id']
  if (reference === undefined) {
    // An issue whose status is changed by hand is no longer a duplicate.
    const isReopened = held.duplicate_of_id && typeof input['status'] === 'string' && input['status'] !== held.status
    return isReopened ? { duplicate_of_id: null, status_before_duplicate: null } : {}
  }
  if (reference === null || reference === '') {
    if (!held.duplicate_of_id) return {}
    const status = statusOf(call.store, call.workspace.id, held.status_before_duplicate ?? 'todo')
    return {
      duplicate_of_id: null,
      status_before_duplicate: null,
      status: status.key,
      status_category: status.category,
    }
  }
  const original = findIssue(call, textIn(input, 'duplicate_of_issue_id'))
  // Covers both short circles: A marked as a duplicate of A, and A of B while B is one of A.
  if (original.id === held.id || original.duplicate_of_id === held.id)
    refuse(422, 'An issue cannot be a duplicate of itself.', { code: 'duplicate_cycle' })
  // Together with the next check this keeps duplicates one level deep. A chain from A over B to C
  // can't arise by extending either end.
  if (original.duplicate_of_id)
    refuse(409, 'That issue is a duplicate itself. Choose its original.', { code: 'duplicate_target_is_duplicate' })
  if (call.store.db.get('SELECT id FROM issues WHERE duplicate_of_id = ?', [held.id]))
    refuse(409, 'Other issues are marked as duplicates of this one.', { code: 'issue_has_duplicates' })
  return {
    duplicate_of_id: original.id,
    status_before_duplicate: held.status_before_duplicate ?? held.status,
    status: 'cancelled',
    status_category: 'closed',
  }
}
