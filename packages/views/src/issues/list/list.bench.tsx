import { middleOf, mouse } from '@quorvel/ui/drag/mouse.test-support.ts'
import { createRoot } from 'react-dom/client'
import { frame, slowFramesOf, slowFramesOfScroll } from '../../testing/frames.ts'
import { FixtureSurface } from '../testing/fixture-surface.tsx'
import { createFixture } from '../testing/fixture.ts'
import { ListView } from './list-view.tsx'

export interface ListFigures {
  /** The time until the first frame with rows, in ms. */
  mount: number
  /** The time from clicking a value to the frame with its picker, in ms, by the name of the value. */
  pickers: Record<string, number>
  /** The time until the page shows another user's change, in ms. */
  event: number
  /** The time from the move that starts a drag to the frame that shows the dragged row, in ms. */
  dragStart: number
  /** The share of frames over 20 ms, from 0 to 1. */
  slowFrames: Record<'emptyPage' | 'scrolling' | 'toTheEnd', number>
}

async function drawn(act: () => void): Promise<number> {
  const before = performance.now()
  act()
  await frame()
  await new Promise((resolve) => setTimeout(resolve)) // the frame has been painted
  return performance.now() - before
}

const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Runs inside a page. */
export async function measureList({ count = 50_000, frames = 300 } = {}): Promise<ListFigures> {
  const emptyPage = await slowFramesOf(frames)
  const fixture = createFixture({ count, view: { viewMode: 'list' } })
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'h-screen bg-page-canvas'
  const root = createRoot(place)
  const rows = () => place.querySelectorAll<HTMLElement>('[data-drag-item]')
  const before = performance.now()
  root.render(<FixtureSurface fixture={fixture} view={ListView} />)
  while (rows().length === 0) await frame()
  const mount = performance.now() - before
  await rest(1000)

  const pickers: Record<string, number> = {}
  for (const [name, value] of Object.entries({
    labels: '[data-slot=label-chip]',
    assignee: '[data-slot=avatar]',
  })) {
    const trigger = place.querySelector(`[data-drag-item] button ${value}`)!.closest('button')!
    pickers[name] = await drawn(() => trigger.click())
    if (!document.querySelector('[data-slot=picker-panel]')) throw new Error(`No picker of the ${name} has opened`)
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    await rest(300)
  }
  const changed = rows()[2]!.dataset['dragItem']!
  const event = await drawn(() => fixture.change(changed, { title: 'Somebody else gave it this name' }))

  const from = middleOf(rows()[2]!)
  await mouse.press(from)
  const lifted = new Promise<number>((resolve) =>
    addEventListener('pointermove', () => void drawn(() => {}).then(resolve), { capture: true, once: true }),
  )
  await mouse.move(from, { x: from.x + 9, y: from.y }, 1)
  const dragStart = await lifted
  if (!document.querySelector('[data-dragged]')) throw new Error('Nothing was dragged')
  await mouse.release(from)
  await rest(300)

  const scroller = place.querySelector<HTMLElement>('[data-tab-scroll-root]')!
  // The speed of a trackpad flick, and of a dragged scrollbar.
  const scrolling = await slowFramesOf(frames, () => (scroller.scrollTop += 120))
  const toTheEnd = await slowFramesOfScroll(place, frames)
  root.unmount()
  place.remove()
  return { mount, pickers, event, dragStart, slowFrames: { emptyPage, scrolling, toTheEnd } }
}
