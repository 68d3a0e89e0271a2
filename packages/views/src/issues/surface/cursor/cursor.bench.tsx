import { createRoot } from 'react-dom/client'
import { frame, slowFramesOf } from '../../../testing/frames.ts'
import { ListView } from '../../list/list-view.tsx'
import { FixtureSurface } from '../../testing/fixture-surface.tsx'
import { createFixture } from '../../testing/fixture.ts'
import { walkedView } from './walked-view.test-support.tsx'

export interface CursorFigures {
  /** How long each cursor step blocks the main thread, in ms. */
  steps: number[]
  /**
   * The share of frames over 20 ms (from 0 to 1) while a key is held down. `slowFramesOfEmptyPage` is the baseline
   * without the page.
   */
  slowFrames: number
  slowFramesOfEmptyPage: number
}

/** Runs the benchmark in a browser page. */
export async function measureCursor({ count = 50_000, frames = 300 } = {}): Promise<CursorFigures> {
  const slowFramesOfEmptyPage = await slowFramesOf(frames)
  const place = document.body.appendChild(document.createElement('div'))
  const root = createRoot(place)
  root.render(
    <FixtureSurface fixture={createFixture({ count, view: { viewMode: 'list' } })} view={walkedView(ListView, true)} />,
  )
  while (!place.querySelector('[data-peek-target]')) await frame()
  const press = () =>
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, cancelable: true }))

  const steps: number[] = []
  for (let step = 0; step < 100; step += 1) {
    await frame()
    const before = performance.now()
    press()
    // React renders updates from a discrete event in a microtask.
    await Promise.resolve()
    document.body.getBoundingClientRect()
    steps.push(performance.now() - before)
  }
  // Keyboards repeat a key 30 times a second.
  const slowFrames = await slowFramesOf(frames, (index) => index % 2 === 0 && press())
  if (!place.querySelector('[data-cursor]')) throw new Error('The cursor was lost on its way')
  root.unmount()
  place.remove()
  return { steps, slowFrames, slowFramesOfEmptyPage }
}
