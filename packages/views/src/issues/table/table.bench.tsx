import type { IssueTablePageRequest } from '@quorvel/core/types/issue-table.ts'
import { drawn, framesOf, threadTimeOf } from '../../testing/frames.ts'
import { walkedView } from '../surface/cursor/walked-view.test-support.tsx'
import { FRAMES, openBenchPage, press, scroll } from '../testing/bench-page.tsx'
import { createFixture } from '../testing/fixture.ts'
import { TableView } from './table-view.tsx'

const COUNT = 50_000
/** How many pages are timed at the beginning of the table, and at its end. */
const TIMED_PAGES = 15

/** A table of all issues, read to its end page by page. Times are in ms. */
export async function measureTable() {
  const emptyPage = await framesOf(FRAMES)
  const fixture = createFixture({ count: COUNT, view: { viewMode: 'table', tableHierarchy: false } })
  const { mount, scroller, issues, close } = await openBenchPage(fixture, TableView)

  // From here on each page waits until it is let in.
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
    // What scrolling there has left to do is no part of it.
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
 * The arrow key held down in a table as it first opens, with sub-issues below their parents, all read on the way from a server that
 * takes 100 ms. A step in every frame, which is twice the pace of a keyboard. `waits` are steps that found no next row.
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
