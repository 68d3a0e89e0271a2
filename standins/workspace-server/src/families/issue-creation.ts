import { createHash } from 'node:crypto'
import type { WorkspaceCall } from '../engine/call.ts'
import { day, type Fields, list, oneOf, optional, readFields, record, text } from '../engine/fields.ts'
import { users } from '../engine/people.ts'
import { refuse } from '../engine/refusal.ts'
import { forMembers, inWorkspace } from '../engine/routes.ts'
import { without } from '../engine/without.ts'
import { findComment, threadOf } from '../issues/comment.ts'
import { createIssue } from '../issues/edit.ts'
import { findIssue, identifierOf, priorities } from '../issues/issue.ts'
import { type CapturedSource, keepSource } from '../issues/source-context.ts'
import { showIssue } from '../issues/show.ts'
import { checkStart, queueRun, workerOf } from '../runs/runs.ts'
import { agents } from './agents.ts'
import { runtimes } from './runtimes.ts'

/** What an agent is given that is to write an issue itself. */
const quickFields: Fields = {
  agent_id: optional(text(1)),
  squad_id: optional(text(1)),
  prompt: text(1, 20_000),
  project_id: optional(text(1)),
  priority: optional(oneOf(...priorities)),
  due_date: optional(day),
  parent_issue_id: optional(text(1)),
  attachment_ids: optional(list(text(1))),
}

function quickCreate(call: WorkspaceCall, input: Record<string, unknown>, source?: CapturedSource) {
  const { agent_id, squad_id, prompt, ...fields } = readFields(quickFields, input, true) as {
    agent_id?: string
    squad_id?: string
    prompt: string
  }
  const worker = workerOf(call, squad_id ? 'squad' : 'agent', squad_id ?? agent_id ?? null)
  const agent = worker && agents.find(call.store, worker.agentId)
  const runtime = agent?.runtime_id ? runtimes.find(call.store, agent.runtime_id) : undefined
  if (agent?.workspace_id !== call.workspace.id || runtime?.status !== 'online')
    return refuse(422, 'This agent cannot work now. Choose another one, or start its machine.', {
      code: 'agent_unavailable',
      reason: agent ? `${agent.name} cannot work now, because its machine is off.` : undefined,
    })
  checkStart(call, agent.id)
  return call.store.commit(
    () =>
      queueRun(call, {
        agentId: agent.id,
        source: 'quick_create',
        trigger_summary: prompt,
        new_issue: fields,
        ...(source && { source_context: source }),
        ...(squad_id && { squad_id, is_leader_task: true }),
      }).task,
  )
}

/** What the new issue comes from, and a seal by which a later change of it is noticed. */
function sourceOf(call: WorkspaceCall) {
  const { comment, issue } = findComment(call, call.params['id'] ?? '')
  if (comment.deleted_at) refuse(409, 'This comment was deleted.', { code: 'anchor_comment_deleted' })
  const thread = threadOf(call, comment.id)
  const source = {
    source_issue: { identifier: identifierOf(call, issue), title: issue.title, description: issue.description ?? '' },
    comment_thread: thread.map(({ id, author_type, author_id, content, created_at, deleted_at }) => ({
      id,
      author: {
        type: author_type,
        id: author_id,
        name: (author_type === 'member' ? users : agents).find(call.store, author_id)?.name ?? '',
      },
      content,
      created_at,
      deleted: deleted_at !== undefined,
    })),
    anchor_comment_id: comment.id,
  }
  return {
    issue,
    source: { ...source, capture_token: createHash('sha256').update(JSON.stringify(source)).digest('hex') },
  }
}

function createFromComment(call: WorkspaceCall) {
  const { mode, capture_token, issue, quick_create } = readFields(
    { mode: oneOf('manual', 'agent'), capture_token: text(1), issue: optional(record), quick_create: optional(record) },
    call.body,
    true,
  ) as { mode: string; capture_token: string; issue?: Record<string, unknown>; quick_create?: Record<string, unknown> }
  const { issue: parent, source } = sourceOf(call)
  if (source.capture_token !== capture_token)
    refuse(409, 'The discussion has gone on meanwhile. Look at it again first.', { code: 'source_context_changed' })
  const captured = without(source, 'capture_token')
  if (mode !== 'manual') return quickCreate(call, { ...quick_create, parent_issue_id: parent.id }, captured)
  return call.store.commit(() => {
    const created = createIssue(call, { ...issue, parent_issue_id: parent.id })
    keepSource(call, created.id, captured)
    return showIssue(call, created)
  })
}

export const issueCreationRoutes = [
  forMembers('POST /api/issues/quick-create', (call) => quickCreate(call, call.body)),
  inWorkspace('GET /api/comments/:id/sub-issue-preview', (call) => sourceOf(call).source),
  inWorkspace('POST /api/comments/:id/sub-issues', createFromComment),
  // Descriptions are edited together once documents are: until then each page saves its own.
  inWorkspace('POST /api/issues/:id/collab-ticket', (call) => {
    findIssue(call, call.params['id'] ?? '')
    return { enabled: false }
  }),
]
