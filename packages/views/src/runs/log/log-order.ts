import type { AgentTask } from '@quorvel/core/types/task.ts'

type Status = AgentTask['status']
type Ranks = Partial<Record<Status, number>>

const LAST = 99
const phases: Ranks = { running: 0, dispatched: 1, waiting_local_directory: 2, queued: 3 }

/** Sorts active runs: running ones first, queued ones in the order in which runtimes pick them up. */
export function compareActiveIssueTasks(a: AgentTask, b: AgentTask): number {
  const since = Date.parse(a.created_at) - Date.parse(b.created_at)
  return (
    (phases[a.status] ?? LAST) - (phases[b.status] ?? LAST) ||
    (b.priority ?? 0) - (a.priority ?? 0) ||
    (Number.isNaN(since) ? 0 : since) ||
    a.id.localeCompare(b.id)
  )
}

/** Determines the order of runs that ended at the same time. */
const PAST_STATUS_RANK: Ranks = { failed: 0, cancelled: 1, completed: 2 }

const endOf = ({ completed_at, created_at }: AgentTask) => Date.parse(completed_at ?? created_at) || 0

/** Sorts past runs by their end, latest first. */
const comparePastTasks = (a: AgentTask, b: AgentTask): number =>
  endOf(b) - endOf(a) || (PAST_STATUS_RANK[a.status] ?? LAST) - (PAST_STATUS_RANK[b.status] ?? LAST)

/** Total number of rows. Active runs are always shown, even if there are more. */
const LIST_ROWS = 5
/** From this number on, queued runs share one row. */
const MIN_QUEUED_GROUP = 3

export interface ExecutionLog {
  /** All running and queued runs. */
  active: AgentTask[]
  started: AgentTask[]
  queued: AgentTask[]
  isQueueGrouped: boolean
  /** Past runs that fit below the active ones. */
  latest: AgentTask[]
  pastCount: number
}

/** Splits the runs of an issue for the section. Leaves out deferred tasks. */
export function buildExecutionLog(tasks: readonly AgentTask[]): ExecutionLog {
  const active = tasks.filter(({ status }) => phases[status] !== undefined).toSorted(compareActiveIssueTasks)
  const started = active.filter(({ status }) => status !== 'queued')
  const queued = active.filter(({ status }) => status === 'queued')
  const past = tasks.filter(({ status }) => PAST_STATUS_RANK[status] !== undefined).toSorted(comparePastTasks)
  const isQueueGrouped = queued.length >= MIN_QUEUED_GROUP
  const activeRows = started.length + (isQueueGrouped ? 1 : queued.length)
  return {
    active,
    started,
    queued,
    isQueueGrouped,
    latest: past.slice(0, Math.max(0, LIST_ROWS - activeRows)),
    pastCount: past.length,
  }
}

const supportsCommentCoverage = ({ status }: AgentTask) => status !== 'cancelled' && status !== 'deferred'

/** Number of comments that a run answers. 0 for a cancelled run. */
export function coveredComments(task: AgentTask): number {
  const { trigger_comment_id: trigger, coalesced_comment_ids: coalesced = [], delivered_comment_ids: delivered } = task
  if (!supportsCommentCoverage(task)) return 0
  const ids = task.status !== 'queued' && delivered ? delivered : [trigger, ...coalesced]
  return new Set(ids.filter(Boolean)).size
}
