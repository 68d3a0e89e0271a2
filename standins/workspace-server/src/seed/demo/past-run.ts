/*
 * Turns a described run into stored rows whose times lie in the past. The task is first queued
 * through the ordinary queueRun under a set-back clock, then one UPDATE moves it straight to its
 * final state, and the transcript steps follow as messages. All times are counted back from the
 * end of the run, and the token figures are calculated from its length. The task must be queued
 * first, because the update and the messages need its id.
 */
import type { AgentTask, TaskMessage } from '@quorvel/core/types/task.ts'
import type { Call } from '../../engine/call.ts'
import { queueRun, type RunRequest } from '../../runs/runs.ts'

/**
 * The three omitted fields depend on the run and the position in the list, so addPastRun fills
 * them in. Callers can therefore write steps without knowing an id or a time.
 */
export type Step = Omit<TaskMessage, 'task_id' | 'seq' | 'created_at'>

/** Returns the transcript steps for a tool call and its result. */
export const used = (tool: string, input: Record<string, unknown>, output: string): Step[] => [
  { type: 'tool_use', tool, call_id: output, input },
  { type: 'tool_result', tool, call_id: output, output },
]

interface PastRun {
  /**
   * Must be a date that Date.parse can read, since otherwise toISOString throws a RangeError. The
   * text is stored unchanged as completed_at, while the other times are written in the UTC form of
   * toISOString.
   */
  ended: string
  /**
   * Sets the start time as well as the token counts and the cost, so a longer run also looks more
   * expensive.
   */
  seconds: number
  steps: Step[]
  /**
   * The error text. Giving it also changes the default status and adds a failure reason, while an
   * empty string counts as no failure.
   */
  failed?: string
  /** Fields that differ from a successful run with the practice model. */
  more?: Partial<AgentTask>
}

/** Adds a finished run with its transcript. Returns its id. */
export function addPastRun(
  call: Call,
  request: RunRequest,
  { ended, seconds, steps, failed, more = {} }: PastRun,
): string {
  const { store } = call
  const end = Date.parse(ended)
  const start = end - seconds * 1000
  const at = (time: number) => new Date(time).toISOString()
  // The clock is set back only for this call, so that the task is queued two seconds before its
  // start. With dispatch one second before the start, the order is queued, dispatched, started,
  // ended.
  const { task } = store.during({ now: () => at(start - 2000) }, () => queueRun(call, request))
  // A run of 60 seconds gets 9000 + 60 * 400 = 33,000 input tokens, and from those 2,750 output,
  // 99,000 cache read and 8,250 cache write tokens.
  const input = 9000 + seconds * 400
  const usage = {
    provider: 'practice',
    model: 'practice',
    input_tokens: input,
    output_tokens: Math.round(input / 12),
    cache_read_tokens: input * 3,
    cache_write_tokens: Math.round(input / 4),
    cost_usd_ticks: input * 42_000,
  }
  // The status is taken out because it has a column of its own and should not be patched into the
  // document too. A status in more wins over the one derived from failed.
  const { status = failed ? 'failed' : 'completed', ...fields } = more
  // The fields come last, so a caller can replace the usage or the error. Without a failure the
  // middle spread adds nothing.
  const document = { usage: [usage], ...(failed && { error: failed, failure_reason: 'agent_error' }), ...fields }
  // json_patch merges into the document that queueRun stored, so keys not named here survive. A
  // null in the patch removes its key, and an array such as usage is replaced as a whole.
  store.db.run(
    `UPDATE tasks SET status = ?, dispatched_at = ?, started_at = ?, completed_at = ?, document = json_patch(document, ?) WHERE id = ?`,
    [status, at(start - 1000), at(start), ended, JSON.stringify(document), task.id],
  )
  for (const [index, step] of steps.entries()) {
    // Dividing by one more than the number of steps keeps each message strictly between start and
    // end when the run has a length. Three steps in 60 seconds land at 15, 30 and 45 seconds.
    const created_at = at(start + ((end - start) * (index + 1)) / (steps.length + 1))
    // The sequence starts at 1, and the same number goes into the column and the document, so the
    // two agree.
    const message: TaskMessage = { task_id: task.id, seq: index + 1, ...step, created_at }
    store.db.run('INSERT INTO task_messages (task_id, seq, document) VALUES (?, ?, ?)', [
      task.id,
      message.seq,
      JSON.stringify(message),
    ])
  }
  return task.id
}
