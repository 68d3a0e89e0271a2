import type { IssueTablePageRequest } from '@quorvel/core/types/issue-table.ts'
import { createRoot } from 'react-dom/client'
import { frame, slowFramesOf } from '../../../testing/frames.ts'
import { FixtureSurface } from '../../testing/fixture-surface.tsx'
import { createFixture } from '../../testing/fixture.ts'
import { TableView } from './table-view.tsx'

export interface TableFigures {
  /** Until the first frame with issues, in ms. */
  mount: number
  /** The longest frame while the last page joins all the others, in ms. */
  lastPage: number
  /** Frames over 20 ms, from 0 to 1. */
  slowFrames: Record<'emptyPage' | 'downwards' | 'toTheEnd' | 'stepping', number>
}

const toAndFro = (part: number) => 0.5 - Math.cos(part * Math.PI * 2) / 2

/** A table of all issues, read to its end. Runs in a browser's page. */
export async function measureTable({ count = 50_000, frames = 300 } = {}): Promise<TableFigures> {
  const emptyPage = await slowFramesOf(frames)
  const fixture = createFixture({ count, view: { viewMode: 'table', tableHierarchy: false } })
  const read = fixture.server.listIssueTableRows
  let longest = 0
  // Long pages after the first, or the way to the end would take longer than everything else.
  Object.assign(fixture.server, {
    listIssueTableRows: ({ page, ...request }: IssueTablePageRequest) =>
      read({ ...request, page: { ...page, limit: page.cursor === null ? page.limit : count / 5 } }),
  })
  const place = document.body.appendChild(document.createElement('div'))
  place.className = 'flex h-screen flex-col bg-page-canvas'
  const root = createRoot(place)
  const rows = () => place.querySelectorAll<HTMLElement>('[data-peek-target]')
  const before = performance.now()
  root.render(<FixtureSurface fixture={fixture} view={TableView} />)
  // oxlint-disable-next-line no-await-in-loop -- one after the other is the point
  while (rows().length === 0) await frame()
  const mount = performance.now() - before

  const scroller = place.querySelector<HTMLElement>('[data-tab-scroll-root]')!
  if (scroller.clientHeight > innerHeight) throw new Error('The table has no height of its own')
  let last = await frame()
  while (scroller.scrollHeight < count * 36) {
    scroller.scrollTop = scroller.scrollHeight
    // oxlint-disable-next-line no-await-in-loop
    const now = await frame()
    longest = scroller.scrollHeight < count * 36 * 0.85 ? 0 : Math.max(longest, now - last)
    last = now
  }
  const end = scroller.scrollHeight - scroller.clientHeight
  const scroll = (far: number) => slowFramesOf(frames, (index) => (scroller.scrollTop = far * toAndFro(index / frames)))
  // At the pace of a flick, and of a dragged scroll bar.
  const downwards = await scroll(20_000)
  const toTheEnd = await scroll(end)
  const stepping = await slowFramesOf(frames, () => (scroller.scrollTop += 36))
  if (rows().length < 10) throw new Error('The table shows nothing')
  root.unmount()
  place.remove()
  return { mount, lastPage: longest, slowFrames: { emptyPage, downwards, toTheEnd, stepping } }
}
