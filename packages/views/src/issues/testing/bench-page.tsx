import { middleOf, mouse, type Place } from '@quorvel/ui/drag/mouse.test-support.ts'
import type { ComponentType } from 'react'
import { createRoot } from 'react-dom/client'
import { page } from 'vitest/browser'
import { drawn, frame, framesOf, rest, threadTimeOf, toAndFro, type Frames } from '../../testing/frames.ts'
import type { SurfaceViewProps } from '../surface/views/surface-view-props.ts'
import { FixtureSurface } from './fixture-surface.tsx'
import type { Fixture } from './fixture.ts'

/** The number of frames measured per interaction: five seconds at 60 Hz. */
export const FRAMES = 300

/** Mounts a view of issues at 1440×900 for a benchmark in the browser. */
export async function openBenchPage(fixture: Fixture, view: ComponentType<SurfaceViewProps>) {
  const size = [innerWidth, innerHeight] as const
  await page.viewport(1440, 900)
  const container = document.body.appendChild(document.createElement('div'))
  container.className = 'flex h-screen flex-col bg-page-canvas'
  const root = createRoot(container)
  const issues = () => [...container.querySelectorAll<HTMLElement>('[data-peek-target]')]
  const before = performance.now()
  root.render(<FixtureSurface fixture={fixture} view={view} />)
  while (issues().length === 0) await frame()
  const mount = performance.now() - before
  await rest(1000)

  const scroller = container.querySelector<HTMLElement>('[data-tab-scroll-root]')!
  if (scroller.clientHeight > innerHeight) throw new Error('The view has no height of its own')
  return {
    /** The time from mounting until the first frame with issues, in ms. */
    mount,
    scroller,
    /** The rendered cards or rows. */
    issues,
    /** The time until another person's change is painted, in ms. */
    changeByOthers: async (): Promise<number> => {
      const [issue, title] = [issues()[2]!, `Somebody else gave it this name at ${performance.now()}`]
      const time = await drawn(() => fixture.change(issue.dataset['peekTarget']!, { title }))
      if (!issue.textContent.includes(title)) throw new Error('The change is not shown')
      return time
    },
    close: async () => {
      root.unmount()
      container.remove()
      await page.viewport(...size)
    },
  }
}

/** Scrolls to `distance` and back. A few screens are as fast as a flick, the full height as fast as dragging the scroll bar. */
export const scroll = (scroller: HTMLElement, axis: 'scrollTop' | 'scrollLeft', distance: number): Promise<Frames> =>
  framesOf(FRAMES, (index) => (scroller[axis] = distance * toAndFro(index / FRAMES)))

/** Drags a card all over the window. `lifted` is the time from the pointer move that starts the drag until its frame, in ms. */
export async function carry(card: HTMLElement): Promise<{ lifted: number; frames: Frames }> {
  const from = middleOf(card)
  const pointAt = (part: number): Place => ({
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
  const frames = await framesOf(FRAMES, (index) => sent.push(mouse.move(from, pointAt(index / FRAMES), 1)))
  await Promise.all(sent)
  if (!document.querySelector('[data-dragged]')) throw new Error('Nothing was dragged')
  await mouse.release(from)
  await frame()
  return { lifted, frames }
}

export const press = (key: string) =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))

/** Moves the cursor `count` times with an arrow key. Returns the main thread's busy time for each step, in ms. */
export async function stepsWith(key: string, count: number): Promise<number[]> {
  const steps: number[] = []
  for (let step = 0; step < count; step += 1) {
    const before = document.querySelector('[data-cursor]')
    steps.push(await threadTimeOf(() => drawn(() => press(key)).then(() => drawn())))
    if (document.querySelector('[data-cursor]') === before) throw new Error(`The cursor stays at ${key}`)
  }
  return steps
}

/** Presses a key in every second frame, like a keyboard that repeats it 30 times a second. */
export const holdKey = (key: string, steps: number): Promise<Frames> =>
  framesOf(steps * 2, (index) => index % 2 === 0 && press(key))
