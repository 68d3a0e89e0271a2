import type { CommentTriggerPreview } from '../../api/endpoints/comments.ts'
import { isActiveCommentRun } from './comment-runs.ts'
import type { AgentTask } from '../../types/task.ts'

export type TriggerPreviewAgent = CommentTriggerPreview['agents'][number]
export type BlockedTriggerOutcome = NonNullable<CommentTriggerPreview['blocked']>[number]

/** What a comment does to the agent's current run. */
export type RecipientAction = 'start' | 'steer' | 'after_run' | 'restart' | 'skip'

export type RecipientRunState =
  | { kind: 'idle' }
  | { kind: 'queued' | 'starting'; run: AgentTask }
  | { kind: 'running'; run: AgentTask; steerable: boolean }

export interface RecipientEntry {
  agent: TriggerPreviewAgent
  state: RecipientRunState
  action: RecipientAction
  /** In the order of the menu. */
  actions: readonly RecipientAction[]
}

export interface RecipientRouting {
  /** Agents that must not start because of the comment. */
  suppressAgentIds: string[]
  /** Running turns that receive the comment. */
  steerTaskIds: string[]
  /** Runs to stop before the comment is sent, so that it starts new ones. */
  restartTaskIds: string[]
}

const isSteerableTask = ({ status, can_supplement }: AgentTask): boolean => status === 'running' && !!can_supplement

/** An agent can have several runs on an issue: a running one takes precedence, then a starting one. */
export function agentRunState(runs: readonly AgentTask[], agentId: string): RecipientRunState {
  let state: RecipientRunState = { kind: 'idle' }
  for (const run of runs) {
    if (run.agent_id !== agentId || !isActiveCommentRun(run)) continue
    if (run.status === 'running') return { kind: 'running', run, steerable: isSteerableTask(run) }
    const isStarting = run.status === 'dispatched' || run.status === 'waiting_local_directory'
    if (isStarting && state.kind !== 'starting') state = { kind: 'starting', run }
    else if (!isStarting && state.kind === 'idle') state = { kind: 'queued', run }
  }
  return state
}

interface Abilities {
  canSteer: boolean
  canRestart: boolean
}

export function recipientActions(
  state: RecipientRunState,
  { canSteer, canRestart }: Abilities,
): readonly RecipientAction[] {
  if (state.kind === 'idle' || state.kind === 'queued') return ['start', 'skip']
  return [
    ...(canSteer && state.kind === 'running' && state.steerable ? (['steer'] as const) : []),
    'after_run',
    ...(canRestart ? (['restart'] as const) : []),
    'skip',
  ]
}

export function recipientRouting(recipients: readonly Pick<RecipientEntry, 'agent' | 'action' | 'state'>[]) {
  const routing: RecipientRouting = { suppressAgentIds: [], steerTaskIds: [], restartTaskIds: [] }
  for (const { agent, action, state } of recipients) {
    if (action === 'skip') routing.suppressAgentIds.push(agent.id)
    else if (action === 'steer' && state.kind === 'running') routing.steerTaskIds.push(state.run.id)
    else if (action === 'restart' && state.kind !== 'idle') routing.restartTaskIds.push(state.run.id)
  }
  return routing
}
