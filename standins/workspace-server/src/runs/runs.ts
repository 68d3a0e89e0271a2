import { canAssignAgentToIssue } from '@quorvel/core/agents/permissions.ts'
import type { ChatQuickAction } from '@quorvel/core/types/chat.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { Call } from '../engine/call.ts'
import type { Row } from '../engine/database.ts'
import { membershipOf, users } from '../engine/people.ts'
import { refuse } from '../engine/refusal.ts'
import { tell } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { squads } from '../families/squads.ts'
import { archiveHandled } from '../inbox/archive-handled.ts'
import { identifierOf, type StoredIssue } from '../issues/issue.ts'
import type { CapturedSource } from '../issues/source-context.ts'
import { taskNews, toTask } from './task.ts'

/** The reply of an agent in a chat. */
export interface ChatAnswer {
  content: string
  kind: 'message' | 'onboarding_opening'
  quick_actions: ChatQuickAction[]
}

export interface PracticePlan {
  /** The script that the run follows. Defaults to "work". */
  course?: 'work' | 'fail' | 'wait' | 'ask' | 'long'
  /** The text of the run's last comment. */
  reply?: string
  /** The composed reply in a chat. */
  answer?: ChatAnswer
  /** The total duration in milliseconds, over which the steps are distributed. */
  takes?: number
}

/** The purpose of a run. Omit fields without a value: a null can make the client reject its whole list of runs. */
export interface RunRequest {
  agentId: string
  issue?: StoredIssue
  chat_session_id?: string
  squad_id?: string
  is_leader_task?: boolean
  source: 'assignment' | 'status' | 'comment' | 'chat' | 'quick_create' | 'rerun' | 'autopilot' | 'wakeup'
  wakeup_id?: string
  /** The run that this one retries. */
  parent_task_id?: string
  attempt?: number
  autopilot_run_id?: string
  doc_id?: string
  doc_thread_id?: string
  trigger_comment_id?: string
  trigger_summary?: string
  /** The fields of the issue that the run should create. */
  new_issue?: Record<string, unknown>
  /** The comment thread from which this issue is created. */
  source_context?: CapturedSource
  /** Instructions for the simulation. */
  practice?: PracticePlan
}

/** Returns the agent that works for an assignee: the agent itself or the leader of a squad. Archived ones take no work. */
export function workerOf(
  call: Pick<Call, 'store'>,
  type: string | null,
  id: string | null,
): { agentId: string; squadId?: string } | undefined {
  if (!id) return undefined
  if (type === 'squad') {
    const squad = squads.find(call.store, id)
    const leader = squad && !squad.archived_at && workerOf(call, 'agent', squad.leader_id)
    return leader ? { ...leader, squadId: id } : undefined
  }
  const agent = type === 'agent' ? agents.find(call.store, id) : undefined
  return agent && !agent.archived_at ? { agentId: id } : undefined
}

/** Whether issues can be assigned to this member, agent or squad. */
export function takesWork(call: Call, type: string | null, id: string): boolean {
  if (type === 'member') return membershipOf(call.store, call.workspace.id, id) !== undefined
  const worker = workerOf(call, type, id)
  return worker !== undefined && agents.find(call.store, worker.agentId)?.workspace_id === call.workspace.id
}

/** Whether the caller may start this agent. The client uses the same rule for its list of agents. */
export function mayStart(call: Call, agentId: string): boolean {
  const agent = agents.find(call.store, agentId)
  return agent !== undefined && !agent.archived_at && canAssignAgentToIssue(agent, call).allowed
}

function checkActive({ store }: Call, agentId: string): void {
  if (agents.find(store, agentId)?.archived_at) refuse(422, 'This agent is archived.', { code: 'target_unavailable' })
}

export function checkStart(call: Call, agentId: string): void {
  checkActive(call, agentId)
  if (!mayStart(call, agentId))
    refuse(403, 'You may not give work to this agent. Ask its owner.', { code: 'invocation_not_allowed' })
}

/** How the user was determined on whose behalf a run acts. */
const attributionSources: Partial<Record<RunRequest['source'], string>> = {
  comment: 'comment_source',
  autopilot: 'trigger_owner',
  wakeup: 'rule_owner',
}

/** Queues a run for an agent. If one is already queued for the same issue, the request is added to it. */
export function queueRun(call: Call, { agentId, issue, ...request }: RunRequest): { task: AgentTask; isNew: boolean } {
  const { store, workspace } = call
  checkActive(call, agentId)
  if (issue) archiveHandled(call, issue.id, 'auto_archive_agent_started', 'agent_triggered')
  const waiting =
    issue &&
    store.db.get(`SELECT * FROM tasks WHERE issue_id = ? AND agent_id = ? AND status = 'queued'`, [issue.id, agentId])
  if (waiting) return { task: join(call, waiting, issue, request.trigger_comment_id), isNew: false }
  const id = store.newId()
  const initiator = users.find(store, call.userId)
  const document = {
    attribution: {
      source: attributionSources[request.source] ?? 'direct_human',
      precise: true,
      ...(initiator && { initiator: { name: initiator.name, avatar_url: initiator.avatar_url } }),
    },
    initiator_id: call.userId,
    priority: issue ? 4 - issue.priority_rank : 0,
    ...(issue && { issue_identifier: identifierOf(call, issue), issue_title: issue.title }),
    ...request,
  }
  store.db.run(
    `INSERT INTO tasks (id, workspace_id, agent_id, runtime_id, issue_id, chat_session_id, status, created_at, document)
     VALUES (?, ?, ?, ?, ?, ?, 'queued', ?, ?)`,
    [
      id,
      workspace.id,
      agentId,
      agents.find(store, agentId)?.runtime_id ?? null,
      issue?.id ?? null,
      request.chat_session_id ?? null,
      store.now(),
      JSON.stringify(document),
    ],
  )
  const task = toTask(store.db.get('SELECT * FROM tasks WHERE id = ?', [id]) as Row)
  tell(call, [taskNews('queued', task, issue)])
  return { task, isNew: true }
}

/** Adds a comment to a queued run, which then answers both. */
function join(call: Call, waiting: Row, issue: StoredIssue, commentId?: string): AgentTask {
  const document = JSON.parse(String(waiting['document'])) as Partial<AgentTask>
  const { trigger_comment_id, coalesced_comment_ids = [] } = document
  if (!commentId || commentId === trigger_comment_id) return toTask(waiting)
  const next = JSON.stringify(
    trigger_comment_id
      ? { ...document, coalesced_comment_ids: [...coalesced_comment_ids, commentId] }
      : { ...document, trigger_comment_id: commentId },
  )
  call.store.db.run('UPDATE tasks SET document = ? WHERE id = ?', [next, String(waiting['id'])])
  const task = toTask({ ...waiting, document: next })
  tell(call, [taskNews('queued', task, issue)])
  return task
}
