import { middleOf, mouse, type Place } from '@quorvel/ui/drag/mouse.test-support.ts'
import type { ComponentType } from 'react'
import { createRoot } from 'react-dom/client'
import { page } from 'vitest/browser'
import { drawn, frame, framesOf, rest, threadTimeOf, toAndFro, type Frames } from '../../testing/frames.ts'
import type { SurfaceViewProps } from '../surface/views/surface-view-props.ts'
import { FixtureSurface } from './fixture-surface.tsx'
import type { Fixture } from './fixture.ts'

/** Of each movement that is measured: five seconds. */
export const FRAMES = 300

/** A view of issues in a window of the usual size, and what people do with it. Runs in a browser's page. */
export async function openBenchPage(fixture: Fixture, view: ComponentType<SurfaceViewProps>) {
  const size = [innerWidth, innerHeight] as const
  await page.viewport(1440, 900)
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'flex h-screen flex-col bg-page-canvas'
  const root = createRoot(place)
  const issues = () => [...place.querySelectorAll<HTMLElement>('[data-peek-target]')]
  const before = performance.now()
  root.render(<FixtureSurface fixture={fixture} view={view} />)
  while (issues().length === 0) await frame()
  const mount = performance.now() - before
  await rest(1000)

  const scroller = place.querySelector<HTMLElement>('[data-tab-scroll-root]')!
  if (scroller.clientHeight > innerHeight) throw new Error('The view has no height of its own')
  return {
    /** Until the first frame with issues, in ms. */
    mount,
    scroller,
    /** The cards or rows that are drawn. */
    issues,
    /** Until the page shows what somebody else has changed, in ms. */
    changeByOthers: async (): Promise<number> => {
      const [issue, title] = [issues()[2]!, `Somebody else gave it this name at ${performance.now()}`]
      const time = await drawn(() => fixture.change(issue.dataset['peekTarget']!, { title }))
      if (!issue.textContent.includes(title)) throw new Error('The change is not shown')
      return time
    },
    close: async () => {
      root.unmount()
      place.remove()
      await page.viewport(...size)
    },
  }
}

/** There and back: at the pace of a flick for some screens, at that of a dragged scroll bar for the whole way. */
export const scroll = (scroller: HTMLElement, axis: 'scrollTop' | 'scrollLeft', far: number): Promise<Frames> =>
  framesOf(FRAMES, (index) => (scroller[axis] = far * toAndFro(index / FRAMES)))

/** Lifts a card, and carries it all over the window. `lifted` is from the move that makes the press a drag to its frame, in ms. */
export async function carry(card: HTMLElement): Promise<{ lifted: number; frames: Frames }> {
  const from = middleOf(card)
  const way = (part: number): Place => ({
    x: from.x + (innerWidth - from.x * 2) * toAndFro(part * 2),
    y: from.y + (innerHeight - from.y - 40) * toAndFro(part * 5),
  })
  await mouse.press(from)
  const moved = new Promise<number>((resolve) =>
    addEventListener('pointermove', () => void drawn().then(resolve), { capture: true, once: true }),
  )
  await mouse.move(from, { x: from.x + 9, y: from.y }, 1)
  const lifted = await moved
  const sent: Promise<void>[] = []
  const frames = await framesOf(FRAMES, (index) => sent.push(mouse.move(from, way(index / FRAMES), 1)))
  await Promise.all(sent)
  if (!document.querySelector('[data-dragged]')) throw new Error('Nothing was dragged')
  await mouse.release(from)
  await frame()
  return { lifted, frames }
}

export const press = (key: string) =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))

/** What each of some steps with an arrow key keeps the page busy until it is painted, in ms. */
export async function stepsWith(key: string, count: number): Promise<number[]> {
  const steps: number[] = []
  for (let step = 0; step < count; step += 1) {
    const before = document.querySelector('[data-cursor]')
    steps.push(await threadTimeOf(() => drawn(() => press(key)).then(() => drawn())))
    if (document.querySelector('[data-cursor]') === before) throw new Error(`The cursor stays at ${key}`)
  }
  return steps
}

/** Keyboards repeat a key 30 times a second. */
export const holdKey = (key: string, steps: number): Promise<Frames> =>
  framesOf(steps * 2, (index) => index % 2 === 0 && press(key))
