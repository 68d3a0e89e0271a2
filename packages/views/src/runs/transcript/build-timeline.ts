import type { TaskMessage } from '@quorvel/core/types/task.ts'

/** One item of a run's transcript: a message, or several chunks of prose or thinking joined into one. */
export interface TranscriptItem {
  seq: number
  /** Servers may send further types, which are shown as they are. */
  type: TaskMessage['type'] | (string & {})
  tool?: string
  /** Ties a result to its call. */
  callId?: string
  content?: string
  input?: Record<string, unknown>
  output?: string
  output_truncated?: boolean
  created_at?: string
  detailsHidden?: true
}

/** Stands in for a transcript that could not be read, so that whoever shows it doesn't take the run for an empty one. */
export const UNREAD_TRANSCRIPT: readonly TranscriptItem[] = []

/** Agents stream these in chunks. */
const isStreamed = (type: string) => type === 'text' || type === 'thinking'

export function mergeRun(run: readonly [TaskMessage, ...TaskMessage[]]): TranscriptItem {
  const [{ seq, type, tool, call_id, content, input, output, output_truncated, details_hidden }] = run
  return {
    seq,
    type,
    tool,
    callId: call_id,
    content: run.length === 1 ? content : run.map((message) => message.content ?? '').join(''),
    input,
    output,
    output_truncated,
    created_at: run.findLast((message) => message.created_at)?.created_at,
    ...(details_hidden && { detailsHidden: true }),
  }
}

/** Puts a run's messages in order and joins consecutive chunks of prose, and of thinking, into one item each. */
export function buildTimeline(messages: readonly TaskMessage[]): TranscriptItem[] {
  const runs: [TaskMessage, ...TaskMessage[]][] = []
  for (const message of messages.toSorted((a, b) => a.seq - b.seq)) {
    const open = runs.at(-1)
    if (open && isStreamed(message.type) && open[0].type === message.type) open.push(message)
    else runs.push([message])
  }
  return runs.map(mergeRun)
}
