import '@quorvel/ui/styles.css'
import { measureTranscript } from '@quorvel/views/runs/transcript/transcript.bench.tsx'
import { it } from 'vitest'
import { figure } from './figure.ts'

it('follows a long transcript', async () => {
  const { open, longestFrame, longestFrameAtRest } = await measureTranscript()
  figure('Transcript of 5,000 messages: opened', open, 'ms', 1500)
  figure('Transcript of 5,000 messages: longest frame at 20 new ones a second', longestFrame, 'ms', 100)
  figure('Transcript of 5,000 messages: longest frame while none come', longestFrameAtRest, 'ms')
})
