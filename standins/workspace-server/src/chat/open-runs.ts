import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { Store } from '../engine/store.ts'
import { openStates, toTask } from '../runs/task.ts'

/** The chat's unfinished runs in the order in which they run. The first one is active or next. */
export const openRunsOf = (store: Store, chatId: string): AgentTask[] =>
  store.db
    .all(
      `SELECT * FROM tasks WHERE chat_session_id = ? AND status IN (SELECT value FROM json_each(?))
       ORDER BY status IN ('queued', 'deferred'), document ->> 'priority' DESC, created_at, rowid`,
      [chatId, JSON.stringify(openStates)],
    )
    .map((row) => toTask(row))
