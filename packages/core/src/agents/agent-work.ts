import { timeOf } from '../lib/time-of.ts'
import type { AgentTask } from '../types/task.ts'
import { isEndedTaskStatus } from './latest-run.ts'

const rankOfActive = new Map<string, number>([
  ['running', 0],
  ['dispatched', 1],
  ['waiting_local_directory', 2],
  ['queued', 3],
])

/** Whether the run is assigned work, not a reply in a chat. */
const isWork = ({ chat_session_id }: AgentTask) => !chat_session_id

/** What an agent is doing now and next, selected from the runs of the whole workspace. */
export function selectActiveWork(snapshot: readonly AgentTask[], agentId: string): AgentTask[] {
  const rankOf = ({ status }: AgentTask) => rankOfActive.get(status) ?? Infinity
  return snapshot
    .filter((task) => task.agent_id === agentId && isWork(task) && rankOfActive.has(task.status))
    .toSorted((a, b) => rankOf(a) - rankOf(b) || timeOf(a.created_at) - timeOf(b.created_at))
}

/** An agent's finished runs, newest first. A run that moved to a later page between two requests is listed once. */
export function selectFinishedWork(pages: readonly { tasks: readonly AgentTask[] }[]): AgentTask[] {
  const tasks = new Map<string, AgentTask>()
  for (const page of pages) for (const task of page.tasks) tasks.set(task.id, task)
  return [...tasks.values()]
    .filter((task) => isWork(task) && task.completed_at && isEndedTaskStatus(task.status))
    .toSorted((a, b) => timeOf(b.completed_at) - timeOf(a.completed_at))
}
