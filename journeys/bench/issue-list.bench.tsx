/*
 * Measures a long list of issues under the pointer and then under the keyboard, in two tests that
 * each mount their own scene through a measuring function.
 */
import '@quorvel/ui/styles.css'
import { measureList } from '@quorvel/views/issues/list/list.bench.tsx'
import { measureCursor } from '@quorvel/views/issues/surface/cursor/cursor.bench.tsx'
import { it } from 'vitest'
import { figure, median, slowFrameFigure } from './figure.ts'

it('lists issues', { timeout: 60_000 }, async () => {
  const { mount, pickers, event, dragStart, slowFrames } = await measureList()
  figure('List of 50,000 issues: drawn', mount, 'ms', 300)
  figure('List of 50,000 issues: a change by somebody else', event, 'ms', 50)
  figure('List of 50,000 issues: a row is lifted', dragStart, 'ms', 50)
  // The pickers come as pairs of a name and a time, so each one gets its own line.
  for (const [what, time] of Object.entries(pickers)) figure(`List of issues: picker of the ${what}`, time, 'ms', 50)
  // The keys complete the printed name, as in "frames over 20 ms to its end". Both ways of
  // scrolling are compared with the same empty page.
  for (const [pace, slow] of Object.entries({
    'while scrolled': slowFrames.scrolling,
    'to its end': slowFrames.toTheEnd,
  }))
    slowFrameFigure(`List of 50,000 issues: frames over 20 ms ${pace}`, slow, slowFrames.emptyPage)
})

it('walks through issues by keyboard', async () => {
  const { steps, slowFrames, slowFramesOfEmptyPage } = await measureCursor()
  figure('List of 50,000 issues: arrow key', median(steps), 'ms', 5)
  slowFrameFigure('List of 50,000 issues: frames over 20 ms with it held', slowFrames, slowFramesOfEmptyPage)
})
