import type { TaskMessage } from '@quorvel/core/types/task.ts'

/** One item of a transcript: a message, or consecutive chunks of text or thinking joined into one. */
export interface TranscriptItem {
  seq: number
  /** A newer server may send other types. */
  type: TaskMessage['type'] | (string & {})
  tool?: string
  /** Links a result to its call. */
  callId?: string
  content?: string
  input?: Record<string, unknown>
  output?: string
  output_truncated?: boolean
  created_at?: string
  detailsHidden?: true
}

/** Marks a transcript that couldn't be loaded, as opposed to an empty one. Compare by identity. */
export const UNREAD_TRANSCRIPT: readonly TranscriptItem[] = []

/** Types that agents stream in chunks. */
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

/** Sorts the messages of a run and joins consecutive chunks of text or thinking. */
export function buildTimeline(messages: readonly TaskMessage[]): TranscriptItem[] {
  const runs: [TaskMessage, ...TaskMessage[]][] = []
  for (const message of messages.toSorted((a, b) => a.seq - b.seq)) {
    const open = runs.at(-1)
    if (open && isStreamed(message.type) && open[0].type === message.type) open.push(message)
    else runs.push([message])
  }
  return runs.map(mergeRun)
}
