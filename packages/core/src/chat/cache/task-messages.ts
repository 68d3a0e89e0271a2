import { hashKey, type QueryClient } from '@tanstack/react-query'
import { writeEntry } from '../../cache/entries.ts'
import type { TaskMessage } from '../../types/task.ts'
import { chatKeys } from '../keys.ts'

/**
 * Whether a screen shows the run's transcript, so that events should update it. The live transcript observes the entry
 * with fetching disabled, which the query client doesn't count as active.
 */
export const isTaskMessageTimelineHeld = (cache: QueryClient, taskId: string): boolean =>
  (cache
    .getQueryCache()
    .get(hashKey(chatKeys.taskMessages(taskId)))
    ?.getObserversCount() ?? 0) > 0

/** Merges lines and sorts them by number. */
export function mergeTaskMessages(held: TaskMessage[], added: TaskMessage[]): TaskMessage[] {
  const last = held.at(-1)?.seq ?? -Infinity
  const continues = added.every(({ seq }, index) => seq > (added[index - 1]?.seq ?? last))
  if (continues) return [...held, ...added]
  const bySeq = new Map([...held, ...added].map((message) => [message.seq, message]))
  return [...bySeq.values()].toSorted((a, b) => a.seq - b.seq)
}

export function writeTaskMessageBatch(cache: QueryClient, taskId: string, batch: TaskMessage[]): void {
  writeEntry<TaskMessage[]>(cache, chatKeys.taskMessages(taskId), (held = []) => mergeTaskMessages(held, batch))
}
