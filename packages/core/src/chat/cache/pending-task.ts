import { omit } from '../../lib/omit.ts'
import type { ChatMessage, PendingChatTask, QueuedChatTask } from '../../types/chat.ts'

/** The order in which queued tasks run. */
function compareQueuedTasks(a: QueuedChatTask, b: QueuedChatTask): number {
  const difference = Date.parse(a.created_at) - Date.parse(b.created_at)
  return difference || (a.task_id < b.task_id ? -1 : Number(a.task_id > b.task_id))
}

/** Removes duplicate tasks and keeps the first position. Of two entries, the later one with a message id is used. */
function uniqueQueue(tasks: readonly QueuedChatTask[]): QueuedChatTask[] {
  const kept = new Map<string, QueuedChatTask>()
  for (const task of tasks) if (!kept.has(task.task_id) || task.message_id) kept.set(task.task_id, task)
  return [...kept.values()]
}

const normalizeQueue = (tasks: readonly QueuedChatTask[]): QueuedChatTask[] =>
  uniqueQueue(tasks).toSorted(compareQueuedTasks)

/** Converts the pending task to an entry of the queue. */
const asSummary = ({ task_id, status = 'queued', created_at = '' }: PendingChatTask) =>
  task_id ? { task_id, status, created_at } : undefined

const resolveWaitReason = (status: string, incoming?: string | null, existing?: string | null) =>
  status === 'waiting_local_directory' ? (incoming ?? existing ?? undefined) : undefined

const noTasks: QueuedChatTask[] = []
const queueOf = (pending: PendingChatTask) => pending.queued_tasks ?? noTasks

/** Removes a task. Returns the same list if it isn't in the queue. */
function without(queue: QueuedChatTask[], taskId: string): QueuedChatTask[] {
  const rest = queue.filter((task) => task.task_id !== taskId)
  return rest.length === queue.length ? queue : rest
}

const support = ({ supports_queue }: PendingChatTask) => (supports_queue === undefined ? {} : { supports_queue })

/**
 * Returns the same record if nothing changes, so that components don't rerender. Fields that become undefined are
 * removed.
 */
function change(pending: PendingChatTask, changes: Partial<PendingChatTask>): PendingChatTask {
  const fields = Object.keys(changes) as (keyof PendingChatTask)[]
  if (fields.every((field) => Object.is(pending[field], changes[field]))) return pending
  const next = { ...pending, ...changes }
  return omit(
    next,
    fields.filter((field) => next[field] === undefined),
  )
}

const withQueue = (pending: PendingChatTask, queue: QueuedChatTask[]) =>
  queue === queueOf(pending) ? pending : change(pending, { queued_tasks: queue })

/** Handles an accepted message. `queued` means that it waits behind the one that is being answered. */
export function enqueuePendingChatTask(
  current: PendingChatTask | undefined,
  task: QueuedChatTask,
  queued = Boolean(current?.task_id && current.task_id !== task.task_id),
): PendingChatTask {
  const pending = current ?? {}
  const queue = queueOf(pending)
  const asHead = { ...task, ...support(pending) }
  if (!pending.task_id)
    return queued
      ? { ...support(pending), queued_tasks: normalizeQueue([...queue, task]) }
      : { ...asHead, queued_tasks: normalizeQueue(without(queue, task.task_id)) }
  if (pending.task_id === task.task_id)
    return {
      ...pending,
      ...task,
      // An event may have updated the task's status before the send's response arrived.
      status: pending.status && pending.status !== 'queued' ? pending.status : task.status,
      created_at: pending.created_at || task.created_at,
      queued_tasks: without(queue, task.task_id),
    }
  return queued ? { ...pending, queued_tasks: normalizeQueue([...queue, task]) } : { ...asHead, queued_tasks: [] }
}

/** Handles a task that has left the queue and is now running. */
export function promotePendingChatTask(
  current: PendingChatTask | undefined,
  taskId: string,
  status: string,
  createdAt?: string,
  waitReason?: string | null,
): PendingChatTask {
  const pending = current ?? {}
  const queue = queueOf(pending)
  if (pending.task_id === taskId) {
    const wait_reason = resolveWaitReason(status, waitReason, pending.wait_reason)
    return withQueue(change(pending, { status, wait_reason }), without(queue, taskId))
  }
  const promoted = queue.find((task) => task.task_id === taskId)
  if (!pending.task_id || !promoted) return pending
  const wait_reason = resolveWaitReason(status, waitReason)
  // If the previous task was running, it is over once the next one starts. If it was still queued, it goes back to the
  // queue.
  const head = asSummary(pending)
  const overtaken = head?.status === 'queued' ? [head] : []
  return {
    ...promoted,
    ...support(pending),
    status,
    ...(wait_reason && { wait_reason }),
    created_at: promoted.created_at || createdAt || '',
    queued_tasks: uniqueQueue([...overtaken, ...without(queue, taskId)]),
  }
}

/** Removes a task that has ended or was taken back. The first one in the queue takes its place. */
export function removePendingChatTask(current: PendingChatTask | undefined, taskId: string): PendingChatTask {
  if (!current?.task_id) return {}
  const rest = without(queueOf(current), taskId)
  if (current.task_id !== taskId) return withQueue(current, rest)
  const [next, ...queue] = uniqueQueue(rest)
  return next ? { ...next, ...support(current), queued_tasks: queue } : {}
}

/** Moves a queued task to the front of the queue. */
export function prioritizePendingChatTask(current: PendingChatTask | undefined, taskId: string): PendingChatTask {
  if (!current?.task_id) return {}
  const queue = queueOf(current)
  const task = queue.find(({ task_id }) => task_id === taskId)
  return task && task !== queue[0] ? { ...current, queued_tasks: [task, ...without(queue, taskId)] } : current
}

/** Removes queued messages from the conversation, because they are shown above the composer. */
export function hideQueuedChatMessages(
  messages: ChatMessage[],
  pending: PendingChatTask | null | undefined,
): ChatMessage[] {
  const taskOf = new Map(
    (pending?.queued_tasks ?? noTasks).flatMap(({ message_id, task_id }) =>
      message_id ? [[message_id, task_id]] : [],
    ),
  )
  return taskOf.size === 0 ? messages : messages.filter(({ id, task_id }) => !task_id || taskOf.get(id) !== task_id)
}
