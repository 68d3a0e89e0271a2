import { createRoot } from 'react-dom/client'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { AgentTask, TaskMessage } from '@quorvel/core/types/task.ts'
import { isTaskMessageTimelineHeld, writeTaskMessageBatch } from '@quorvel/core/chat/cache/task-messages.ts'
import { testCache } from '../../testing/test-cache.ts'
import { frame, slowFramesOf, slowFramesOfScroll } from '../../testing/frames.ts'
import { comment, serveTimeline, TimelinePage } from './timeline.test-support.tsx'

const RUNS = 200
const MESSAGES = 5000

export interface TimelineFigures {
  /** Number of transcripts that were fetched although no run was expanded. */
  readTranscripts: number
  /** Time until the first frame with comments in ms. */
  open: number
  /** Share of frames over 20 ms, from 0 to 1. */
  slowFrames: number
  slowFramesOfEmptyPage: number
}

const texts = [
  'Both tabs write to the same queue under `visit:notes`, so the later flush replaces the earlier one. [@Fern](mention://agent/fern) could the queue keep one entry per tab?',
  'I see it as well.\n\n- Open two tabs\n- Go **offline**\n- Edit both\n\nThe first edit is gone.',
  '現場のタブレットでも同じ症状が出ています。ログを添付しました。',
  '```ts\nexport function merge(earlier: Edit, later: Edit) {\n  return { ...earlier, ...later }\n}\n```\nThis is where it happens. '.repeat(
    2,
  ),
]

/** Threads of up to four comments. */
export function makeTimeline(count: number): TimelineEntry[] {
  return Array.from({ length: count }, (_, at) =>
    comment(`c${at}`, {
      actor_name: ['Mira Halvorsen', 'Tomás Aguirre', '棚部 由紀'][at % 3]!,
      actor_id: `u${at % 3}`,
      content: `${texts[at % texts.length]} ${at}`,
      created_at: new Date(Date.UTC(2026, 0, 1) + at * 60_000).toISOString(),
      ...(at % 4 !== 0 && { parent_id: `c${at - (at % 4)}` }),
    }),
  )
}

const at = (minute: number) => new Date(Date.UTC(2026, 0, 1) + minute * 60_000).toISOString()

/** One run for every fifth comment. The last one is active. */
const makeRuns = (count: number): AgentTask[] =>
  Array.from({ length: RUNS + 1 }, (_, index) => {
    const minute = index === RUNS ? count - 4 : index * 5
    const ended = { status: 'failed', completed_at: at(minute + 3), error: 'The tests could not be started.' } as const
    return {
      id: `run${index}`,
      agent_id: 'fern',
      issue_id: 'i',
      created_at: at(minute),
      started_at: at(minute),
      trigger_comment_id: `c${minute - (minute % 4)}`,
      ...(index === RUNS ? { status: 'running' } : ended),
    }
  })

const makeMessage = (seq: number): TaskMessage => ({
  task_id: `run${RUNS}`,
  seq,
  ...(seq % 2 === 0
    ? { type: 'tool_use', tool: seq % 10 === 0 ? 'Bash' : 'Read', input: { file_path: `sync/part-${seq}.ts` } }
    : { type: 'tool_result', tool: seq % 10 === 1 ? 'Bash' : 'Read', output: '42 lines' }),
  created_at: at(seq / 1000),
})

/** Runs the benchmark in a browser page. */
export async function measureTimeline({ count = 1000, frames = 300 } = {}): Promise<TimelineFigures> {
  const slowFramesOfEmptyPage = await slowFramesOf(frames)
  const readTranscripts = new Set<string>()
  serveTimeline(makeTimeline(count), {
    listTasksByIssue: async () => makeRuns(count),
    listTaskMessages: async (id: string) => {
      readTranscripts.add(id)
      return Array.from({ length: MESSAGES }, (_, seq) => makeMessage(seq))
    },
  })
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'bg-page-canvas'
  const root = createRoot(place)
  const cache = testCache()
  const shown = () => place.querySelectorAll('[data-comment-content]')
  const before = performance.now()
  root.render(<TimelinePage hasMinimap cache={cache} />)
  while (shown().length === 0) await frame()
  const open = performance.now() - before
  await new Promise((resolve) => setTimeout(resolve, 1000))
  let seq = MESSAGES
  const growth = setInterval(() => {
    // Like in the application, which drops the messages of runs that aren't visible.
    if (isTaskMessageTimelineHeld(cache, `run${RUNS}`)) writeTaskMessageBatch(cache, `run${RUNS}`, [makeMessage(seq++)])
  }, 50)
  const slowFrames = await slowFramesOfScroll(place, frames)
  clearInterval(growth)
  readTranscripts.delete(`run${RUNS}`)
  root.unmount()
  place.remove()
  return { open, slowFrames, slowFramesOfEmptyPage, readTranscripts: readTranscripts.size }
}
