/*
 * Measures a board first with the pointer and then with the keyboard, and prints both beside their
 * goals. The frames of the held key join the other movements, so that all are compared with the
 * same empty page.
 */
import '@quorvel/ui/styles.css'
import { measureBoard, measureBoardKeys } from '@quorvel/views/issues/board/board.bench.tsx'
import { it } from 'vitest'
import { figure, median, frameFigures } from './figure.ts'

it('shows a board of 200 columns', async () => {
  const { mount, change, lifted, emptyPage, frames } = await measureBoard()
  const what = '50,000 issues in 200 columns'
  figure(`${what}: shown`, mount, 'ms', 300)
  figure(`${what}: somebody changes one`, change, 'ms', 50)
  figure(`${what}: a card is lifted`, lifted, 'ms', 50)
  const { steps, held } = await measureBoardKeys()
  figure(`${what}: arrow down`, median(steps.down), 'ms', 16)
  figure(`${what}: arrow right, to a new column`, median(steps.right), 'ms', 50)
  frameFigures(what, { ...frames, 'with a key held': held }, emptyPage)
})
