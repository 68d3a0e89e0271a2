import { createRoot } from 'react-dom/client'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import { frame, slowFramesOf, slowFramesOfScroll } from '../../testing/frames.ts'
import { comment, serveTimeline, TimelinePage } from './timeline.test-support.tsx'

export interface TimelineFigures {
  /** From the page to the first frame with comments, in ms. */
  open: number
  /** Frames over 20 ms, from 0 to 1. */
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
function makeTimeline(count: number): TimelineEntry[] {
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

/** Runs in a browser's page. */
export async function measureTimeline({ count = 1000, frames = 300 } = {}): Promise<TimelineFigures> {
  const slowFramesOfEmptyPage = await slowFramesOf(frames)
  serveTimeline(makeTimeline(count))
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'bg-page-canvas'
  const root = createRoot(place)
  const shown = () => place.querySelectorAll('[data-comment-content]')
  const before = performance.now()
  root.render(<TimelinePage />)
  while (shown().length === 0) await frame()
  const open = performance.now() - before
  await new Promise((resolve) => setTimeout(resolve, 1000))
  const slowFrames = await slowFramesOfScroll(place, frames)
  root.unmount()
  place.remove()
  return { open, slowFrames, slowFramesOfEmptyPage }
}
