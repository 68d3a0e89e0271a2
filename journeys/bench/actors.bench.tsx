/*
 * Runs one measurement with a thousand agents and reports its results: slow frames next to those
 * of an empty page, and the milliseconds for drawing and for a machine going offline.
 */
import '@quorvel/ui/styles.css'
import { measureActors } from '@quorvel/views/actors/actors.bench.tsx'
import { it } from 'vitest'
import { figure, slowFrameFigure } from './figure.ts'

it('shows who is there and what they do', async () => {
  const { slowFrames, slowFramesOfEmptyPage, startShown, draw } = await measureActors()
  slowFrameFigure('1,000 agents that start and stop: frames over 20 ms', slowFrames, slowFramesOfEmptyPage)
  figure('1,000 avatars with dot, link and card: drawn', draw, 'ms', 150)
  figure('1,000 avatars: a machine goes offline', startShown, 'ms', 50)
})
