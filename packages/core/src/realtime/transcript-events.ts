import { isTaskMessageTimelineHeld, writeTaskMessageBatch } from '../chat/cache/task-messages.ts'
import { createLogger } from '../logger.ts'
import type { TaskMessage } from '../types/task.ts'
import type { RealtimeFamily } from './family.ts'

const logger = createLogger('chat')

/**
 * Short enough that text appears to be live, and long enough that a long transcript doesn't rerender for every word.
 */
export const TASK_MESSAGE_FLUSH_MS = 150

/** An agent's live transcript. */
export const transcriptEvents: RealtimeFamily = {
  attach({ cache, later }) {
    let batches: Map<string, TaskMessage[]> | undefined

    const flushTaskMessages = () => {
      const waiting = batches
      batches = undefined
      for (const [taskId, batch] of waiting ?? []) writeTaskMessageBatch(cache, taskId, batch)
    }
    return {
      atOnce: {
        'task:message': (message: TaskMessage) => {
          const { task_id, seq, type } = message
          if (!task_id || typeof seq !== 'number' || !isTaskMessageTimelineHeld(cache, task_id)) return
          logger.debug('task:message (global)', { task_id, seq, type })
          if (batches) batches.set(task_id, [...(batches.get(task_id) ?? []), message])
          else {
            writeTaskMessageBatch(cache, task_id, [message])
            batches = new Map()
            later('transcripts', { wait: TASK_MESSAGE_FLUSH_MS, longest: TASK_MESSAGE_FLUSH_MS }, flushTaskMessages)
          }
        },
      },
    }
  },
}
