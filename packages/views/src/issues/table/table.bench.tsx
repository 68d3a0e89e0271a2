import type { IssueTablePageRequest } from '@quorvel/core/types/issue-table.ts'
import { drawn, framesOf, threadTimeOf } from '../../testing/frames.ts'
import { walkedView } from '../surface/cursor/walked-view.test-support.tsx'
import { FRAMES, openBenchPage, press, scroll } from '../testing/bench-page.tsx'
import { createFixture } from '../testing/fixture.ts'
import { TableView } from './table-view.tsx'

const COUNT = 50_000
/** The number of pages that are measured at the start and at the end of the table. */
const TIMED_PAGES = 15

/** Loads a table of all issues page by page. Times are in ms. */
export async function measureTable() {
  const emptyPage = await framesOf(FRAMES)
  const fixture = createFixture({ count: COUNT, view: { viewMode: 'table', tableHierarchy: false } })
  const { mount, scroller, issues, close } = await openBenchPage(fixture, TableView)

  // Delays each page until the measurement starts.
  const read = fixture.server.listIssueTableRows
  let asked = Promise.withResolvers<() => void>()
  Object.assign(fixture.server, {
    async listIssueTableRows(request: IssueTablePageRequest) {
      const page = await read(request)
      await new Promise<void>((resolve) => asked.resolve(resolve))
      return page
    },
  })
  const rowCount = () => Number(scroller.querySelector('table')!.ariaRowCount)
  const pages: number[] = []
  while (rowCount() < COUNT) {
    const before = rowCount()
    scroller.scrollTop = scroller.scrollHeight
    const letIn = await asked.promise
    asked = Promise.withResolvers()
    const join = async () => {
      letIn()
      while (rowCount() === before) await drawn()
    }
    const isTimed = pages.length < TIMED_PAGES || before >= COUNT - TIMED_PAGES * 100
    // Wait for work that is left from scrolling, because it doesn't belong to the measurement.
    if (isTimed) pages.push(await drawn().then(() => threadTimeOf(join)))
    else await join()
  }

  const downwards = await scroll(scroller, 'scrollTop', 20_000)
  const toTheEnd = await scroll(scroller, 'scrollTop', scroller.scrollHeight - scroller.clientHeight)
  const stepping = await framesOf(FRAMES, () => (scroller.scrollTop += 36))
  if (issues().length < 10) throw new Error('The table shows nothing')
  await close()
  return {
    mount,
    firstPages: pages.slice(0, TIMED_PAGES),
    lastPages: pages.slice(TIMED_PAGES),
    emptyPage,
    frames: { 'row by row': stepping, 'while scrolled': downwards, 'to its end': toTheEnd },
  }
}

/**
 * Simulates a held arrow key in a table with nested sub-issues, while all rows are loaded from a server with a
 * latency of 100 ms. Moves one row per frame, which is twice the speed of a keyboard. `waits` counts the steps for
 * which the next row wasn't loaded yet.
 */
export async function measureTableWalk(steps = 4000) {
  const fixture = createFixture({ count: COUNT, view: { viewMode: 'table' }, answerAfter: 100 })
  const { scroller, close } = await openBenchPage(fixture, walkedView(TableView, true))
  const visited = new Set<unknown>()
  const cursor = () => scroller.querySelector('[data-cursor]')?.getAttribute('data-peek-target')
  const frames = await framesOf(steps, () => {
    visited.add(cursor())
    press('ArrowDown')
  })
  await close()
  return { frames, waits: steps - visited.size }
}
