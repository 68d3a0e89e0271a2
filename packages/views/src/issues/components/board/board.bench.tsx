import { middleOf, mouse, type Place } from '@quorvel/ui/drag/mouse.test-support.ts'
import { createRoot } from 'react-dom/client'
import { page } from 'vitest/browser'
import { frame, slowFramesOf } from '../../../testing/frames.ts'
import { FixtureSurface } from '../../testing/fixture-surface.tsx'
import { createFixture } from '../../testing/fixture.ts'
import { BoardView } from './board-view.tsx'

export interface BoardFigures {
  /** Until the first frame with cards, in ms. */
  mount: number
  /** From the move that makes a press a drag to the frame that shows the lifted card, in ms. */
  dragStart: number
  /** Until the page shows what somebody else has changed, in ms. */
  event: number
  /** Frames over 20 ms, from 0 to 1. */
  slowFrames: Record<'emptyPage' | 'carrying' | 'sideways' | 'toTheEnd' | 'downwards', number>
}

const drawn = async (act: () => void): Promise<number> => {
  const before = performance.now()
  act()
  await frame()
  await new Promise((resolve) => setTimeout(resolve)) // the frame has been painted
  return performance.now() - before
}

const nextMoveDrawn = () =>
  new Promise<number>((resolve) =>
    addEventListener('pointermove', () => void drawn(() => {}).then(resolve), { capture: true, once: true }),
  )

const toAndFro = (part: number) => 0.5 - Math.cos(part * Math.PI * 2) / 2

/** A board by project. Runs in a browser's page. */
export async function measureBoard({ count = 50_000, columns = 200, frames = 300 } = {}): Promise<BoardFigures> {
  await page.viewport(1440, 900)
  const emptyPage = await slowFramesOf(frames)
  // The fixture has five projects, and issues without one.
  const fixture = createFixture({ count, moreProjects: columns - 6, view: { viewMode: 'board', grouping: 'project' } })
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'h-screen bg-page-canvas'
  const root = createRoot(place)
  const cards = () => place.querySelectorAll<HTMLElement>('[data-drag-item]')
  const before = performance.now()
  root.render(<FixtureSurface fixture={fixture} view={BoardView} />)
  // oxlint-disable-next-line no-await-in-loop -- one after the other is the point
  while (cards().length === 0) await frame()
  const mount = performance.now() - before
  await new Promise((resolve) => setTimeout(resolve, 1000))

  const board = place.querySelector<HTMLElement>('[data-board-scroller]')!
  const shown = board.querySelectorAll('[data-qv=board-column]').length
  if (shown !== columns || board.clientHeight > innerHeight) throw new Error(`The board has ${shown} columns`)
  const changed = cards()[2]!.getAttribute('data-drag-item')!
  const event = await drawn(() => fixture.change(changed, { title: 'Somebody else gave it this name' }))

  const from = middleOf(cards()[2]!)
  const way = (part: number): Place => ({
    x: from.x + (innerWidth - from.x * 2) * toAndFro(part * 2),
    y: from.y + (innerHeight - from.y - 40) * toAndFro(part * 5),
  })
  await mouse.press(from)
  const lifted = nextMoveDrawn()
  await mouse.move(from, { x: from.x + 9, y: from.y }, 1)
  const dragStart = await lifted
  const sent: Promise<void>[] = []
  const carrying = await slowFramesOf(frames, (index) => sent.push(mouse.move(from, way(index / frames), 1)))
  await Promise.all(sent)
  if (!document.querySelector('[data-dragged]')) throw new Error('Nothing was dragged')
  await mouse.release(from)
  await frame()

  const end = board.scrollWidth - board.clientWidth
  const scroll = (far: number) => slowFramesOf(frames, (index) => (board.scrollLeft = far * toAndFro(index / frames)))
  // At the pace of a flick, and of a dragged scroll bar.
  const sideways = await scroll(10_000)
  const toTheEnd = await scroll(end)
  const column = cards()[0]!.closest<HTMLElement>('[data-tab-scroll-root]')!
  const height = column.scrollHeight
  const downwards = await slowFramesOf(frames, (index) => (column.scrollTop = height * toAndFro(index / frames)))
  root.unmount()
  place.remove()
  return { mount, dragStart, event, slowFrames: { emptyPage, carrying, sideways, toTheEnd, downwards } }
}
