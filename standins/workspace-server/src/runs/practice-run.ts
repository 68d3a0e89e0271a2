/*
 * Turns a row of the tasks table into a Run and holds the operations that move it along. readRun
 * rebuilds the run from the columns and the JSON document, so a change to the stored document
 * shows up only after the next read. enter changes the state and say extends the transcript; both
 * write to the store first and then send the event. finish ends the run through enter and then
 * informs the user by inbox, comment and unread mark, depending on where the run came from.
 */
import type { AgentTask, TaskMessage, TaskUsage } from '@quorvel/core/types/task.ts'
import { reply } from '../chat/chats.ts'
import { onBehalfOf } from '../engine/background.ts'
import type { Call } from '../engine/call.ts'
import type { Row } from '../engine/database.ts'
import type { Store } from '../engine/store.ts'
import { tell } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { identifierOf, issues, type StoredIssue } from '../issues/issue.ts'
import { threadOf } from '../issues/comment.ts'
import { createComment } from '../issues/edit-comments.ts'
import type { CapturedSource } from '../issues/source-context.ts'
import { leaveActivity, notify, putIntoInbox } from '../issues/notices.ts'
import { type PracticePlan } from './runs.ts'
import { taskNews, toTask } from './task.ts'

/** A run while it is being simulated. */
export interface Run {
  /** The agent acts on behalf of the user who started the run. */
  call: Call
  id: string
  agentId: string
  issue: StoredIssue | undefined
  chatSessionId: string | undefined
  /** The document's discussion in which the agent answers. */
  discussion: { docId: string; threadId: string } | undefined
  source: string
  /** Set if the agent leads a squad and can delegate to its members. */
  leadsSquadId: string | undefined
  triggerCommentId: string | undefined
  summary: string
  newIssue: Record<string, unknown> | undefined
  /** The comment thread from which the new issue is created. */
  newIssueSource: CapturedSource | undefined
  /**
   * Comes from the document's practice key and is {} without one. composeAnswer keeps the finished
   * chat answer here.
   */
  plan: PracticePlan
  /**
   * Index of the step to play in the run's script; playStep raises the stored value by one after
   * each step.
   */
  step: number
}

type Moment = 'dispatch' | 'running' | 'waiting_local_directory' | 'completed' | 'failed'

/**
 * Returns undefined if the agent is gone or no call can be made for the user. playStep then plays
 * nothing and clears next_at, so the task is no longer scheduled.
 */
export function readRun(store: Store, row: Row): Run | undefined {
  const agentId = String(row['agent_id'])
  if (!agents.find(store, agentId)) return undefined
  const document = JSON.parse(String(row['document'])) as {
    source: string
    squad_id?: string
    is_leader_task?: boolean
    initiator_id?: string
    doc_id?: string
    doc_thread_id?: string
    trigger_comment_id?: string
    trigger_summary?: string
    new_issue?: Record<string, unknown>
    source_context?: CapturedSource
    practice?: PracticePlan
  }
  const call = onBehalfOf(store, String(row['workspace_id']), document.initiator_id ?? '', {
    type: 'agent',
    id: agentId,
  })
  return (
    call && {
      call,
      id: String(row['id']),
      agentId,
      issue: row['issue_id'] ? issues.find(store, String(row['issue_id'])) : undefined,
      chatSessionId: typeof row['chat_session_id'] === 'string' ? row['chat_session_id'] : undefined,
      discussion: document.doc_id ? { docId: document.doc_id, threadId: document.doc_thread_id ?? '' } : undefined,
      source: document.source,
      leadsSquadId: document.is_leader_task ? document.squad_id : undefined,
      triggerCommentId: document.trigger_comment_id,
      summary: document.trigger_summary ?? '',
      newIssue: document.new_issue,
      newIssueSource: document.source_context,
      plan: document.practice ?? {},
      step: Number(row['step']),
    }
  )
}

/**
 * Only 'dispatch' differs from its status: the event uses 'dispatch', the row stores 'dispatched'.
 */
const stateOf: Record<Moment, string> = {
  dispatch: 'dispatched',
  running: 'running',
  waiting_local_directory: 'waiting_local_directory',
  completed: 'completed',
  failed: 'failed',
}
/**
 * Both endings share completed_at. Waiting for a local directory has no column, so enter leaves
 * the times as they are.
 */
const timeOf: Partial<Record<Moment, string>> = {
  dispatch: 'dispatched_at',
  running: 'started_at',
  completed: 'completed_at',
  failed: 'completed_at',
}

/** The ids of the comments that the agent has received when it starts the run. */
function delivered({ trigger_comment_id, coalesced_comment_ids = [] }: Partial<AgentTask>): Partial<AgentTask> {
  // Trigger 'c1' with coalesced comments ['c2'] gives ['c1', 'c2']. Without a trigger comment the
  // key is left out.
  return trigger_comment_id ? { delivered_comment_ids: [trigger_comment_id, ...coalesced_comment_ids] } : {}
}

/** The branch on which the agent works. */
function branchOf({ call, agentId, issue }: Run): Partial<AgentTask> {
  const name = agents.find(call.store, agentId)?.name.toLowerCase()
  // An agent named 'Ada' on an issue with the identifier 'AB-7' gets 'ada/ab-7'. Without an issue
  // or an agent there is no branch.
  return issue && name ? { branch_name: `${name}/${identifierOf(call, issue).toLowerCase()}` } : {}
}

