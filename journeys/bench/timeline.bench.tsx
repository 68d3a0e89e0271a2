import '@quorvel/ui/styles.css'
import { measureTimeline } from '@quorvel/views/issues/timeline/timeline.bench.tsx'
import { it } from 'vitest'
import { figure, slowFrameFigure } from './figure.ts'

it('reads a long timeline', async () => {
  const { open, slowFrames, slowFramesOfEmptyPage } = await measureTimeline()
  figure('Timeline of 1,000 comments: opened', open, 'ms')
  slowFrameFigure('Timeline of 1,000 comments: frames over 20 ms', slowFrames, slowFramesOfEmptyPage)
})
