/*
 * Times the drawing of many cards and the dragging of one, each through a measuring function that
 * mounts its own scene. Only the durations and frame shares that come back are printed here.
 */
import '@quorvel/ui/styles.css'
import { measureCards } from '@quorvel/views/issues/card/cards.bench.tsx'
import { measureDrag } from '@quorvel/views/issues/drag/drag.bench.tsx'
import { it } from 'vitest'
import { figure, slowFrameFigure } from './figure.ts'

it('draws cards, and again only what has changed', async () => {
  await measureCards() // warm-up, because the first run includes the compilation of the code
  const { draw, change, step } = await measureCards()
  figure('5,000 cards, all drawn at once: drawn', draw, 'ms')
  figure('5,000 cards, all drawn at once: one issue changes', change, 'ms', 100)
  figure('5,000 cards, all drawn at once: cursor to the next one', step, 'ms', 100)
})

it('carries a card over a board', async () => {
  const { start, slowFrames, slowFramesOfEmptyPage } = await measureDrag()
  figure('5,000 cards in 200 columns: a card is lifted', start, 'ms', 50)
  // Both values are shares between 0 and 1. With 0.06 while carrying and 0.02 on the empty page,
  // the line shows 4 %.
  slowFrameFigure('5,000 cards in 200 columns: frames over 20 ms while carried', slowFrames, slowFramesOfEmptyPage)
})
