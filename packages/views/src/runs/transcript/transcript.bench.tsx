import { writeTaskMessageBatch } from '@quorvel/core/chat/cache/task-messages.ts'
import type { TaskMessage } from '@quorvel/core/types/task.ts'
import { createRoot } from 'react-dom/client'
import { frame, rest } from '../../testing/frames.ts'
import { testCache } from '../../testing/test-cache.ts'
import { TranscriptButton } from './transcript-button.tsx'
import { makeMessages, makeRun, RunsPage, serveRuns } from './transcript.test-support.tsx'

export interface TranscriptFigures {
  /** Time from the click to the first steps in ms. */
  open: number
  /** Longest frame while messages arrive, in ms. */
  longestFrame: number
  /** Longest frame without new messages, to compare with the load of the machine. */
  longestFrameAtRest: number
}

const before = Array.from({ length: 60 }, (_, line) => `const value${line} = read(${line})`)
const after = before.map((line, index) => (index % 9 === 4 ? `${line} ?? 0` : line))

/** Every tenth call is an edit, with text between the calls. */
function messageAt(at: number): Omit<TaskMessage, 'task_id' | 'seq'> {
  const call_id = String(at - (at % 5 === 2 ? 1 : 0))
  switch (at % 5) {
    case 1:
      return at % 50 === 1
        ? {
            type: 'tool_use',
            tool: 'Edit',
            call_id,
            input: {
              file_path: `src/${at}.ts`,
              old_string: before.join('\n'),
              new_string: `${after.join('\n')}\n${at}`,
            },
          }
        : { type: 'tool_use', tool: 'Bash', call_id, input: { command: `npm test part-${at}` } }
    case 2:
      return { type: 'tool_result', tool: 'Bash', call_id, output: `${at} passed\n`.repeat(20) }
    case 3:
      return { type: 'thinking', content: 'The later edit replaces the earlier one.' }
    default:
      return { type: 'text', content: `Both tabs write to \`queue-${at}\`, so I will **merge** them. ` }
  }
}
const messages = (count: number, firstSeq = 1) =>
  makeMessages(
    Array.from({ length: count }, (_, index) => messageAt(firstSeq + index)),
    firstSeq,
  )

const FLUSH_MS = 150
const MESSAGES_A_FLUSH = 3

async function longestFrameWithin(ms: number): Promise<number> {
  let longest = 0
  let last = await frame()
  for (const end = last + ms; last < end;) {
    const now = await frame()
    longest = Math.max(longest, now - last)
    last = now
  }
  return longest
}

/** Runs in the browser. Opens the long transcript of an active run that receives 20 messages per second. */
export async function measureTranscript({ count = 5000, seconds = 6 } = {}): Promise<TranscriptFigures> {
  serveRuns({ listTaskMessages: async () => messages(count) })
  const client = testCache()
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  root.render(
    <RunsPage client={client}>
      <TranscriptButton task={makeRun({ status: 'running', completed_at: null })} agentName="Fern" isLive />
    </RunsPage>,
  )
  while (!place.querySelector('button')) await frame()
  const pressedAt = performance.now()
  place.querySelector('button')!.click()
  while (document.querySelectorAll('[data-step]').length < 10) await frame()
  const open = performance.now() - pressedAt

  await rest(1500)
  const longestFrameAtRest = await longestFrameWithin(seconds * 1000)

  let sent = count
  const timer = setInterval(() => {
    writeTaskMessageBatch(client, 'run', messages(MESSAGES_A_FLUSH, sent + 1))
    sent += MESSAGES_A_FLUSH
  }, FLUSH_MS)
  const longestFrame = await longestFrameWithin(seconds * 1000)
  clearInterval(timer)
  root.unmount()
  place.remove()
  return { open, longestFrame, longestFrameAtRest }
}
