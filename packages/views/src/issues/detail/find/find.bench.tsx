import { createRoot } from 'react-dom/client'
import { drawn, frame, rest, slowFramesOf, slowFramesOfScroll } from '../../../testing/frames.ts'
import { makeTimeline } from '../../timeline/timeline.bench.tsx'
import { serveTimeline, TimelinePage } from '../../timeline/timeline.test-support.tsx'

export interface FindFigures {
  /** Time from a key press to its result on screen in ms, the slowest of a word. The first key press prepares the texts. */
  keystroke: number
  slowFrames: number
  slowFramesOfEmptyPage: number
}

const field = () => document.querySelector<HTMLInputElement>('[role=search] input')

/** Uses the native setter, because otherwise React doesn't notice the change. */
function write(input: HTMLInputElement, text: string): void {
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(input, text)
  input.dispatchEvent(new Event('input', { bubbles: true }))
}

/** Runs in a browser's page. */
export async function measureFind({ count = 1000, frames = 300 } = {}): Promise<FindFigures> {
  const slowFramesOfEmptyPage = await slowFramesOf(frames)
  serveTimeline(makeTimeline(count))
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'bg-page-canvas'
  const root = createRoot(place)
  root.render(<TimelinePage hasMinimap />)
  while (!place.querySelector('[data-comment-content]')) await frame()
  await rest(1000)
  while (!field()) {
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'f', code: 'KeyF', ctrlKey: true, cancelable: true }))
    await rest(100)
  }
  const keystrokes: number[] = []
  for (let length = 1; length <= 'queue'.length; length += 1) {
    // The count is rendered in the next frame.
    keystrokes.push((await drawn(() => write(field()!, 'queue'.slice(0, length)))) + (await drawn()))
    await rest(100)
  }
  const slowFrames = await slowFramesOfScroll(place, frames)
  root.unmount()
  place.remove()
  return { keystroke: Math.max(...keystrokes.slice(1)), slowFrames, slowFramesOfEmptyPage }
}
