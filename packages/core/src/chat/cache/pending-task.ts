import type { PendingChatTask, QueuedChatTask } from '../../types/chat.ts'

// placeholder: what a send and the queue's own actions change (adding, moving forward, hiding queued messages)

/** One entry for each task, where it first stood; the one that knows its message wins. */
export function uniqueQueue(tasks: QueuedChatTask[]): QueuedChatTask[] {
  const kept = new Map<string, QueuedChatTask>()
  for (const task of tasks) if (!kept.has(task.task_id) || task.message_id) kept.set(task.task_id, task)
  return [...kept.values()]
}

const queueOf = (pending: PendingChatTask) => pending.queued_tasks ?? []
const queueWithout = (pending: PendingChatTask, taskId: string) =>
  queueOf(pending).filter((task) => task.task_id !== taskId)

const support = ({ supports_queue }: PendingChatTask) => (supports_queue === undefined ? {} : { supports_queue })

export const resolveWaitReason = (status: string, incoming?: string | null, existing?: string | null) =>
  status === 'waiting_local_directory' ? (incoming ?? existing ?? undefined) : undefined

/** The task has left the queue and is being worked on. */
export function promotePendingChatTask(
  current: PendingChatTask | undefined,
  taskId: string,
  status: string,
  createdAt?: string,
  waitReason?: string | null,
): PendingChatTask {
  const pending = current ?? {}
  if (pending.task_id === taskId) {
    const wait_reason = resolveWaitReason(status, waitReason, pending.wait_reason)
    return { ...pending, status, wait_reason, queued_tasks: queueWithout(pending, taskId) }
  }
  const queued = queueOf(pending).find((task) => task.task_id === taskId)
  if (!pending.task_id || !queued) return pending
  const { task_id, status: oldStatus = 'queued', created_at = '' } = pending
  // An answer that has begun is over once the next one starts; one that has not goes back to wait.
  const overtaken = oldStatus === 'queued' ? [{ task_id, status: oldStatus, created_at }] : []
  return {
    ...queued,
    ...support(pending),
    status,
    wait_reason: resolveWaitReason(status, waitReason),
    created_at: queued.created_at || createdAt || '',
    queued_tasks: uniqueQueue([...overtaken, ...queueWithout(pending, taskId)]),
  }
}

/** The task has ended, or was taken back. What waited next comes forward. */
export function removePendingChatTask(current: PendingChatTask | undefined, taskId: string): PendingChatTask {
  if (!current?.task_id) return {}
  const [next, ...rest] = uniqueQueue(queueWithout(current, taskId))
  if (current.task_id !== taskId) return { ...current, queued_tasks: queueWithout(current, taskId) }
  return next ? { ...next, ...support(current), queued_tasks: rest } : {}
}