/** Changes the run's state and sends the event. */
export function enter(run: Run, moment: Moment, more: Record<string, unknown> = {}): void {
  const { store } = run.call
  // The document is read from the row again, not taken from the run, so that what an earlier
  // action of the same step wrote isn't overwritten.
  const held = store.db.get('SELECT * FROM tasks WHERE id = ?', [run.id])
  const column = timeOf[moment]
  const known = JSON.parse(String(held?.['document'])) as Partial<AgentTask>
  // Later spreads win, so a key in more replaces both the known value and the one derived for this
  // moment.
  const document = JSON.stringify({
    ...known,
    ...(moment === 'dispatch' && delivered(known)),
    ...(moment === 'running' && branchOf(run)),
    ...more,
  })
  // coalesce keeps the first time: a run that enters 'running' again keeps its original
  // started_at. The time parameter is added only together with its column, so placeholders and
  // values stay in step.
  store.db.run(
    `UPDATE tasks SET status = ?, document = ? ${column ? `, ${column} = coalesce(${column}, ?)` : ''} WHERE id = ?`,
    [stateOf[moment], document, ...(column ? [store.now()] : []), run.id],
  )
  // Reading the row back gives the event the new status and times as stored.
  const task = toTask(store.db.get('SELECT * FROM tasks WHERE id = ?', [run.id]) as Row)
  tell(run.call, [taskNews(moment, task, run.issue, more['wait_reason'] ? { wait_reason: more['wait_reason'] } : {})])
}

/** Adds a message to the run's transcript. */
export function say(run: Run, line: Omit<TaskMessage, 'task_id' | 'seq' | 'created_at'>): void {
  const { store } = run.call
  const last = store.db.get<{ seq: number | null }>('SELECT max(seq) AS seq FROM task_messages WHERE task_id = ?', [
    run.id,
  ])
  // Numbers run per task. max(seq) is null before the first message, which gives 1; after 4 comes
  // 5.
  const message: TaskMessage = { task_id: run.id, seq: (last?.seq ?? 0) + 1, ...line, created_at: store.now() }
  store.db.run('INSERT INTO task_messages (task_id, seq, document) VALUES (?, ?, ?)', [
    run.id,
    message.seq,
    JSON.stringify(message),
  ])
  // Only the chat's owner receives the messages.
  const audience = run.chatSessionId ? { userIds: [run.call.userId] } : run.issue && { projectId: run.issue.project_id }
  // A run with neither chat nor issue has an undefined audience, and spreading that adds nothing
  // to the event.
  tell(run.call, [{ type: 'task:message', payload: { ...message }, ...audience }])
}

/** Posts a system comment about the failure where the agent's answer was expected. */
function reportFailure({ call, id, triggerCommentId }: Run, issue: StoredIssue, content: string): void {
  // The trigger may itself be a reply, so the failure goes under the first comment of its thread.
  // Without a trigger comment it gets no parent.
  const root = triggerCommentId && threadOf(call, triggerCommentId)[0]
  createComment(call, issue.id, {
    content,
    type: 'system',
    source_task_id: id,
    ...(root && { parent_id: root.id }),
  })
}

/** Ends a run, notifies the user who started it and marks the issue as unread. */
export function finish(
  run: Run,
  moment: 'completed' | 'failed',
  usage: TaskUsage[],
  more: Record<string, unknown> = {},
): void {
  const { call, issue } = run
  // Only failures are answered here; the reply of a successful chat run is stored by storeAnswer.
  if (run.chatSessionId && moment === 'failed')
    reply(call, run.chatSessionId, {
      content: typeof more['error'] === 'string' ? more['error'] : '',
      task_id: run.id,
      failure_reason: String(more['failure_reason']),
    })
  enter(run, moment, { usage, ...more })
  // A quick_create run reports its failure in the inbox, along with the original prompt, instead
  // of as a comment on an issue.
  if (run.source === 'quick_create' && moment === 'failed')
    putIntoInbox(call, call.userId, {
      type: 'quick_create_failed',
      title: String(more['error']),
      body: String(more['error']),
      details: {
        original_prompt: run.summary,
        task_id: run.id,
        agent_id: run.agentId,
        ...(run.newIssueSource && { source_context_id: run.newIssueSource.anchor_comment_id }),
      },
    })
  // Activity, notification and unread mark belong to an issue, so a run without one ends here.
  if (!issue) return
  if (moment === 'failed' && run.source !== 'quick_create') reportFailure(run, issue, String(more['error']))
  leaveActivity(call, issue, `task_${moment}`)
  notify(call, issue, [call.userId], { type: `task_${moment}`, details: { task_id: run.id } })
  const { store, userId } = call
  // If the user already has a conflicting mark, REPLACE puts the latest outcome in its place.
  store.db.run(
    `INSERT OR REPLACE INTO issue_unread (user_id, issue_id, outcome, agent_id, task_id, created_at) VALUES (?, ?, ?, ?, ?, ?)`,
    [userId, issue.id, moment, run.agentId, run.id, store.now()],
  )
  tell(call, [{ type: 'issue_unread:changed', payload: { issue_id: issue.id, unread: true }, userIds: [userId] }])
}
