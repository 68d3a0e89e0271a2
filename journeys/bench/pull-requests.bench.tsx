/*
 * Measures the board of issues again with three pull requests on each card, and reports the time
 * to show it, to lift a card and its frames.
 */
import '@quorvel/ui/styles.css'
import { measureBoard } from '@quorvel/views/issues/board/board.bench.tsx'
import { it } from 'vitest'
import { figure, frameFigures } from './figure.ts'

it('shows three pull requests on every card of a board', async () => {
  const { mount, lifted, emptyPage, frames } = await measureBoard(3)
  const what = '50,000 issues with three pull requests each'
  figure(`${what}: shown`, mount, 'ms', 300)
  figure(`${what}: a card is lifted`, lifted, 'ms', 50)
  frameFigures(what, frames, emptyPage)
})
