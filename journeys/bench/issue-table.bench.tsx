/*
 * Measures how a large table appears, grows page by page and follows the keyboard. Early and late
 * pages are printed separately and share one goal, so a cost that grows with the rows already
 * there shows up.
 */
import '@quorvel/ui/styles.css'
import { measureTable, measureTableWalk } from '@quorvel/views/issues/table/table.bench.tsx'
import { framesOf } from '@quorvel/views/testing/frames.ts'
import { it } from 'vitest'
import { figure, median, frameFigures } from './figure.ts'

it('shows issues in a table', async () => {
  const { mount, firstPages, lastPages, emptyPage, frames } = await measureTable()
  const what = 'Table of 50,000 issues'
  figure(`${what}: drawn`, mount, 'ms', 300)
  figure(`${what}: one of the first pages joins`, median(firstPages), 'ms', 16)
  figure(`${what}: one of the last pages joins`, median(lastPages), 'ms', 16)
  frameFigures(what, frames, emptyPage)
})

it('walks through a table by keyboard', async () => {
  // Has to come before the table is mounted, or the frames wouldn't be those of an empty page.
  const emptyPage = await framesOf(300)
  const { frames, waits } = await measureTableWalk()
  frameFigures('4,000 table rows', { 'with a key held': frames }, emptyPage)
  // A goal of 0 is still a goal: a single step that waits is marked as over.
  figure('4,000 table rows: steps that wait for the server', waits, '', 0)
})
