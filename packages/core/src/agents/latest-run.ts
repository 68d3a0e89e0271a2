import { timeOf } from '../lib/time-of.ts'
import type { AgentTask, AgentTaskStatus } from '../types/task.ts'

const ended: ReadonlySet<AgentTaskStatus> = new Set(['completed', 'failed', 'cancelled'] as const)

/** Whether a run is over, successful or not. */
export const isEndedTaskStatus = (status: AgentTaskStatus): boolean => ended.has(status)

type EndedTask = Pick<AgentTask, 'status' | 'completed_at' | 'created_at'>
const endOf = ({ completed_at, created_at }: EndedTask) => timeOf(completed_at ?? created_at)

/** The run that ended last, successful or not. */
export function pickLatestTerminal<Task extends EndedTask>(tasks: readonly Task[]): Task | undefined {
  let latest: Task | undefined
  for (const task of tasks) {
    if (ended.has(task.status) && (!latest || endOf(task) > endOf(latest))) latest = task
  }
  return latest
}
