import '@quorvel/ui/styles.css'
import { measureTimeline } from '@quorvel/views/issues/timeline/timeline.bench.tsx'
import { it } from 'vitest'
import { figure, slowFrameFigure } from './figure.ts'

it('reads a long timeline', async () => {
  const { open, slowFrames, slowFramesOfEmptyPage, readTranscripts } = await measureTimeline()
  figure('Timeline of 1,000 comments: opened', open, 'ms')
  figure('Timeline of 1,000 comments: transcripts of ended runs read', readTranscripts, '')
  slowFrameFigure('Timeline of 1,000 comments: frames over 20 ms', slowFrames, slowFramesOfEmptyPage)
})
