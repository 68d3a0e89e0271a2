import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Call } from '../engine/call.ts'
import { day, type Fields, list, number, oneOf, optional, readFields, record, text, textIn } from '../engine/fields.ts'
import { canSee, membershipOf, sightOfCall } from '../engine/people.ts'
import { refuse } from '../engine/refusal.ts'
import { change, insert, type News, remove, tell } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { labels } from '../families/labels.ts'
import { projects } from '../families/projects.ts'
import { squads } from '../families/squads.ts'
import { statusOf } from '../families/statuses.ts'
import { bindFiles } from '../files/files.ts'
import { cancelRuns, checkStart, queueRun, workerOf } from '../runs/runs.ts'
import { blockedCounts, edgesOutOf, waitsFor } from './blockers.ts'
import { findIssue, identifierOf, issues, priorities, type StoredIssue } from './issue.ts'
import { followers, leaveActivity, notify, subscribe } from './notices.ts'
import { readProperties } from './properties.ts'
import { isFinished, labelsOf, showIssue } from './show.ts'
import { without } from '../engine/without.ts'
import { ringSystemRules } from '../wakeups/system-rules.ts'
import { briefOf, type Handoff, handoffInto } from '../workflows/workflows.ts'

type Input = Record<string, unknown>

const fields: Fields = {
  title: text(1, 500),
  description: optional(text()),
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

/** What the client asks for, with everything that follows from it, and checked against what the workspace has. */
function readIssue(call: Call, input: Input, held?: StoredIssue): Partial<StoredIssue> {
  const { store, workspace } = call
  const patch: Partial<StoredIssue> = {}
  for (const [field, value] of Object.entries(readFields(fields, input, false))) patch[field] = value ?? null
  if (patch.status) patch.status_category = statusOf(store, workspace.id, patch.status).category
  if (patch.priority) patch.priority_rank = priorities.indexOf(patch.priority)
  if ('assignee_id' in patch || 'assignee_type' in patch) checkAssignee(call, patch, held)
  if (patch.project_id && patch.project_id !== held?.project_id) {
    const project = projects.find(store, patch.project_id)
    if (project?.workspace_id !== workspace.id || !canSee(sightOfCall(call), project.id))
      refuse(422, 'This project does not exist, or you cannot see it.', { code: 'unknown_project' })
    if (project.archived_at) refuse(422, 'This project is archived.', { code: 'project_archived' })
  }
  if (patch.parent_issue_id) {
    const parent = findIssue(call, patch.parent_issue_id)
    patch.parent_issue_id = parent.id
    if (held && isUnder(call, parent, held.id))
      refuse(422, 'An issue cannot lie under itself.', { code: 'parent_cycle' })
  }
  if (patch.stage != null && (!Number.isInteger(patch.stage) || patch.stage < 1))
    refuse(400, 'A stage is a whole number from 1 on.', { code: 'invalid_field', field: 'stage' })
  return patch
}

function checkAssignee(call: Call, patch: Partial<StoredIssue>, held?: StoredIssue) {
  const { store, workspace } = call
  const { assignee_type: type = null, assignee_id: id = null } = patch
  if (!id) return Object.assign(patch, { assignee_type: null, assignee_id: null })
  const isThere =
    type === 'member'
      ? membershipOf(store, workspace.id, id)
      : [type === 'squad' ? squads.find(store, id) : agents.find(store, id)].some(
          (found) => found?.workspace_id === workspace.id && !found.archived_at,
        )
  if (!isThere) refuse(422, 'This assignee is not in the workspace any more.', { code: 'unknown_assignee' })
  const worker = id !== held?.assignee_id && workerOf(call, type, id)
  if (worker) checkStart(call, worker.agentId)
  return patch
}

function isUnder({ store }: Call, issue: StoredIssue, id: string): boolean {
  for (let above: StoredIssue | undefined = issue; above;)
    if (above.id === id) return true
    else above = above.parent_issue_id ? issues.find(store, above.parent_issue_id) : undefined
  return false
}

const internal = new Set(['priority_rank', 'status_before_duplicate', 'duplicate_of_id'])

/** Every changed field, and always the status, so that each list can file the issue again without asking. */
function updateNews(next: StoredIssue, held: StoredIssue, more: Record<string, unknown> = {}): News[] {
  const issue: Record<string, unknown> = { id: next.id }
  for (const [field, value] of Object.entries(next))
    if (!internal.has(field) && value !== held[field]) issue[field] = value
  const { revision, updated_at, status, status_category } = next
  Object.assign(issue, { revision, updated_at, status, status_category })
  const flags = {
    status_changed: next.status !== held.status,
    parent_changed: next.parent_issue_id !== held.parent_issue_id,
    stage_changed: next.stage !== held.stage,
    title_changed: next.title !== held.title,
    assignee_changed: next.assignee_id !== held.assignee_id,
    project_changed: next.project_id !== held.project_id,
  }
  const payload = { issue, ...Object.fromEntries(Object.entries(flags).filter(([, on]) => on)), ...more }
  const news: News[] = [{ type: 'issue:updated', payload, projectId: next.project_id }]
  if (flags.project_changed)
    news.push({
      type: 'issue:deleted',
      payload: { issue_id: next.id },
      projectId: held.project_id,
      hiddenInProjectId: next.project_id,
    })
  return news
}

/** Writes issues whose number of unfinished blockers is no longer the stored one. */
function settleBlocked(call: Call, ids: string[]) {
  const { store } = call
  const counts = blockedCounts(store, ids)
  for (const id of new Set(ids)) {
    const count = counts.get(id) ?? 0
    const held = issues.find(store, id)
    if (!held || held.blocked_count === count) continue
    change(call, issues, id, {
      fields: () => ({ blocked_count: count, updated_at: held.updated_at }),
      announce: (next) => updateNews(next, held, { blockers_changed: true }),
    })
    if (count === 0 && !isFinished(held)) notify(call, held, followers(call, id), { type: 'blockers_done' })
  }
}

const siblings = ({ store }: Call, parentId: string | null) =>
  parentId
    ? store.db
        .all<{ id: string }>('SELECT id FROM issues WHERE parent_issue_id = ? AND stage IS NOT NULL', [parentId])
        .map(({ id }) => id)
    : []

export const canStart = ({ status, status_category }: Pick<StoredIssue, 'status' | 'status_category'>): boolean =>
  status !== 'backlog' && status_category !== 'done' && status_category !== 'closed'

export function nextNumber({ store, workspace }: Call): number {
  const name = `issues:${workspace.id}`
  store.db.run('INSERT INTO counters (name, value) VALUES (?, 1) ON CONFLICT (name) DO UPDATE SET value = value + 1', [
    name,
  ])
  return store.db.get<{ value: number }>('SELECT value FROM counters WHERE name = ?', [name])?.value ?? 1
}

/** Above everything that has this status. */
const topOf = ({ store, workspace }: Call, status: string): number =>
  (store.db.get<{ position: number | null }>(
    'SELECT min(position) AS position FROM issues WHERE workspace_id = ? AND status = ?',
    [workspace.id, status],
  )?.position ?? 1) - 1

export function createIssue(call: Call, input: Input): StoredIssue {
  const { store, workspace, actor } = call
  return store.commit(() => {
    const { title } = readFields({ title: text(1, 500) }, input, true) as { title: string }
    const patch = { status: 'todo', priority: 'none', ...input }
    const read = readIssue(call, patch)
    if (!canSee(sightOfCall(call), read.project_id))
      refuse(422, 'Choose a project: as a guest you see nothing outside of yours.', { code: 'project_required' })
    const status = read.status ?? 'todo'
    const issue = insert<StoredIssue>(call, issues, {
      workspace_id: workspace.id,
      number: nextNumber(call),
      description: null,
      assignee_type: null,
      assignee_id: null,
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
      creator_type: actor.type,
      creator_id: actor.id,
      requester_id: actor.type === 'member' ? null : call.userId || null,
      properties: readProperties(call, (input['properties'] as Input | undefined) ?? {}),
      duplicate_of_id: null,
      status_before_duplicate: null,
      blocked_count: 0,
      last_activity_at: store.now(),
    })
    attachLabels(call, issue, readLabels(call, input['label_ids']))
    addBlockers(call, issue, input['blocked_by'])
    bindFiles(call, issue, readIds(input['attachment_ids']))
    const count = blockedCounts(store, [issue.id]).get(issue.id) ?? 0
    if (count > 0) store.db.run('UPDATE issues SET blocked_count = ? WHERE id = ?', [count, issue.id])
    const created = { ...issue, blocked_count: count }
    tell(call, [{ type: 'issue:created', payload: { issue: showIssue(call, created) }, projectId: issue.project_id }])
    settleBlocked(call, siblings(call, issue.parent_issue_id))
    leaveActivity(call, issue, 'created')
    subscribe(call, issue, actor, 'creator')
    if (issue.assignee_id) announceAssignee(call, issue)
    if (input['suppress_run'] !== true) startRun(call, issue, 'assignment')
    return created
  })
}

function announceAssignee(call: Call, issue: StoredIssue) {
  const { assignee_type: type, assignee_id: id } = issue
  if (!type || !id) return
  subscribe(call, issue, { type, id }, 'assignee')
  const details = { new_assignee_type: type, new_assignee_id: id }
  if (type === 'member') notify(call, issue, [id], { type: 'issue_assigned', details })
}

function startRun(call: Call, issue: StoredIssue, source: 'assignment' | 'status', brief?: string) {
  const worker = canStart(issue) && workerOf(call, issue.assignee_type, issue.assignee_id)
  if (worker)
    queueRun(call, {
      agentId: worker.agentId,
      issue,
      source,
      ...(brief && { trigger_summary: brief }),
      ...(worker.squadId && { squad_id: worker.squadId, is_leader_task: true }),
    })
}

const readIds = (input: unknown): string[] =>
  input === undefined ? [] : (readFields({ ids: list(text(1)) }, { ids: input }, true) as { ids: string[] }).ids

function readLabels(call: Call, input: unknown): string[] {
  const ids = [...new Set(readIds(input))]
  if (ids.some((id) => labels.find(call.store, id)?.workspace_id !== call.workspace.id))
    refuse(422, 'This label does not exist any more.', { code: 'unknown_label' })
  return ids
}

function attachLabels({ store }: Call, issue: StoredIssue, ids: string[]) {
  for (const id of ids)
    store.db.run('INSERT OR IGNORE INTO issue_labels (label_id, issue_id) VALUES (?, ?)', [id, issue.id])
}

function addBlockers(call: Call, issue: StoredIssue, input: unknown): boolean {
  const ids = readIds(input).map((reference) => findBlocker(call, reference).id)
  for (const id of ids) {
    if (waitsFor(call.store, id, issue.id))
      refuse(422, 'These issues would wait for each other.', { code: 'blocker_cycle' })
    call.store.db.run('INSERT OR IGNORE INTO issue_blockers (issue_id, blocker_id) VALUES (?, ?)', [issue.id, id])
  }
  return ids.length > 0
}

function findBlocker(call: Call, reference: string): StoredIssue {
  try {
    return findIssue(call, reference)
  } catch {
    return refuse(422, 'The blocking issue does not exist, or you cannot see it.', { code: 'unknown_blocker' })
  }
}

/** Marks and unmarks duplicates: a marked issue is cancelled, an unmarked one gets back what it was. */
function readDuplicate(call: Call, held: StoredIssue, input: Input): Partial<StoredIssue> {
  const reference = input['duplicate_of_issue_id']
  if (reference === undefined) {
    // Taken up again by hand, it is a duplicate no longer.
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
  if (original.id === held.id || original.duplicate_of_id === held.id)
    refuse(422, 'An issue cannot be a duplicate of itself.', { code: 'duplicate_cycle' })
  return {
    duplicate_of_id: original.id,
    status_before_duplicate: held.status_before_duplicate ?? held.status,
    status: 'cancelled',
    status_category: 'closed',
  }
}

export function updateIssue(call: Call, reference: string, input: Input): StoredIssue {
  const { store, workspace } = call
  return store.commit(() => {
    const held = findIssue(call, reference)
    const patch = { ...readIssue(call, input, held), ...readDuplicate(call, held, input) }
    const handoff = findHandoff(call, held, patch, input)
    if (handoff) Object.assign(patch, { assignee_type: handoff.to.type, assignee_id: handoff.to.id })
    const hasMoreBlockers = addBlockers(call, held, input['blocked_by'])
    bindFiles(call, held, readIds(input['attachment_ids']))
    const removed = readIds(input['remove_blocked_by'])
    for (const id of removed)
      store.db.run('DELETE FROM issue_blockers WHERE issue_id = ? AND blocker_id = ?', [held.id, id])
    const blockersChanged = hasMoreBlockers || removed.length > 0

    const { expected_revision: revision, title_base: title, description_base: description } = input
    const next = change(call, issues, held.id, {
      workspaceId: workspace.id,
      expected: {
        ...(typeof revision === 'number' && { revision }),
        // What the caller's text started from. Nobody stored anything yet reads as empty.
        ...(typeof title === 'string' && { title }),
        ...(typeof description === 'string' && (held.description ?? '') !== description && { description }),
      },
      always: blockersChanged,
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
    if (next.revision === held.revision) return held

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
    steerRuns(call, next, held, input, handoff)
    return issues.find(store, next.id) ?? next
  })
}

/** A column can have somebody of its own. Whoever is named with the move itself comes first. */
function findHandoff(call: Call, held: StoredIssue, patch: Partial<StoredIssue>, input: Input): Handoff | undefined {
  const entersColumn = patch.status !== undefined && patch.status !== held.status
  const entersProject = input['enter_workflow_step'] === true && patch.project_id !== undefined
  if ((!entersColumn && !entersProject) || 'assignee_id' in patch || input['keeps_assignee'] === true) return undefined
  return handoffInto(call, held, patch.status ?? held.status, patch.project_id)
}

const describeHandoff = (call: Call, handoff: Handoff, input: Input) => ({
  handoff_to_type: handoff.to.type,
  handoff_to_id: handoff.to.id,
  handoff_note: briefOf(call, handoff),
  handoff_run: String(handoff.to.type !== 'member' && input['suppress_run'] !== true),
})

/** What people see in the timeline, and hear of. */
function recordChanges(call: Call, next: StoredIssue, held: StoredIssue, handoff: Record<string, unknown> = {}) {
  const watchers = followers(call, next.id)
  const { duplicate_of_id: original } = next
  if (original !== held.duplicate_of_id) recordDuplicate(call, next, held)
  else if (next.status !== held.status)
    leaveActivity(call, next, 'status_changed', { from: held.status, to: next.status, ...handoff })
  if (next.status !== held.status)
    notify(call, next, watchers, { type: 'status_changed', details: { from: held.status, to: next.status } })
  if (next.priority !== held.priority) {
    leaveActivity(call, next, 'priority_changed', { from: held.priority, to: next.priority })
    notify(call, next, watchers, { type: 'priority_changed', details: { from: held.priority, to: next.priority } })
  }
  if (next.assignee_id !== held.assignee_id) {
    leaveActivity(call, next, 'assignee_changed', {
      ...(held.assignee_id && { from_type: held.assignee_type, from_id: held.assignee_id }),
      ...(next.assignee_id && { to_type: next.assignee_type, to_id: next.assignee_id }),
    })
    if (held.assignee_type === 'member' && held.assignee_id)
      notify(call, next, [held.assignee_id], { type: 'unassigned' })
    announceAssignee(call, next)
  }
  for (const field of ['start_date', 'due_date'] as const)
    if (next[field] !== held[field]) {
      const details = { ...(held[field] && { from: held[field] }), ...(next[field] && { to: next[field] }) }
      leaveActivity(call, next, `${field}_changed`, details)
      notify(call, next, watchers, { type: `${field}_changed`, details })
    }
  if (next.title !== held.title) leaveActivity(call, next, 'title_changed', { from: held.title, to: next.title })
  if (next.description !== held.description) leaveActivity(call, next, 'description_updated')
  if (isFinished(next) && !isFinished(held) && next.parent_issue_id) celebrateChildren(call, next.parent_issue_id)
}

function recordDuplicate(call: Call, next: StoredIssue, held: StoredIssue) {
  const name = (issue: StoredIssue) => identifierOf(call, issue)
  const one = { duplicate_id: next.id, duplicate_identifier: name(next) }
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
  const { open } = store.db.get<{ open: number }>(
    `SELECT count(*) AS open FROM issues WHERE parent_issue_id = ? AND status_category NOT IN ('done', 'closed')`,
    [parentId],
  ) ?? { open: 1 }
  const parent = issues.find(store, parentId)
  if (open === 0 && parent && !isFinished(parent))
    notify(call, parent, followers(call, parentId), { type: 'children_done' })
}

function steerRuns(call: Call, next: StoredIssue, held: StoredIssue, input: Input, handoff?: Handoff) {
  const isReassigned = next.assignee_id !== held.assignee_id
  const previous = isReassigned && workerOf(call, held.assignee_type, held.assignee_id)
  if (previous && input['stop_previous_assignee_runs'] === true)
    cancelRuns(call, { agentId: previous.agentId, issueId: next.id })
  if (input['suppress_run'] === true) return
  if (isFinished(next) && !isFinished(held)) ringSystemRules(call, next)
  if (isReassigned) startRun(call, next, 'assignment', handoff && briefOf(call, handoff))
  else if (canStart(next) && !canStart(held)) startRun(call, next, 'status')
}

/** Between two neighbours of the target column. Neighbours that are gone or elsewhere are ignored. */
export function moveIssue(call: Call, reference: string, input: Input): StoredIssue {
  const { store } = call
  return store.commit(() => {
    const { before_id: before, after_id: after } = input
    const rest = without(input, 'before_id', 'after_id', 'position')
    const held = findIssue(call, reference)
    const status = typeof rest['status'] === 'string' ? rest['status'] : held.status
    const neighbour = (id: unknown) => {
      const found = typeof id === 'string' ? issues.find(store, id) : undefined
      return found?.workspace_id === call.workspace.id && found.id !== held.id ? found.position : undefined
    }
    let [above, below] = [neighbour(before), neighbour(after)]
    // Neighbours that have changed places meanwhile stay as they are: between them is still between them.
    if (above !== undefined && below !== undefined && Math.abs(below - above) < 1e-6) {
      renumber(call, status)
      ;[above, below] = [neighbour(before), neighbour(after)]
    }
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

function renumber(call: Call, status: string) {
  const rows = call.store.db.all<{ id: string }>(
    'SELECT id FROM issues WHERE workspace_id = ? AND status = ? ORDER BY position, id',
    [call.workspace.id, status],
  )
  for (const [index, { id }] of rows.entries())
    change(call, issues, id, {
      fields: ({ updated_at }) => ({ position: index + 1, updated_at }),
      announce: (next, held) => updateNews(next, held),
    })
}

export function deleteIssue(call: Call, reference: string): void {
  const { store, workspace } = call
  store.commit(() => {
    const held = findIssue(call, reference)
    const waiting = edgesOutOf(store, [held.id]).map(({ issue_id }) => issue_id)
    cancelRuns(call, { issueId: held.id })
    remove(call, issues, held.id, {
      workspaceId: workspace.id,
      announce: () => [{ type: 'issue:deleted', payload: { issue_id: held.id }, projectId: held.project_id }],
    })
    const children = store.db.all<{ id: string }>('SELECT id FROM issues WHERE parent_issue_id = ?', [held.id])
    for (const { id } of children)
      change(call, issues, id, {
        fields: () => ({ parent_issue_id: null }),
        announce: (next, child) => updateNews(next, child),
      })
    const duplicates = store.db.all<{ id: string }>('SELECT id FROM issues WHERE duplicate_of_id = ?', [held.id])
    for (const { id } of duplicates) {
      const next = updateIssue(call, id, { duplicate_of_issue_id: null })
      leaveActivity(call, next, 'duplicate_unmarked', {
        original_id: held.id,
        original_identifier: identifierOf(call, held),
        reason: 'original_deleted',
        to: next.status,
      })
    }
    settleBlocked(call, [...waiting, ...siblings(call, held.parent_issue_id)])
  })
}

interface Facet {
  type: string
  facet: (issue: StoredIssue) => Record<string, unknown>
  fields?: Partial<StoredIssue>
}

/** For what belongs to an issue without being a field of it: raises the revision and tells the whole facet. */
export function touchIssue(call: Call, issue: StoredIssue, { type, facet, fields: own = {} }: Facet) {
  const next = change(call, issues, issue.id, {
    always: true,
    fields: ({ updated_at }) => ({ updated_at, ...own }),
    announce: (stored) => [
      {
        type,
        payload: { issue_id: issue.id, ...facet(stored), issue_revision: stored.revision },
        projectId: stored.project_id,
      },
    ],
  })
  return { ...facet(next), issue_revision: next.revision }
}

export interface LabelOperation {
  add?: string[]
  remove?: string[]
  clear?: boolean
}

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
