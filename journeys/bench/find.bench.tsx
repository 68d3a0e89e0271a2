/*
 * Times the search within a long timeline, and how smoothly the timeline scrolls compared with an
 * empty page.
 */
import '@quorvel/ui/styles.css'
import { measureFind } from '@quorvel/views/issues/detail/find/find.bench.tsx'
import { it } from 'vitest'
import { figure, slowFrameFigure } from './figure.ts'

it('finds words in a long timeline', async () => {
  const { keystroke, slowFrames, slowFramesOfEmptyPage } = await measureFind()
  figure('Find among 1,000 comments: a keystroke', keystroke, 'ms', 100)
  slowFrameFigure('Find among 1,000 comments: frames over 20 ms while scrolling', slowFrames, slowFramesOfEmptyPage)
})
